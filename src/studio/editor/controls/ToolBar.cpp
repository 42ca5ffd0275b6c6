#include "studio/editor/controls/ToolBar.h"

#include "framework/core/Resources.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/pictures/SxImageComponent.h"
#include "studio/editor/canvas/Canvas.h"
#include "studio/editor/controls/ToolIcons.h"

namespace
{
constexpr int buttonSize = 32, cell = 36;

using Editor = KelvaneDesignEditor;

struct ToolText
{
    int place; // among the buttons
    const char *name, *description;
};

/** Nothing for a number that belongs to no tool. */
std::optional<ToolText> getToolText (Editor::Tool tool)
{
    switch (tool)
    {
        case Editor::selectTool: return ToolText { 0, "Select / Move", "Move, resize, or rotate the selected item." };
        case Editor::lassoTool:
            return ToolText {
                1, "Lasso",
                "Draw a freeform shape by circling around on the sheet. Choose + or - beside it to add or "
                "cut material."
            };
        case Editor::captureTool:
            return ToolText { 2, "Capture Shape",
                              "Circle part of the sheet to save the artwork under it as a User Shape. Check All Layers "
                              "for every visible layer, or uncheck it for only the selected layers." };
        case Editor::simplifyTool:
            return ToolText { 3, "Simplify",
                              "Circle part of the sheet to cut it out of every visible layer. Layers left with nothing "
                              "are deleted, and text and shapes the loop cuts become plain artwork." };
        case Editor::ellipseTool: return ToolText { 4, "Ellipse", "Draw an ellipse. Hold Shift for a circle." };
        case Editor::squareTool:
            return ToolText { 5, "Square", "Draw a square or rectangle. Hold Shift to keep it square." };
        case Editor::textTool: return ToolText { 6, "Add Text", "Click the sheet to add text there." };
        case Editor::addBridgeTool: return ToolText { 7, "Add Bridge", "Draw a bridge to join material." };
        case Editor::editBridgesTool: return ToolText { 8, "Edit Bridges", "Move a bridge or adjust its endpoints." };
    }

    return {};
}

/** By the places of their buttons. */
std::multimap<int, Editor::Tool> getAllTools()
{
    constexpr int mostTools = 100;
    std::multimap<int, Editor::Tool> tools;

    for (int number = 0; number < mostTools; ++number)
        if (const auto text = getToolText ((Editor::Tool) number))
            tools.insert ({ text->place, (Editor::Tool) number });

    return tools;
}
} // namespace

KelvaneDesignEditor::ToolBar::ToolBar (KelvaneDesignEditor& owner)
    : SxComponent ("designToolBar")
    , editor (owner)
{
    for (const auto& [place, tool] : getAllTools())
    {
        const auto text = *getToolText (tool);
        tools.push_back (
            { tool, addButton ("designTool" + String (tool), text.name, String (text.name) + ": " + text.description,
                               makeToolIcon (tool, false), makeToolIcon (tool, true),
                               [this, chosen = tool] { editor.setTool (chosen); }) });
    }

    auto* line = new SxImageComponent();
    line->setName ("designToolDivider");
    line->setImage (getInterfaceImage ("tool_divider-line"), RectanglePlacement::stretchToFit);
    addAndMakeVisible (line);
    divider = line;

    const auto addOption = [this] (const char* name, const char* title, const String& tooltip, const char* picture,
                                   float scale, std::function<void()> clicked)
    {
        return addButton (name, title, tooltip, makeOptionIcon (picture, scale, false),
                          makeOptionIcon (picture, scale, true), std::move (clicked));
    };

    constexpr float signScale = 0.4888889f;
    flipHorizontal = addOption ("designFlipHorizontal", "Flip Horizontal", "Flip the selected item horizontally.",
                                "tool_flip-h", 0.9f, [this] { flipItem (&KelvaneDesignItem::flipX); });
    flipVertical = addOption ("designFlipVertical", "Flip Vertical", "Flip the selected item vertically.",
                              "tool_flip-v", 0.9f, [this] { flipItem (&KelvaneDesignItem::flipY); });
    lassoAdd = addOption ("designLassoAdd", "Add",
                          "Add: new lasso shapes add material. Change a shape later with the Add / Cut button in its "
                          "layer row.",
                          "tool_M_add", signScale, [this] { setLassoCuts (false); });
    lassoCut = addOption ("designLassoCut", "Cut",
                          "Cut: new lasso shapes cut material away. Change a shape later with the Add / Cut button in "
                          "its layer row.",
                          "tool_M_delete", signScale, [this] { setLassoCuts (true); });
    resetBridges = addOption ("designResetBridges", "Reset Bridges",
                              "Reset Bridges: erase every bridge on this sheet, drawn and automatic, and switch it to "
                              "Manual supports so you can draw your own. Undo brings them back.",
                              "tool_reset", 0.8f, [this] { editor.resetBridges(); });

    allLayers = addCheck ("designCaptureAllLayers", "All Layers",
                          "Capture every visible layer under the loop. Uncheck to capture only the selected layers. "
                          "Your choice is remembered.");
    alignmentGuides = addCheck ("designAlignmentGuides", "Alignment guides",
                                "Show edge and center alignment guides while moving a piece.");
    silhouette = addCheck ("designMoveSilhouette", "Silhouette",
                           "Fill enclosed openings in the selected item. Uncheck to restore its original openings.");
    alignmentGuides->setChecked (true);

    auto* settings = getSettings();
    allLayers->setChecked (settings == nullptr || settings->getBoolValue ("KelvaneCaptureAllLayers", true));
}

