#include "framework/platform/SxGpuOpenGLESContext.h"
#include "framework/core/RectangleFitting.h"

#include <gtest/gtest.h>

TEST (RectangleFitting, fitsAndCovers)
{
    SxRect r (0, 0, 99, 49);
    aspectFitRectangle (r, { 0, 0, 199, 199 });
    EXPECT_EQ (r, SxRect (0, 50, 199, 148));

    r = { 0, 0, 99, 49 };
    aspectCoverRectangle (r, { 0, 0, 99, 99 });
    EXPECT_EQ (r, SxRect (-50, 0, 149, 99));

    r = { 5, 5, 5, 9 };
    aspectFitRectangle (r, { 0, 0, 199, 199 });
    EXPECT_EQ (r, SxRect (5, 5, 5, 9));
}

TEST (GLContext, nestsAndComesBack)
{
    auto& context = SxGpuOpenGLESContext::getInstance();
    EXPECT_GE (getMaxTextureSize(), 2048);
    ASSERT_NE (context.createEglContext(), nullptr);
    context.releaseContext(); // one too many

    for (int i = 0; i < 2; ++i)
    {
        const ScopedGLContext outer;
        const ScopedGLContext inner;
        context.resetContext();
    }
}

TEST (EventLoop, wakesForAMessageThatCameWhileManyWaited)
{
    const auto delivered = std::make_shared<bool> (false);
    MessageManager::callAsync ([=] { MessageManager::callAsync ([=] { *delivered = true; }); });

    for (int i = 0; i < 200; ++i)
        MessageManager::callAsync ([] {});

    // No timer runs, whose messages would wake it.
    for (int round = 0; round < 10; ++round)
        MessageManager::getInstance()->runDispatchLoopUntil (0);

    EXPECT_TRUE (*delivered);
}
