#include "dormant/extras/selftest/RandomChoices.h"
#include "dormant/extras/selftest/TestAutomatedAddon.h"
#include "dormant/extras/tools/SxBrushTool.h"
#include "framework/appframe/GenericAppComponent.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/Numbers.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerManager.h"
#include "framework/widgets/fields/SxSliderBase.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"

namespace
{
constexpr int mostDrags = 800, mostSegments = 8;

GenericAppComponent& app() { return *GenericAppComponent::getInstance(); }

/** The children, last first, and then what lies in each of them. */
void collectSliders (Component& parent, std::vector<SxSliderBase*>& sliders)
{
    for (int i = parent.getNumChildComponents(); --i >= 0;)
        if (auto* slider = dynamic_cast<SxSliderBase*> (parent.getChildComponent (i)))
            sliders.push_back (slider);

    for (int i = parent.getNumChildComponents(); --i >= 0;)
        collectSliders (*parent.getChildComponent (i), sliders);
}

std::vector<SxSliderBase*> findBrushSliders (Layer& layer)
{
    std::vector<SxSliderBase*> sliders;

    for (auto* tool : layer.tools)
        if (auto* brush = dynamic_cast<SxBrushTool*> (tool); brush != nullptr && brush->linkedControl1 != nullptr)
            collectSliders (*brush->linkedControl1, sliders);

    for (auto* page : layer.getTabComponents())
        collectSliders (*page, sliders);

    const auto isOther = [] (SxSliderBase* slider)
    {
        const auto names = slider->getName() + " " + slider->getParentComponent()->getName();
        return ! slider->isEnabled() || ! names.containsIgnoreCase ("brush");
    };

    sliders.erase (std::remove_if (sliders.begin(), sliders.end(), isOther), sliders.end());
    return sliders;
}

std::vector<SxBrushTool*> findBrushes (const Layer& layer, bool on)
{
    std::vector<SxBrushTool*> brushes;

    for (auto* tool : layer.tools)
        if (auto* brush = dynamic_cast<SxBrushTool*> (tool); brush != nullptr && brush->erases != on)
            brushes.push_back (brush);

    return brushes;
}

/** The left mouse button, pressed on a document view. */
class SyntheticMouse
{
public:
    SyntheticMouse (GenericAppDocument& viewToPress, Point<int> place)
        : start (place)
        , position (place)
        , view (viewToPress)
    {
        view.mouseDown (makeEvent());
    }

    void dragTo (Point<int> place)
    {
        position = place;
        ++numDrags;
        view.mouseDrag (makeEvent());
    }

    void release() { view.mouseUp (makeEvent()); }

    const Point<int> start;
    Point<int> position;
    int numDrags = 0;

private:
    MouseEvent makeEvent() const
    {
        return { Desktop::getInstance().getMainMouseSource(),
                 position.toFloat(),
                 ModifierKeys::leftButtonModifier,
                 MouseInputSource::defaultPressure,
                 0,
                 0,
                 0,
                 0,
                 &view,
                 &view,
                 Time::getCurrentTime(),
                 start.toFloat(),
                 pressTime,
                 1,
                 numDrags > 0 };
    }

    GenericAppDocument& view;
    const Time pressTime = Time::getCurrentTime();
};

/** The picture in the view, with a share of its size around it. */
Rectangle<float> getPictureArea (const GenericAppDocument& view, float margin)
{
    const auto from = view.imageToView ({ 0, 0 }), to = view.imageToView (view.getImageSize());
    const Rectangle<float> area (from.x, from.y, jmax (to.x - from.x, 1.0f), jmax (to.y - from.y, 1.0f));
    return area.expanded (margin * area.getWidth(), margin * area.getHeight());
}

Point<int> randomPointIn (Rectangle<float> area)
{
    const float x = randomUnitFloat(), y = randomUnitFloat();
    return area.getRelativePoint (x, y).toInt();
}

String describe (Point<int> point) { return String (point.x) + "," + String (point.y); }
} // namespace

void TestAutomatedAddon::moveSlider()
{
    auto* layer = app().layerManager->getSelectedLayer();

    if (layer == nullptr)
        layer = app().layerManager->getFirstEffectLayer();

    std::vector<SxSliderBase*> sliders;

    if (layer != nullptr && ! layer->tabComponents.empty())
        collectSliders (*layer->tabComponents.front(), sliders);

    if (sliders.empty())
        return;

    const int index = randomIndex ((int) sliders.size());
    sliders[(size_t) index]->setValue (randomUnitFloat(), sendNotificationAsync);
    showStatus ("Moved Slider : " + String (index));
}