SxImageButton* KelvaneDesignEditor::ToolBar::addButton (const String& name, const String& buttonTitle,
                                                        const String& tooltip, const Image& idle, const Image& active,
                                                        std::function<void()> clicked)
{
    auto* button = new SxImageButton (name);
    button->setComponentID (name);
    button->setTitle (buttonTitle);
    button->setButtonText (buttonTitle);
    button->setTooltip (tooltip);
    button->setImages (false, true, true, idle, 1.0f, {}, idle, 1.0f, Colours::white.withAlpha (0.35f), active, 1.0f,
                       {});
    button->onClick = std::move (clicked);
    addAndMakeVisible (button);
    return button;
}

SxCheckbox* KelvaneDesignEditor::ToolBar::addCheck (const String& name, const String& caption, const String& tooltip)
{
    auto* check = new SxCheckbox (name, caption, this);
    check->setComponentID (name);
    check->boxButton->setTooltip (tooltip);
    addAndMakeVisible (check);
    return check;
}

bool KelvaneDesignEditor::ToolBar::showsAlignmentGuides() const { return alignmentGuides->isChecked(); }
bool KelvaneDesignEditor::ToolBar::capturesAllLayers() const { return allLayers->isChecked(); }
void KelvaneDesignEditor::ToolBar::setResetBridgesEnabled (bool on) { resetBridges->setEnabled (on); }

void KelvaneDesignEditor::ToolBar::showTools()
{
    for (auto& entry : tools)
        entry.button->setVisible (! editor.design.isCutout || ! isForBridges (entry.tool));
}

void KelvaneDesignEditor::ToolBar::refresh()
{
    const auto* item = editor.selection.size() == 1 ? editor.getChangeableItem() : nullptr;
    const auto options = getOptions (editor.tool);

    for (auto& entry : tools)
        entry.button->setToggleState (entry.tool == editor.tool, dontSendNotification);

    for (Component* option : std::initializer_list<Component*> {
             flipHorizontal, flipVertical, silhouette, alignmentGuides, lassoAdd, lassoCut, resetBridges, allLayers })
        option->setVisible (std::find (options.begin(), options.end(), option) != options.end());

    divider->setVisible (! options.empty());

    for (Component* option : std::initializer_list<Component*> { flipHorizontal, flipVertical, silhouette })
        option->setEnabled (item != nullptr);

    flipHorizontal->setToggleState (item != nullptr && item->flipX, dontSendNotification);
    flipVertical->setToggleState (item != nullptr && item->flipY, dontSendNotification);
    silhouette->setChecked (item != nullptr && item->silhouette);
    resetBridges->setEnabled (editor.hasBridgesToReset());
    lassoAdd->setToggleState (! editor.lassoCuts, dontSendNotification);
    lassoCut->setToggleState (editor.lassoCuts, dontSendNotification);
}

