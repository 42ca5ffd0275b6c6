#include "AddonFrame.h"
#include "dormant/extras/tools/SxCenterResizePlacementTool.h"
#include "framework/core/SxPropertySet.h"
#include "framework/layers/LayerController.h"

// Gestures by chance in the real window, with everything else happening in the middle of them.

namespace
{
struct RoughUse : AddonFrame
{
    using Mishaps = std::vector<std::function<void()>>;

    /** On a coarse grid in and around the picture, so that centres, corners and handles are hit exactly. */
    MouseEvent anywhere()
    {
        const SxPoint place = view->imageToView (
            { 20.0f * (float) random.nextInt ({ -1, 17 }), 20.0f * (float) random.nextInt ({ -1, 12 }) });
        return places.event ({ place.x, place.y }, ModifierKeys::leftButtonModifier
                                                       | (random.nextInt (4) == 0 ? ModifierKeys::shiftModifier : 0));
    }

    void useRoughly (int gestures, Mishaps mishaps)
    {
        mishaps.push_back ([&] { view->setZoomAndOffset (std::pow (2.0f, (float) random.nextInt (7) - 4), { 9, 9 }); });
        mishaps.push_back ([&] { runMessages (1); });
        mishaps.push_back ([&] { view->createComponentSnapshot ({ 200, 200 }); });

        for (int i = 0; i < gestures; ++i)
        {
            view->mouseDown (anywhere());

            for (int steps = random.nextInt (4); steps > 0; --steps)
            {
                mishaps[(size_t) random.nextInt ((int) mishaps.size())]();
                view->mouseDrag (anywhere());
            }

            view->mouseUp (anywhere());
        }
    }

    void useRoughly (SxTool& tool)
    {
        const auto switchOffAndOn = [&]
        {
            app->setActiveTool (nullptr);
            app->setActiveTool (&tool);
        };

        switchOffAndOn();
        useRoughly (300, { switchOffAndOn, [&] { tool.canvasKeyPressed (KeyPress (KeyPress::leftKey)); },
                           [&]
                           {
                               if (random.nextInt (60) == 0)
                                   tool.canvasKeyPressed (KeyPress (KeyPress::deleteKey));
                           } });
        app->setActiveTool (nullptr);
    }

    /** Ends with the layer's deletion during a stroke. */
    template <class Addon, class... Arguments>
    void useAddonRoughly (const char* buttonName, Arguments... arguments)
    {
        addLayerWith<Addon> (arguments...);

        const auto takeAnyTool = [&]
        { app->setActiveTool (layer->tools[(size_t) random.nextInt ((int) layer->tools.size())]); };

        const auto reload = [&]
        {
            SxPropertySet set;
            layer->saveToPropertySet (set, {});
            set.setIntValue ("RavelleBrushSelectedTool", random.nextInt ({ -2, 4 }));
            layer->loadFromPropertySet (set, {});
            layer->updateEffectUI();
        };

        const auto rebuildControls = [&]
        {
            app->showLayerControls (nullptr);
            app->showLayerControls (layer);
            takeAnyTool();
        };

        Component button (buttonName);
        finishWork();
        useRoughly (30, { takeAnyTool, reload, rebuildControls, [&] { layer->controlChanged (&button); } });

        app->setActiveTool (layer->tools.front());
        dragOnView ({ 50, 100 }, { 250, 100 }, false);
        auto* const usedTool = view->activeTool;
        const Component::SafePointer<SxTool> toolInUse (usedTool);
        app->layerController->removeLayer (layer);
        view->mouseDrag (anywhere());
        view->mouseUp (anywhere());
        finishWork();
        EXPECT_TRUE (toolInUse == nullptr);
        EXPECT_NE (view->activeTool, usedTool);
    }

    static bool isFinite (const SxPoint& point) { return std::isfinite (point.x) && std::isfinite (point.y); }

    Random random { 20 };
};

TEST_F (RoughUse, LeavesEveryShapeFinite)
{
    SegmentOwner segments;
    CreaseOwner creases;
    EllipseOwner ellipses;
    LightOwner lights;
    ItemOwner items;

    SxSegmentTool segmentTool ("a", {}, {}, {}, &segments);
    SxCreaseTool creaseTool ("b", {}, {}, {}, &creases);
    SxEllipseTool ellipseTool ("c", {}, {}, {});
    SxLightTool lightTool ("d", {}, {}, {}, &lights, &lights.shading);
    SxCenterResizePlacementTool placementTool ("e", {}, {}, {});
    ellipseTool.ellipseCallback = &ellipses;
    placementTool.itemSource = &items;
    creaseTool.showEditButton = lightTool.showEditButton = false; // a call-out would take the mouse

    for (auto* tool : std::vector<SxTool*> { &segmentTool, &creaseTool, &ellipseTool, &lightTool, &placementTool })
        useRoughly (*tool);

    for (auto* heard : { &segments.heard, &creases.heard, &lights.heard })
        EXPECT_TRUE (heard->contains ("changed"));

    EXPECT_TRUE (ellipses.changes > 0 && items.heard.isNotEmpty());
    EXPECT_EQ (creases.lines.size(), creases.records.size());

    for (auto* lines : { &segments.lines, &creases.lines })
        for (auto& line : *lines)
            EXPECT_TRUE (isFinite (line.mPt1) && isFinite (line.mPt2) && std::isfinite (line.distanceToPoint ({})));

    for (auto& ellipse : ellipses.ellipses)
        EXPECT_TRUE (isFinite (ellipse.center) && isFinite (ellipse.radius) && std::isfinite (ellipse.angle));

    for (auto& light : lights.shading.lights)
        EXPECT_TRUE (isFinite ({ light->lightDirection.azimuth, light->lightDirection.elevation }));

    for (auto* item : { &items.first, &items.second })
        EXPECT_TRUE (isFinite (item->center) && isFinite (item->scale) && std::isfinite (item->orientation));
}

TEST_F (RoughUse, AddonsSurviveReloadsRebuildsAndDeletionDuringAStroke)
{
    useAddonRoughly<BrushAddon> ("fillButton1", 0);
    useAddonRoughly<BrushPointListAddon> ("invertButton1", 0);
    useAddonRoughly<BrushPointListAddonEffectUI> ("resetToolButton", 0);
    useAddonRoughly<EllipseAddon> ("addEllipseTool");
    useAddonRoughly<RavelleBrushPointListAddon> ("resetToolButton", 0);
    useAddonRoughly<RavelleColorizeBrushPointListAddon> ("clearButton1", 1);
}
}