void TestAutomatedAddon::moveBrushSlider()
{
    auto* layer = app().layerManager->getSelectedLayer();
    const auto sliders = layer != nullptr ? findBrushSliders (*layer) : std::vector<SxSliderBase*>();

    if (sliders.empty())
        return logStatus ("Brush Size Skipped (no brush sliders on selected layer)");

    // The ends of the range come often: that is where faults lie.
    auto& chosen = *randomItem (sliders);
    const float chance = randomUnitFloat();
    const double share = chance < 0.2f ? 0 : chance < 0.3f ? 1 : randomUnitFloat();
    const double value = jmap (share, chosen.getMinimum(), chosen.getMaximum());

    logStatus ("Brush Slider " + chosen.getName() + " = " + fixedNumber (value, 2) + " on " + layer->getTypeName());
    chosen.setValue (value, sendNotificationSync);
}

void TestAutomatedAddon::switchToolOff()
{
    logStatus ("Deselect Tool" + (app().activeTool != nullptr ? " " + app().activeTool->getName() : String()));
    app().setActiveTool (nullptr);
}

void TestAutomatedAddon::scribble()
{
    bool on = happensWith (0.6f);

    if (! activateBrush (on, true))
        return;

    performStroke();

    for (int further = randomIndex (5) + 1; further > 0; --further)
    {
        on = on != happensWith (0.5f);

        if (! activateBrush (on, false))
            return;

        performStroke();
    }
}

bool TestAutomatedAddon::activateBrush (bool on, bool searchAll)
{
    if (GenericAppComponent::getInstance() == nullptr || app().layerManager == nullptr || app().documentView == nullptr)
        return false;

    const String action = on ? "Brush On" : "Brush Off";
    const auto skip = [&] (const String& reason)
    {
        logStatus (action + " Skipped (" + reason + ")");
        return false;
    };

    const auto lacksBrush = [on] (Layer* layer) { return layer == nullptr || findBrushes (*layer, on).empty(); };
    auto* selected = app().layerManager->getSelectedLayer();
    auto candidates = searchAll || lacksBrush (selected) ? getEffectLayers() : std::vector { selected };
    candidates.erase (std::remove_if (candidates.begin(), candidates.end(), lacksBrush), candidates.end());

    if (candidates.empty())
        return skip ("no layer has that brush");

    auto& layer = *randomItem (candidates);

    if (! layer.isSelected())
        select (layer);

    if (lacksBrush (&layer))
        return skip ("tools vanished after selecting " + layer.getTypeName());

    auto* tool = randomItem (findBrushes (layer, on));
    app().setActiveTool (tool);

    if (app().activeTool != tool || ! tool->isActive())
        return skip (layer.getTypeName() + " refused " + tool->getName());

    logStatus (action + " tool " + tool->getName() + " on " + layer.getTypeName()
               + " size=" + fixedNumber (tool->brushSize, 1) + " opacity=" + fixedNumber (tool->brushOpacity, 2));
    return true;
}

void TestAutomatedAddon::performStroke()
{
    auto* view = GenericAppComponent::getInstance() != nullptr ? app().documentView : nullptr;
    auto* tool = view != nullptr ? app().activeTool : nullptr;
    const auto canPaint = [&]
    { return tool != nullptr && app().activeTool == tool && tool->isActive() && view->getDocumentImage() != nullptr; };

    if (! canPaint())
        return logStatus ("Stroke Skipped (no image or active tool)");

    const auto toolName = tool->getName();
    const bool spills = happensWith (0.25f);
    const auto area = getPictureArea (*view, spills ? 0.2f : 0.0f);
    const int numSegments = happensWith (0.12f) ? 0 : randomIndex (mostSegments) + 1;

    SyntheticMouse mouse (*view, randomPointIn (area));

    for (int segment = 0; segment < numSegments && mouse.numDrags < mostDrags && canPaint(); ++segment)
    {
        const auto from = mouse.position, way = randomPointIn (area) - from;
        const int distance = (int) way.toFloat().getDistanceFromOrigin();
        const int steps = jmax (1, (int) ((float) distance / (randomUnitFloat() * 14 + 3)));

        for (int step = 1; step <= steps && mouse.numDrags < mostDrags; ++step)
            mouse.dragTo (from + Point<int> (way.x * step / steps, way.y * step / steps));
    }

    mouse.release();

    logStatus ((numSegments == 0 ? "Tap " : "Stroke ") + toolName + " drags=" + String (mouse.numDrags) + " from "
               + describe (mouse.start) + " to " + describe (mouse.position)
               + " zoom=" + fixedNumber (view->getZoom(), 3) + (spills ? " (spills off image)" : ""));
}
