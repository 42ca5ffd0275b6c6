#include "AddonFrame.h"
#include "EveryControl.h"
#include "WindowMouse.h"
#include "dormant/controls/fields/EditableNumber.h"
#include "dormant/controls/fields/SxTextEditSimpleDialog.h"
#include "dormant/controls/palettes/ColorHistoryOwner.h"
#include "dormant/controls/palettes/PaletteFiles.h"
#include "dormant/extras/panels/SxDrawCanvasDialogComponent.h"
#include "dormant/extras/panels/SxGenericSlideLayoutComponent.h"
#include "dormant/extras/selectivemask/SelectiveMaskWizard.h"
#include "dormant/extras/share/SxShareController.h"
#include "dormant/extras/tools/SxBubbleItem.h"
#include "dormant/extras/tools/SxCenterResizePlacementTool.h"
#include "dormant/extras/tools/SxClickTool.h"
#include "dormant/extras/tools/SxColorBrushTool.h"
#include "framework/core/ProductFolder.h"
#include "framework/core/Resources.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/panels/SxInputCloseComponent.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "support/TestPack.h"

// One table of every control, tool, panel and add-on, in the real window. Each is built, laid out and painted, and
// deleted: at once, when it stands, and after a click on each of its handles, with whatever that has opened.
// For the eye: with a folder in KELVANE_PICTURES what is painted is written there.

namespace
{
/** A row's subject, which goes with the last reference. */
using Subject = std::shared_ptr<void>;

struct Row
{
    String name;
    std::function<Subject()> build;
    bool isControl = false;
};

void collect (Component& component, std::vector<Component*>& all)
{
    all.push_back (&component);

    for (auto* child : component.getChildren())
        collect (*child, all);
}

bool isScrolledAway (Component& part)
{
    auto* viewport = part.findParentComponentOfClass<Viewport>();
    return viewport != nullptr
           && ! viewport->getLocalBounds().contains (
               viewport->getLocalPoint (&part, part.getLocalBounds().getCentre()));
}

/** What a click does something with; of the chips of a colour history only the first. */
bool isHandle (Component& part)
{
    return (dynamic_cast<Button*> (&part) || dynamic_cast<Slider*> (&part) || dynamic_cast<ComboBox*> (&part)
            || dynamic_cast<EditableNumber*> (&part))
           && part.isShowing() && ! part.isCurrentlyBlockedByAnotherModalComponent() && ! isScrolledAway (part)
           && ! (part.getName().startsWith ("colorButton") && part.getName() != "colorButton0");
}

struct Painter : SxColorBrushToolCallback
{
    SxImageAlphaByte* getPaintMask() override { return &mask; }
    SxImageRgbaBytes* getColourImage() override { return &image; }

    SxImageAlphaByte mask { 300, 200 };
    SxImageRgbaBytes image { 300, 200 };
};

template <class Base>
struct WithGround : Base
{
    using Base::Base;
    void paint (Graphics& g) override { g.fillAll (Colour (0xFF353535)); }
};

struct Everything : AddonFrame, ColorHistoryOwner
{
    Everything()
    {
        setProductFolder (folder.getChildFile ("product"));
        history.setColours ({ red, green, blue });

        for (auto* name : { "Autumn", "Meadow", "A rather long palette name" })
            writePalette (name, history);

        app->getUserSettings()->setValue ("SxInfoWizardControllerShouldOpen_SelectiveMaskTips", false);
        app->showLayerControls (nullptr);
        app->setActiveTool (nullptr);
        view->addChildComponent (column);
        view->addChildComponent (panel);
        painter.mask.invert();

        // On a slow machine a tip would come up where the last click has left the mouse, and cover handles.
        app->disableTooltips();

        for (auto& [name, make] : everyControl (colours.data(), &history, this))
            table.push_back ({ name, [this, make = make] { return inColumn (make()); }, true });
    }

    ~Everything() override { setProductFolder (usualFolder); }

    void addCurrentColour() override {}
    void removeCurrentColour (Component*) override {}
    void colourChosen (SxRgbaPixel) override {}

    // How the subjects are built

    Subject inColumn (Component* control)
    {
        column.addAndMakeVisible (control);

        if (auto* bound = dynamic_cast<SxUpdateComponent*> (control))
            bound->updateComponent();

        return std::shared_ptr<Component> (control);
    }

    template <class Panel, class... Arguments>
    std::shared_ptr<Panel> onView (Rectangle<int> bounds, Arguments... arguments)
    {
        auto shown = std::make_shared<Panel> (arguments...);
        view->addAndMakeVisible (*shown);
        shown->setBounds (bounds);
        return shown;
    }