std::vector<Component*> KelvaneDesignEditor::ToolBar::getOptions (Tool tool) const
{
    switch (tool)
    {
        case selectTool: return { flipHorizontal, flipVertical, silhouette, alignmentGuides };
        case lassoTool: return { lassoAdd, lassoCut };
        case captureTool: return { allLayers };
        case addBridgeTool:
        case editBridgesTool: return { resetBridges };
        case textTool:
        case ellipseTool:
        case squareTool:
        case simplifyTool: break;
    }

    return {};
}

int KelvaneDesignEditor::ToolBar::layOut (int width)
{
    struct Option
    {
        Component* control;
        int width, height;
    };

    const Option options[] = { { flipHorizontal, buttonSize, buttonSize }, { flipVertical, buttonSize, buttonSize },
                               { resetBridges, buttonSize, buttonSize },   { lassoAdd, buttonSize, buttonSize },
                               { lassoCut, buttonSize, buttonSize },       { silhouette, jmin (width, 108), 28 },
                               { alignmentGuides, jmin (width, 138), 28 }, { allLayers, jmin (width, 120), 28 } };

    std::vector<Component*> buttons;

    for (auto& entry : tools)
        if (entry.button->isVisible())
            buttons.push_back (entry.button);

    const int columns = jmax (1, jmin ((int) buttons.size(), width / cell));

    for (size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->setBounds ((int) i % columns * cell, (int) i / columns * cell, buttonSize, buttonSize);

    constexpr int gap = cell - buttonSize, firstOption = 52, dividerLead = 12;
    int optionsWidth = firstOption;

    for (auto& option : options)
        if (option.control->isVisible())
            optionsWidth += option.width + gap;

    const int lastX = buttons.empty() ? 0 : buttons.back()->getX();
    int x = lastX + firstOption, y = buttons.empty() ? 0 : buttons.back()->getY();

    if (lastX + optionsWidth > width)
    {
        x = 16;
        y += cell;
    }

    divider->setBounds (x - dividerLead, y + 4, 2, 24);

    for (auto& option : options)
    {
        if (! option.control->isVisible())
            continue;

        if (x + option.width > width && x > 0)
        {
            x = 0;
            y += cell;
        }

        option.control->setBounds (x, y + (buttonSize - option.height) / 2, option.width, option.height);
        x += option.width + gap;
    }

    return y + cell;
}

void KelvaneDesignEditor::ToolBar::flipItem (bool KelvaneDesignItem::*flag)
{
    auto* item = editor.getChangeableItem();

    if (item != nullptr && editor.tool == selectTool && ! editor.canvas->isPressed())
        editor.change (AutomaticBridges::pause, [&] { item->*flag = ! (item->*flag); });
}

void KelvaneDesignEditor::ToolBar::setSilhouette (bool on)
{
    auto* item = editor.getChangeableItem();

    if (item != nullptr && editor.tool == selectTool && ! editor.canvas->isPressed() && item->silhouette != on)
        editor.change (AutomaticBridges::pause, [&] { item->silhouette = on; });
}

void KelvaneDesignEditor::ToolBar::setLassoCuts (bool cuts)
{
    editor.lassoCuts = cuts;
    editor.storeSetting (editor.getSettingKey ("KelvaneLassoCut", "KelvaneCutoutLassoCut"), cuts);
    editor.refreshSupportsControls();
}

void KelvaneDesignEditor::ToolBar::controlChanged (Component* control)
{
    if (control == silhouette)
        setSilhouette (silhouette->isChecked());
    else if (control == allLayers)
        editor.storeSetting ("KelvaneCaptureAllLayers", allLayers->isChecked());

    editor.refreshSupportsControls(); // also paints the canvas with or without guides
}
