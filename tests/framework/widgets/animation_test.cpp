#include "Stage.h"

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/animation/EaseComponentAnimatorLinkedBottomToTopComponent.h"
#include "framework/widgets/base/SxComponent.h"

#include <gtest/gtest.h>

TEST (EaseValue, meetsBothEndsAndTheCurveBetween)
{
    for (int type = 0; type < 18; ++type)
    {
        EXPECT_NEAR (easeValue (type, 0, 10, 20, 300), 10, 0.03) << type;
        EXPECT_NEAR (easeValue (type, 300, 10, 20, 300), 30, 0.03) << type;
    }

    // share of the way after half of the time
    const float half[] = {
        0.2929f, 0.7071f, 0.5f, 0.25f, 0.75f, 0.5f, 0.1340f, 0.8660f, 0.5f, -0.0877f, 1.0877f, 0.5f
    };

    for (int type = 0; type < 12; ++type)
        EXPECT_NEAR (easeValue (type, 50, 0, 1, 100), half[type], 0.001) << type;

    EXPECT_NEAR (easeBounceOut (100, 0, 1, 275), 1, 0.001); // the first touch
    EXPECT_EQ (easeValue (18, 50, 10, 1, 100), 0);
    EXPECT_EQ (easeValue (-1, 50, 10, 1, 100), 0);
}

namespace
{
class CountingListener : public ChangeListener
{
public:
    void changeListenerCallback (ChangeBroadcaster*) override { ++count; }
    int count = 0;
};
} // namespace

TEST (Animator, movesFadesAndTellsWhenItIsDone)
{
    Stage stage;
    EaseComponentAnimator animator;
    CountingListener listener;
    animator.addChangeListener (&listener);

    auto* box = stage.show (new Component, { 10, 10, 50, 40 });
    animator.animateComponent (box, { 200, 100, 80, 60 }, 0.5f, 100, false, 1, 1, easeEnter);
    EXPECT_TRUE (animator.isAnimating (box));
    EXPECT_EQ (animator.getComponentDestination (box), Rectangle<int> (200, 100, 80, 60));

    ASSERT_TRUE (waitUntil ([&] { return ! animator.isAnyAnimating(); }));
    EXPECT_EQ (box->getBounds(), Rectangle<int> (200, 100, 80, 60));
    EXPECT_NEAR (box->getAlpha(), 0.5f, 0.01f);
    EXPECT_TRUE (waitUntil ([&] { return listener.count >= 2; }));

    animator.fadeOut (box, 100);
    EXPECT_FALSE (box->isVisible());
    ASSERT_TRUE (waitUntil ([&] { return ! animator.isAnyAnimating(); }));
    EXPECT_FALSE (box->isVisible());
    animator.fadeIn (box, 50);
    ASSERT_TRUE (waitUntil ([&] { return ! animator.isAnyAnimating(); }));
    EXPECT_TRUE (box->isVisible());
    EXPECT_EQ (box->getAlpha(), 1.0f);
}

TEST (Animator, survivesDeletionOfEverythingInvolved)
{
    Stage stage;
    EaseComponentAnimator animator;

    // the component, without and with a picture in its place
    for (auto withProxy : { false, true })
    {
        auto* box = stage.show (new Component, { 10, 10, 50, 40 });
        animator.animateComponent (box, { 200, 100, 80, 60 }, 1, 60, withProxy, 1, 1, 0);
        runFor (20);
        delete box;
        ASSERT_TRUE (waitUntil ([&] { return ! animator.isAnyAnimating(); }));
    }

    // the parent with the picture in it
    auto* parent = stage.show (new SxComponent, { 0, 0, 300, 300 });
    auto* child = new Component;
    parent->addAndMakeVisible (child);
    child->setBounds (0, 0, 20, 20);
    animator.animateComponent (child, { 100, 100, 20, 20 }, 0, 60, true, 1, 1, 0);
    runFor (20);
    delete parent;
    ASSERT_TRUE (waitUntil ([&] { return ! animator.isAnyAnimating(); }));

    // the animator, from a callback of the component that it moves
    struct Deleter : Component
    {
        void moved() override { owned.reset(); }
        std::unique_ptr<EaseComponentAnimator> owned = std::make_unique<EaseComponentAnimator>();
    };

    auto* deleter = stage.show (new Deleter, { 0, 0, 20, 20 });
    deleter->owned = std::make_unique<EaseComponentAnimator>();
    deleter->owned->animateComponent (deleter, { 100, 0, 20, 20 }, 1, 50, false, 1, 1, 0);
    ASSERT_TRUE (waitUntil ([&] { return deleter->owned == nullptr; }));
}

TEST (Animator, keepsALinkedComponentOnTheOther)
{
    Stage stage;
    EaseComponentAnimatorLinkedBottomToTopComponent animator;
    auto* floor = stage.show (new Component, { 0, 300, 100, 50 });
    auto* box = stage.show (new Component, { 0, 100, 100, 200 });

    // In every step what began last moves first, here the floor.
    animator.animateLinkedComponent (box, { 20, 50, 100, 10 }, 1, 150, false, 1, 1, easeEnter, floor);
    animator.animateComponent (floor, { 0, 400, 100, 50 }, 1, 100, false, 1, 1, easeEnter);

    while (animator.isAnyAnimating())
    {
        runFor (5);
        EXPECT_EQ (box->getBottom(), floor->getY());
    }

    EXPECT_EQ (box->getBounds(), Rectangle<int> (20, 50, 100, 350));
}
