#include "PaintedLayer.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/BlendModes.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerStorage.h"
#include "framework/layers/StaticImageLayer.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{
using Picture = SxRef<SxImageRgbaBytes>;

Picture makePhoto (int width, int height)
{
    auto photo = makeRef<SxImageRgbaBytes> (width, height);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            photo->setPixel ({ (uint8) (x < 5 ? 100 : 255), (uint8) (x * 5), (uint8) (y * 7), (uint8) (x + y) }, x, y);

    return photo;
}

struct Stack
{
    explicit Stack (int numLayers, int width = 60, int height = 40)
        : photo (makePhoto (width, height))
    {
        manager.callback = &dirty;
        manager.insertLayer (std::make_unique<StaticImageLayer>(), 0);
        base = manager.getBaseImageLayer();
        base->image = photo.get();

        for (int i = 0; i < numLayers; ++i)
            add (i + 1);
    }

    PaintedLayer* add (int index)
    {
        auto newLayer = std::make_unique<PaintedLayer>();
        auto* const layer = newLayer.get();
        layer->name = String (index);
        layer->rectangle = { 3.0f * (float) index, 2, 3.0f * (float) index + 20, 30 };
        layer->colour = { 128, (uint8) (40 * index), 200, (uint8) (255 - 30 * index) };
        manager.insertLayer (std::move (newLayer), index);
        return layer;
    }

    PaintedLayer& layer (int index) { return dynamic_cast<PaintedLayer&> (*manager.getLayers()[(size_t) index]); }

    Picture flatten()
    {
        auto picture = manager.flatten (dirty.get());
        dirty.reset();
        return picture;
    }

    /** Every layer painted whole, bottom to top. */
    Picture reference()
    {
        auto picture = SxImageRgbaBytes::createCopy (base->image);
        const SxRect whole (0, 0, (float) picture->width - 1, (float) picture->height - 1);

        for (int i = 1; i < (int) manager.getLayers().size(); ++i)
        {
            auto& top = layer (i);

            if (! top.isVisible())
                continue;

            auto painted = makeRef<SxImageRgbaBytes> (picture->width, picture->height);
            top.paint (*painted, *picture, whole);

            if (top.compositeMode == 0 && top.opacity >= 1.0f)
            {
                picture = painted;
            }
            else if (top.compositeMode == 0)
            {
                compositeOverWithOpacity (*picture, *painted, top.opacity);
            }
            else
            {
                painted->fadeAlpha (1.0f - top.opacity);
                blendWithMode ((CompositeMode) top.compositeMode, *picture, *painted);
            }
        }

        return picture;
    }

    Picture photo;
    DirtyArea dirty;
    LayerManager manager;
    StaticImageLayer* base;
};
}

TEST (LayerStack, DrawsOnlyWhatHasChangedAndGivesTheSamePixels)
{
    Random random (20240611);

    for (int run = 0; run < 30; ++run)
    {
        Stack stack (4);

        for (int step = 0; step < 60; ++step)
        {
            const int count = (int) stack.manager.getLayers().size() - 1;
            const int index = 1 + random.nextInt (jmax (1, count));
            const int action = count == 0 ? 9 : random.nextInt (run % 2 == 0 ? 10 : 12);

            if (action < 5)
            {
                auto& layer = stack.layer (index);
                SxRect area = layer.rectangle;
                const float dx = (float) random.nextInt (21) - 10, dy = (float) random.nextInt (21) - 10;
                layer.rectangle = { area.left + dx, area.top + dy, area.right + dx, area.bottom + dy };
                expandBounds (area, layer.rectangle);
                layer.settingsChanged (&area);
            }
            else if (action < 7)
            {
                auto& layer = stack.layer (index);
                layer.setVisible (! layer.isVisible());
                layer.settingsChanged();
            }
            else if (action == 7)
            {
                stack.manager.moveLayer (index, 1 + random.nextInt (count));
            }
            else if (action == 8)
            {
                stack.manager.removeLayer (&stack.layer (index));
            }
            else if (action == 9)
            {
                stack.add (1 + random.nextInt (count + 1))->isBoard = random.nextInt (4) == 0;
            }
            else
            {
                // Written directly, as editors do.
                stack.layer (index).opacity = random.nextBool() ? 1.0f : 0.5f;
                stack.layer (index).compositeMode = random.nextBool() ? 0 : random.nextInt (12);
            }

            if (random.nextInt (3) > 0)
            {
                const auto picture = stack.flatten();
                ASSERT_TRUE (picture->equals (*stack.reference())) << "run " << run << ", step " << step;
            }
        }
    }
}

