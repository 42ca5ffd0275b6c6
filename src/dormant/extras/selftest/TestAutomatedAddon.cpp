#include "dormant/extras/selftest/TestAutomatedAddon.h"

#include "dormant/extras/selftest/AutoTestLog.h"
#include "dormant/extras/selftest/RandomChoices.h"
#include "dormant/extras/tools/SxBrushTool.h"
#include "framework/appframe/GenericAppComponent.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerItem.h"
#include "framework/layers/LayerManager.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetImageListButton.h"
#include "framework/presets/PresetManager.h"
#include "framework/tools/CropController.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxMainMenuButton.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"

namespace
{
GenericAppComponent& app() { return *GenericAppComponent::getInstance(); }
bool hasLayerStack() { return GenericAppComponent::getInstance() != nullptr && app().layerManager != nullptr; }

/** A product need not have every button. */
void click (Button* button)
{
    if (button != nullptr)
        button->triggerClick();
}

bool hasBrush (const Layer* layer)
{
    return std::any_of (layer->tools.begin(), layer->tools.end(),
                        [] (SxTool* tool) { return dynamic_cast<SxBrushTool*> (tool) != nullptr; });
}

void collectPrototypes (const std::vector<EffectEntry>& entries, std::vector<Layer*>& prototypes)
{
    for (auto& entry : entries)
    {
        prototypes.insert (prototypes.end(), entry.layers.begin(), entry.layers.end());
        collectPrototypes (entry.subEntries, prototypes);
    }
}

String describeRows (const LayerController& panel) { return " (rows before: " + String (panel.rowItems.size()) + ")"; }
} // namespace

// What is done when

std::vector<int> TestAutomatedAddon::scriptedActions()
{
    auto actions = extraScriptedActions();
    actions.insert (actions.begin(), { randomizeGlobal, randomizeLocal, randomizeLocal, randomizeLocal, load });
    return actions;
}

std::vector<TestAutomatedAddon::Weight> TestAutomatedAddon::actionWeights()
{
    return { { brushOn, 20 },    { brushOff, 12 },    { brushScribble, 6 },  { brushSize, 6 },
             { selectLayer, 8 }, { deselectTool, 3 }, { randomizeLocal, 8 }, { randomizeGlobal, 5 },
             { slider, 6 },      { undo, 6 },         { redo, 4 },           { zoomIn, 3 },
             { zoomOut, 3 },     { load, 3 },         { preset, 2 },         { crop, 1 } };
}

String TestAutomatedAddon::actionName (int kind)
{
    static constexpr const char* names[numKinds] = { "Save",           "Load",         "Preset",      "RandomizeGlobal",
                                                     "RandomizeLocal", "Crop",         "Slider",      "Undo",
                                                     "Redo",           "AddLayer",     "RemoveLayer", "DuplicateLayer",
                                                     "BrushOn",        "BrushOff",     "ZoomIn",      "ZoomOut",
                                                     "SelectLayer",    "DeselectTool", "BrushSize",   "BrushScribble" };

    return isPositiveAndBelow (kind, (int) numKinds) ? String (names[kind]) : "Custom" + String (kind);
}

void TestAutomatedAddon::tick()
{
    if (busy || paused || (hasLayerStack() && app().highResolutionRendering))
        return;

    const ScopedValueSetter<bool> ticking (busy, true);

    if (waitTicks > 0)
    {
        --waitTicks;
    }
    else if (std::exchange (cropPending, false))
    {
        if (hasLayerStack() && app().cropPanel != nullptr)
            click (app().cropPanel->applyButton);
    }
    else
    {
        runNextAction();
        ++actionCount;

        if (counterLabel != nullptr)
            counterLabel->setText ("Testing Action Count : " + String (actionCount), dontSendNotification);
    }
}

void TestAutomatedAddon::runNextAction()
{
    if (queueMode)
        planQueue();
    else if (script.empty())
        for (const int kind : scriptedActions())
            script.push_back (kind);

    if (auto& actions = queueMode ? planned : script; ! actions.empty())
    {
        const int kind = actions.front();
        actions.pop_front();
        logAndRun (queueMode ? "run queued" : "run", kind);
    }
    else if (queueMode)
    {
        runRandomAction();
    }
}

void TestAutomatedAddon::runRandomAction()
{
    const auto weights = actionWeights();
    int total = 0;

    for (auto& entry : weights)
        total += jmax (0, entry.weight);

    int rest = randomIndex (total);

    for (auto& entry : weights)
        if ((rest -= jmax (0, entry.weight)) < 0)
            return logAndRun ("run", entry.kind);
}

void TestAutomatedAddon::planQueue()
{
    if (! hasLayerStack())
        return;

    const auto* photo = app().originalImage.get();

    if (photo == nullptr)
        return planFirst (load, "no photo open");

    const bool changed = photo != lastPhoto || photo->width != lastPhotoWidth || photo->height != lastPhotoHeight;
    lastPhoto = photo;
    lastPhotoWidth = photo->width;
    lastPhotoHeight = photo->height;

    if (changed)
        planFirst (randomizeGlobal, "new photo " + String (photo->width) + "x" + String (photo->height));
    else if (const auto layers = getEffectLayers(); std::none_of (layers.begin(), layers.end(), hasBrush))
        planFirst (randomizeGlobal, "no brushable layers");
}

void TestAutomatedAddon::planFirst (int kind, const String& reason)
{
    if (std::find (planned.begin(), planned.end(), kind) != planned.end())
        return;

    planned.push_front (kind);
    log ("   queue " + actionName (kind) + " (" + reason + ")");
}

// Telling about it