    /** Active, and in the middle of a drag unless it has opened a call-out. */
    template <class Tool, class... Arguments>
    Subject tool (std::function<void (Tool&)> prepare, Arguments... arguments)
    {
        const Image picture = getInterfaceImage ("tool_crop");
        auto made = onView<Tool> ({ 4, 4, 30, 30 }, "tool", picture, picture, picture, arguments...);
        made->documentView = view;
        prepare (*made);

        if (Component::getCurrentlyModalComponent() == nullptr)
            beginDrag (*made);

        return { made.get(), [this, made] (void*) { dropGesture(); } };
    }

    void beginDrag (SxTool& dragging)
    {
        app->setActiveTool (&dragging);
        dragOnView ({ 170, 110 }, { 270, 130 }, false);
    }

    void dropGesture()
    {
        app->setActiveTool (nullptr);
        view->mouseUp (places.event ({}));
        panel.setVisible (false);
    }

    SxLayoutComponent* showPanel (int width, int height)
    {
        panel.setBounds (40, 260, width, height);
        panel.setVisible (true);
        return &panel;
    }

    /** A frame without a tool strip leaves the tools on the settings page. */
    template <class Addon, class... Arguments>
    Subject addon (bool hasToolStrip, std::function<void (Addon&)> prepare, Arguments... arguments)
    {
        auto* const strip = app->toolTabController;
        app->showsToolTab = hasToolStrip;
        app->toolTabController = hasToolStrip ? strip : nullptr;
        prepare (addLayerWith<Addon> (arguments...));
        dragOnView ({ 50, 100 }, { 250, 100 }, false);

        return { layer, [this, strip] (void*)
                 {
                     app->showLayerControls (nullptr);
                     app->layerManager->removeLayer (layer);
                     app->showsToolTab = true;
                     app->toolTabController = strip;
                     dropGesture();
                 } };
    }

    Subject lightPanel (int width)
    {
        return tool<SxLightTool> (
            [&] (auto& made)
            {
                made.setEditComponent (showPanel (width, 200));
                made.buildEditControls (made.getSelectedLight());
            },
            &lights, &lights.shading);
    }

    Subject bubble()
    {
        auto item = std::make_shared<SxBubbleItem>();
        item->documentView = view;
        item->center = { 100, 60 };
        item->showItemEditor();
        return item;
    }

    Subject sharePanel()
    {
        auto share = onView<SxShareController> ({ 40, 40, 320, 420 }, nullptr);
        share->openPanel();
        share->addSectionHeader ("Share");
        share->addShareButton ("By mail", {}, 4);
        return share;
    }

    Subject slidePanel (bool opens)
    {
        auto slide = onView<SxGenericSlideLayoutComponent> ({ 40, 10, 140, 26 }, "slide", "Choose a Style");
        slide->title = "Styles";

        for (auto* style : { "Ink", "Chalk" })
        {
            auto* item = new SxThreeImageButton ("item", style, false);
            item->setSize (100, 26);
            item->addListener (slide.get());
            slide->layoutController->addPanel (item);
        }

        slide->buildPanel();

        if (opens)
            slide->openPanel();

        return slide;
    }

    Subject pad()
    {
        auto made = onView<SxDrawOnCanvasComponent> ({ 40, 40, 350, 125 }, "pad", nullptr);
        made->setMask (&painter.mask);
        return made;
    }

    Subject padDialog()
    {
        auto dialog = std::make_shared<SxDrawCanvasDialogComponent> ("dialog", nullptr);
        dialog->showDialog ({}, &painter.mask, "Your Signature");
        EXPECT_TRUE (app->getLocalBounds().contains (dialog->overlay->getBounds()));
        return dialog;
    }

    Subject wizard()
    {
        auto made = std::make_shared<SelectiveMaskWizard> (nullptr);
        made->begin (*app->effectControlPanel, app->getSourceImage(), {}, {});
        return made;
    }

    static Subject textDialog()
    {
        // It deletes itself when it has closed.
        const Component::SafePointer<Component> dialog (
            new SxTextEditSimpleDialog ("text", nullptr, "Hello\nthere", Font (20.0f), true));
        return { nullptr, [dialog] (void*) { delete dialog.getComponent(); } };
    }

    // How they are examined

    void prepareWindow (int width, int columnWidth)
    {
        window->setSize (width, 760);
        runMessages();
        view->setZoomAndOffset (places.zoom, places.offset);
        column.setBounds (20, 20, columnWidth, 400);
    }

    std::vector<Component*> allParts() const
    {
        std::vector<Component*> all;

        for (int i = 0; i < Desktop::getInstance().getNumComponents(); ++i)
            collect (*Desktop::getInstance().getComponent (i), all);

        return all;
    }