TEST (LayerStack, RendersFromTheChangedLayerUp)
{
    Stack stack (4);
    const auto first = stack.flatten();
    EXPECT_EQ (stack.flatten().get(), first.get());

    const auto renderings = [&]
    {
        String counts;

        for (int i = 1; i <= 4; ++i)
            counts << std::exchange (stack.layer (i).timesRendered, 0);

        return counts;
    };

    EXPECT_EQ (renderings(), "1111");

    stack.layer (2).settingsChanged (&stack.layer (2).rectangle);
    EXPECT_EQ (stack.flatten().get(), first.get());
    EXPECT_EQ (renderings(), "0111");

    stack.layer (2).setVisible (false);
    stack.layer (2).settingsChanged();
    stack.flatten();
    EXPECT_EQ (renderings(), "0011");
}

TEST (LayerStack, KeepsTheSurroundingsOfABoardTransparent)
{
    Stack stack (1);
    stack.layer (1).isBoard = true;
    const auto picture = stack.flatten();
    EXPECT_EQ (picture->getPixel (0, 0), SxRgbaPixel());
    EXPECT_EQ (picture->getPixel (10, 10), stack.layer (1).colour);
}

TEST (LayerStack, KeepsTheFormerPictureUntilTheNextFlattenWhenTheSizeChanges)
{
    Stack stack (1);
    const auto before = stack.flatten();
    const auto larger = makePhoto (80, 50);
    stack.base->image = larger.get();

    const auto after = stack.flatten();
    EXPECT_EQ (after->width, 80);
    EXPECT_TRUE (after->equals (*stack.reference()));
    EXPECT_EQ (before->getReferenceCount(), 2);
    stack.flatten();
    EXPECT_EQ (before->getReferenceCount(), 1);

    stack.base->image = nullptr;
    EXPECT_EQ (stack.flatten(), nullptr);
}

TEST (LayerStack, FlattensAtFullResolutionOnAWorkerWhileThePreviewStays)
{
    Stack stack (3);
    const auto preview = stack.flatten();
    const auto large = makePhoto (240, 160);

    stack.manager.beginFullResolution (stack.photo.get(), large.get());
    stack.base->image = large.get();
    stack.manager.fullResolution = true;

    Picture full;
    std::thread ([&] { full = stack.manager.flatten(); }).join();
    EXPECT_EQ (full->width, 240);
    EXPECT_TRUE (full->equals (*stack.reference()));
    EXPECT_EQ (full->getReferenceCount(), 1);

    for (int i = 1; i <= 3; ++i)
        EXPECT_EQ (stack.layer (i).workingImage, nullptr);

    stack.manager.endFullResolution (stack.photo.get(), large.get());
    stack.base->image = stack.photo.get();
    stack.manager.fullResolution = false;
    EXPECT_EQ (stack.flatten().get(), preview.get());
    EXPECT_TRUE (preview->equals (*stack.reference()));
}

TEST (LayerStack, ALayerLeavesOnlyAfterAWorkerHasDrawnIt)
{
    struct SlowLayer : PaintedLayer
    {
        void render (LayerRenderParams& request) override
        {
            begun.signal();
            Thread::sleep (50);
            PaintedLayer::render (request);
            ended = true;
        }

        WaitableEvent begun;
        std::atomic<bool> ended { false };
    };

    Stack stack (0);
    stack.manager.insertLayer (std::make_unique<SlowLayer>(), 1);
    auto& layer = dynamic_cast<SlowLayer&> (stack.layer (1));
    std::thread worker ([&] { stack.manager.flatten(); });

    layer.begun.wait();
    const auto taken = stack.manager.takeLayer (&layer);
    EXPECT_TRUE (layer.ended);
    worker.join();
}

TEST (LayerStack, KnowsTheSelection)
{
    Stack stack (3);
    stack.layer (2).appendSubLayer (std::make_unique<PaintedLayer>());
    auto* const part = stack.layer (2).subLayers[0];

    stack.manager.selectLayer (part, true);
    EXPECT_TRUE (stack.manager.getSelectedLayers().empty());
    EXPECT_EQ (stack.manager.getSelectedLayer(), part);

    stack.manager.selectLayer (&stack.layer (3), false);
    EXPECT_EQ (stack.manager.getSelectedLayer(), &stack.layer (3));
    EXPECT_EQ (stack.dirty.selectionReports, 2);

    stack.manager.selectLayer (nullptr, true);
    EXPECT_EQ (stack.manager.getSelectedLayer(), nullptr);
    stack.manager.selectLayer (nullptr, true);
    EXPECT_EQ (stack.dirty.selectionReports, 3);
}