void TestAutomatedAddon::log (const String& text) const { appendAutoTestLog ("#" + String (actionCount) + text); }

void TestAutomatedAddon::showStatus (const String& text)
{
    if (statusLabel != nullptr)
        statusLabel->setText (text, dontSendNotification);
}

void TestAutomatedAddon::logStatus (const String& text)
{
    showStatus (text);
    log ("   " + text);
}

void TestAutomatedAddon::logAndRun (const String& verb, int kind)
{
    log (" " + verb + " " + actionName (kind));
    runAction (kind);
}

// The actions

void TestAutomatedAddon::performAction (int kind)
{
    if (! hasLayerStack())
        return;

    switch (kind)
    {
        case save:
            showStatus ("Image Save Hires");
            app().perform ({ savePhotoCommand });
            break;

        case load: showStatus ("Image Load"); break;

        case randomizeGlobal:
            showStatus ("Randomized Global");
            click (app().randomizeButton);
            break;

        case crop:
            showStatus ("Crop");
            cropPending = true;
            click (app().cropButton);
            break;

        case undo:
            showStatus ("Undo");
            app().undo();
            break;

        case redo:
            showStatus ("Redo");
            app().redo();
            break;

        case zoomIn:
        case zoomOut:
            showStatus (kind == zoomIn ? "Zoom In" : "Zoom Out");
            click (kind == zoomIn ? app().zoomInButton : app().zoomOutButton);
            break;

        case brushOn:
        case brushOff:
            if (activateBrush (kind == brushOn, happensWith (0.6f)))
                performStroke();

            break;

        case preset: clickPreset(); break;
        case randomizeLocal: randomizeLayer(); break;
        case slider: moveSlider(); break;
        case addLayer: addRandomLayer(); break;
        case removeLayer: removeRandomLayer(); break;
        case selectLayer: selectRandomLayer(); break;
        case deselectTool: switchToolOff(); break;
        case brushSize: moveBrushSlider(); break;
        case brushScribble: scribble(); break;
        default: break;
    }
}

void TestAutomatedAddon::clickPreset()
{
    auto* list = app().presetManager != nullptr ? app().presetManager->presetList : nullptr;

    if (list == nullptr)
        return logStatus ("Preset Skipped (no preset list)");

    if (list->presetButtons.empty())
        return logStatus ("Preset Skipped (no presets)");

    auto* thumbnail = randomItem (list->presetButtons);
    click (thumbnail);
    showStatus ("Clicking Preset : " + thumbnail->presetFile.getFileNameWithoutExtension());
}

std::vector<Layer*> TestAutomatedAddon::getEffectLayers() const
{
    const auto& layers = app().layerManager->getLayers();
    return { layers.begin() + (layers.empty() ? 0 : 1), layers.end() };
}

void TestAutomatedAddon::select (Layer& layer)
{
    if (app().layerController != nullptr)
        app().layerController->selectLayer (&layer, false);
    else
        app().layerManager->selectLayer (&layer, true);
}

void TestAutomatedAddon::randomizeLayer()
{
    const auto layers = getEffectLayers();

    if (layers.empty())
        return showStatus ("Randomize Local Skipped (no layers)");

    const int index = randomIndex ((int) layers.size());
    auto* layer = layers[(size_t) index];

    if (layer == nullptr)
        return showStatus ("Randomize Local Skipped (invalid layer)");

    select (*layer);
    logStatus ("Randomized Local: " + layer->getTypeName() + " index " + String (index) + " of "
               + String (layers.size()));
    app().randomizeEffect();
}

void TestAutomatedAddon::selectRandomLayer()
{
    const auto layers = getEffectLayers();

    if (layers.empty())
        return logStatus ("Select Layer Skipped (no layers)");

    const int index = randomIndex ((int) layers.size());
    auto& layer = *layers[(size_t) index];
    logStatus ("Select Layer " + String (index) + " of " + String (layers.size()) + ": " + layer.getTypeName());

    if (! layer.isSelected())
        select (layer);
}

void TestAutomatedAddon::addRandomLayer()
{
    auto* panel = app().layerController;

    if (app().originalImage == nullptr || panel == nullptr || panel->addLayerButton == nullptr
        || ! panel->addLayerButton->isEnabled())
        return logStatus ("Add Layer Skipped (no photo or layer limit reached)");

    std::vector<Layer*> prototypes;
    collectPrototypes (app().getEffectList(), prototypes);

    if (prototypes.empty())
        return logStatus ("Add Layer Skipped (no effects registered)");

    auto* prototype = randomItem (prototypes);
    logStatus ("Add Layer " + prototype->getTypeName() + describeRows (*panel));

    if (auto newLayer = app().createLayer (prototype))
    {
        auto* const layer = newLayer.get();
        panel->addLayer (std::move (newLayer));
        layer->settingsChanged();
    }

    if (app().isShowing())
        app().grabKeyboardFocus();
}

void TestAutomatedAddon::removeRandomLayer()
{
    auto* panel = app().layerController;

    if (panel == nullptr || panel->removeLayerButton == nullptr)
        return logStatus ("Remove Layer Skipped (no layer panel)");

    std::vector<Layer*> removable;

    for (auto* row : panel->rowItems)
        if (row->layer != nullptr && ! row->layer->isBackgroundLayer())
            removable.push_back (row->layer);

    if (removable.empty())
        return logStatus ("Remove Layer Skipped (only the background layer)");

    auto& layer = *randomItem (removable);
    logStatus ("Remove Layer " + layer.getTypeName() + describeRows (*panel));
    select (layer);
    click (panel->removeLayerButton);
}