    /** Builds a subject and waits until the mouse can reach all of its handles, which it gives. */
    std::vector<Component*> stand (const Row& row, Subject& subject)
    {
        const auto all = allParts();
        const std::vector<Component::SafePointer<Component>> others (all.begin(), all.end());
        subject = row.build();

        std::vector<Component*> handles;
        String outOfReach;

        const auto areAllInReach = [&]
        {
            handles.clear();
            outOfReach.clear();

            for (auto* part : allParts())
                if (isHandle (*part) && std::find (others.begin(), others.end(), part) == others.end())
                    handles.push_back (part);

            for (auto* handle : handles)
            {
                const auto* hit =
                    app->getComponentAt (app->getLocalPoint (handle, handle->getLocalBounds().getCentre()));

                if (hit != handle && ! handle->isParentOf (hit))
                    outOfReach << " '" << handle->getName() << "' under '" << (hit != nullptr ? hit->getName() : "")
                               << "'";
            }

            return outOfReach.isEmpty();
        };

        EXPECT_TRUE (waitUntil (areAllInReach)) << outOfReach;
        return handles;
    }

    void expectToLeaveNothing (Subject& subject, size_t partsAtRest)
    {
        subject = nullptr;
        const auto isAtRest = [&]
        { return allParts().size() == partsAtRest && Component::getNumCurrentlyModalComponents() == 0; };

        EXPECT_TRUE (waitUntil (isAtRest)) << allParts().size() << " parts for " << partsAtRest;
        EXPECT_TRUE (app->areMainControlsEnabled() && view->paintCallback == nullptr);
        EXPECT_EQ (history.getChangedCallback(), nullptr);
    }

    void click (Component& handle)
    {
        clickInWindow (handle, handle.getLocalBounds().getRelativePoint (0.4f, 0.5f).toFloat());
    }

    Component& placeOf (const Row& row) { return row.isControl ? column : static_cast<Component&> (*window); }
    static Image paint (Component& shown) { return shown.createComponentSnapshot (shown.getLocalBounds()); }

    static bool areAlike (const Image& first, const Image& second)
    {
        const Image::BitmapData a (first, Image::BitmapData::readOnly), b (second, Image::BitmapData::readOnly);
        return std::equal (a.data, a.data + a.size, b.data, b.data + b.size);
    }

    /** The column of a control, the window, or a menu or question over it; when all has come to rest. */
    void keepPicture (const String& name, Component& usually)
    {
        if (pictureFolder.isEmpty())
            return;

        runFor (&usually == &column ? 0 : 600);
        auto* modal = Component::getCurrentlyModalComponent();
        const auto png = toPng (paint (modal != nullptr && modal->isOnDesktop() ? *modal : usually));
        File (pictureFolder).getChildFile (name + ".png").replaceWithData (png.getData(), png.getSize());
    }

    static constexpr SxRgbaPixel red { 255, 200, 30, 40 }, green { 255, 40, 160, 70 }, blue { 255, 30, 90, 220 };

    const String pictureFolder = SystemStats::getEnvironmentVariable ("KELVANE_PICTURES", {});
    const File usualFolder = getProductFolder();
    const TestPack pack = makePackOfWoods();
    ColorHistoryAddon history;
    std::array<SxRgbaPixel, 7> colours { red, green, blue, red, green, blue, red };
    WithGround<Component> column;
    WithGround<SxLayoutComponent> panel { false, false };

    Painter painter;
    SegmentOwner segments;
    CreaseOwner creases;
    EllipseOwner ellipses;
    LightOwner lights;
    ItemOwner items;

    static constexpr auto asItIs = [] (auto&) {};