namespace
{
class LayerStorageTest : public testing::Test
{
public:
    LayerStorageTest() { registerLayerClassPrototype (&prototype); }
    ~LayerStorageTest() override { clearLayerClassPrototypes(); }

    static String describe (const Layer& layer)
    {
        String text;
        text << layer.name << (layer.visible ? "" : " hidden") << (layer.selected ? " selected" : "") << " "
             << layer.opacity << " " << layer.compositeMode << " (";

        for (auto* subLayer : layer.subLayers)
            text << describe (*subLayer) << (subLayer->parentLayer == &layer ? ";" : " lost");

        return text + ")";
    }

    static String describe (const LayerManager& manager)
    {
        String text;

        for (size_t i = 1; i < manager.getLayers().size(); ++i)
            text << describe (*manager.getLayers()[i]) << "\n";

        return text;
    }

    PaintedLayer prototype;
};
}

TEST_F (LayerStorageTest, BringsBackLayersAndTheirPartsInOrder)
{
    Stack stack (3);
    stack.layer (1).setVisible (false);
    stack.layer (2).opacity = 0.25f;
    stack.layer (2).compositeMode = 7;

    for (const auto* name : { "a", "b" })
    {
        auto part = std::make_unique<PaintedLayer>();
        part->name = name;
        stack.layer (2).appendSubLayer (std::move (part));
    }

    const String plain = describe (stack.manager);
    stack.layer (2).subLayers[1]->setSelected (true);
    const String withSelection = describe (stack.manager);

    for (const bool undo : { true, false })
    {
        LayerSaveOptions options;
        options.undoSnapshot = undo;
        SxPropertySet set;
        stack.manager.saveToPropertySet (set, options);

        Stack other (1);
        EXPECT_TRUE (other.manager.loadFromPropertySet (set, nullptr, options, false));
        EXPECT_EQ (describe (other.manager), undo ? withSelection : plain);
        EXPECT_EQ (other.manager.getBaseImageLayer(), other.base);
        EXPECT_EQ (other.layer (2).subLayers[0]->layerManager, &other.manager);

        EXPECT_TRUE (other.manager.loadFromPropertySet (set, nullptr, options, true));
        EXPECT_EQ (other.manager.getLayers().size(), 7u);
    }

    PaintedLayer copy;
    copy.copySettingsFrom (stack.layer (2));
    EXPECT_EQ (describe (copy), describe (stack.layer (2)).replace (" selected", ""));
}

TEST_F (LayerStorageTest, StopsWhereNoProjectNestsItsLayers)
{
    SxPropertySet innermost;
    innermost.setStringValue ("layerName", "innermost");

    for (const int levels : { 4, 20 })
    {
        auto nested = innermost;

        for (int i = 0; i < levels; ++i)
        {
            SxPropertySet around;
            around.setIntValue ("subLayerCount", 1);
            around.setStringValue ("SubClassName0", "PaintedLayer");
            around.setPropertySetValue ("SubLayer0", nested);
            nested = around;
        }

        PaintedLayer layer;
        EXPECT_EQ (loadLayer (layer, nested, {}), levels == 4);
        int depth = 0;

        for (const Layer* at = &layer; ! at->subLayers.empty(); at = at->subLayers[0])
            ++depth;

        EXPECT_EQ (depth, 4);
    }
}

TEST_F (LayerStorageTest, LeavesOutOnlyWhatItDoesNotKnow)
{
    Stack stack (3);
    SxPropertySet set;
    stack.manager.saveToPropertySet (set, {});
    set.setStringValue ("ClassName1", "SomethingElse");

    Stack other (0);
    EXPECT_FALSE (other.manager.loadFromPropertySet (set, nullptr, {}, false));
    ASSERT_EQ (other.manager.getLayers().size(), 3u);
    EXPECT_EQ (other.layer (1).name, "1");
    EXPECT_EQ (other.layer (2).name, "3");

    set.setIntValue ("layerCount", -5);
    other.manager.loadFromPropertySet (set, nullptr, {}, false);
    EXPECT_EQ (other.manager.getLayers().size(), 1u);

    SxPropertySet damaged;
    damaged.setStringValue ("layerOpacity", "nan");
    damaged.setIntValue ("compositeMode", 99);
    PaintedLayer layer;
    layer.loadFromPropertySet (damaged, {});
    EXPECT_EQ (layer.opacity, 1.0f);
    EXPECT_EQ (layer.compositeMode, 11);
}