    // The controls are added to it.
    // clang-format off
    std::vector<Row> table {
        { "brush tool", [=] { return tool<SxBrushTool> ([=] (auto& t) { t.brushCallback = &painter; }, true); } },
        { "colour brush", [=] { return tool<SxColorBrushTool> ([=] (auto& t) { t.colorCallback = &painter; }, false); } },
        { "line brush", [=] { return tool<SxBrushLineTool> ([] (auto& t) { t.outlineCursor = false; }, false); } },
        { "eye-dropper", [=] { return tool<SxEyeDropperTool> (asItIs, nullptr); } },
        { "click", [=] { return tool<SxClickTool> (asItIs, nullptr); } },
        { "freehand", [=] { return tool<SxPointListLineTool> (asItIs, (uint8) 0); } },
        { "placement", [=] { return tool<SxCenterResizePlacementTool> ([=] (auto& t) { t.itemSource = &items;
                                                                                      t.clearsSelectionOnEmptyClick = false; }); } },
        { "ellipse", [=] { return tool<SxEllipseTool> ([=] (auto& t) { t.ellipseCallback = &ellipses; }); } },
        { "segment", [=] { return tool<SxSegmentTool> (asItIs, &segments); } },
        { "crease", [=] { return tool<SxCreaseTool> (asItIs, &creases); } },
        { "crease editor", [=] { return tool<SxCreaseTool> ([] (auto& t) { t.showSegmentEditor (0); }, &creases); } },
        { "crease panel", [=] { return tool<SxCreaseTool> ([=] (auto& t) { t.setEditorContent (showPanel (400, 110));
                                                                           t.buildSegmentEditor (0); }, &creases); } },
        { "light", [=] { return tool<SxLightTool> ([] (auto& t) { t.duplicateSelectedLight(); },
                                                   &lights, &lights.shading); } },
        { "light editor", [=] { return tool<SxLightTool> ([] (auto& t) { t.showEditCallout (t.getSelectedLight()); },
                                                          &lights, &lights.shading); } },
        { "light panel", [=] { return lightPanel (380); } },
        { "wide light panel", [=] { return lightPanel (440); } },
        { "bubble", [=] { return bubble(); } },

        { "brush add-on", [=] { return addon<BrushAddon> (true, asItIs, 0); } },
        { "stroke add-on", [=] { return addon<BrushPointListAddon> (true, asItIs, 0); } },
        { "stroke page", [=] { return addon<BrushPointListAddonEffectUI> (false, asItIs, 0); } },
        { "ellipse add-on", [=] { return addon<EllipseAddon> (true, [=] (auto&) { push ("addEllipseTool"); }); } },
        { "colour add-on", [=] { return addon<RavelleBrushPointListAddon> (true, [] (auto& a) { a.keyPressed ('B'); }, 0); } },
        { "colour page", [=] { return addon<RavelleBrushPointListAddon> (false, [] (auto& a) { a.keyPressed ('B'); }, 0); } },
        { "colorize page", [=] { return addon<RavelleColorizeBrushPointListAddon> (
                                     false, [] (auto& a) { a.keyPressed ('I'); }, 0); } },

        { "share panel", [=] { return sharePanel(); } },
        { "slide button", [=] { return slidePanel (false); } },
        { "slide panel", [=] { return slidePanel (true); } },
        { "pad", [=] { return pad(); } },
        { "pad dialog", [=] { return padDialog(); } },
        { "wizard", [=] { return wizard(); } },
        { "text dialog", textDialog },
    };
    // clang-format on
};
}

TEST_F (Everything, IsLaidOutWithinReachPaintedAndDeleted)
{
    for (const auto& [width, columnWidth] : { std::pair (1024, 256), { 1400, 380 } })
    {
        prepareWindow (width, columnWidth);
        int number = 100;

        for (auto& row : table)
        {
            SCOPED_TRACE (row.name + " at " + String (width));
            column.setVisible (row.isControl);
            const auto partsAtRest = allParts().size();

            auto subject = row.build(); // and gone before a message has come
            expectToLeaveNothing (subject, partsAtRest);

            const auto without = paint (placeOf (row));
            stand (row, subject);
            EXPECT_FALSE (areAlike (paint (placeOf (row)), without));
            keepPicture (String (width) + "-" + String (number++) + " " + row.name, placeOf (row));
            expectToLeaveNothing (subject, partsAtRest);
        }
    }
}

TEST_F (Everything, TakesWhatItHasOpenedWithIt)
{
    prepareWindow (1024, 300);
    StringArray opened;

    for (auto& row : table)
    {
        column.setVisible (row.isControl);
        const auto partsAtRest = allParts().size();

        for (size_t i = 0, count = 1; i < count; ++i)
        {
            SCOPED_TRACE (row.name + " " + String (i));
            Subject subject;
            const auto handles = stand (row, subject);
            const auto partsBefore = allParts().size();
            count = handles.size();

            if (i < count)
                click (*handles[i]);

            if (allParts().size() > partsBefore)
            {
                opened.addIfNotAlreadyThere (row.name);
                paint (*window);
                keepPicture ("open " + row.name + " " + String (i), *window);
            }

            expectToLeaveNothing (subject, partsAtRest);
        }
    }

    for (auto* name :
         { "alpha picker", "alpha panel", "five", "pro brush", "lists", "list chip", "history picker", "selector pro",
           "strip pop-out", "light editor", "bubble", "colour page", "slide button", "wizard" })
        EXPECT_TRUE (opened.contains (name)) << name;
}
