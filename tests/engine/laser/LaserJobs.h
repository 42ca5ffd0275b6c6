#pragma once

#include "engine/laser/job/SheetJobBuilder.h"
#include "engine/laser/links/GrblZero.h"

#include <gtest/gtest.h>

/** A sheet that is only cut, at 3000 mm/min and half power, on a bed of 150 x 150 mm. */
inline KelvaneLaserJob makeCutJob (const Path& outline, double widthMM, double heightMM)
{
    KelvaneLaserJob job;
    job.sheet.width = job.sheet.design.widthMM = widthMM;
    job.sheet.height = job.sheet.design.heightMM = heightMM;
    job.outline = job.sheet.result.outline = outline;
    job.sheet.result.pieces = 1;
    job.setup.makeSimple();

    for (auto& operation : job.setup.operations)
    {
        operation.speed = "3000";
        operation.power = "50";
    }

    return job;
}

inline Path makeBox (float x, float y, float width, float height)
{
    Path path;
    path.addRectangle (x, y, width, height);
    return path;
}

/** 40 x 30 mm with a round hole and an engraved patch: short moves, long moves and travel, some 7 s in all. */
inline KelvaneLaserJob makeSmallJob()
{
    auto outline = makeBox (0, 0, 40, 30);
    outline.addEllipse (5, 5, 12, 12);
    outline.setUsingNonZeroWinding (false);

    auto job = makeCutJob (outline, 40, 30);
    job.sheet.result.engraving = makeBox (22, 10, 10, 4);
    job.setup.engraveWithCut = true;
    job.setup.getEngraving().interval = "0.5";
    job.setup.makeSimple();
    return job;
}

inline KelvaneGcodeProgram build (const KelvaneLaserJob& job)
{
    KelvaneGcodeProgram program;
    String error;
    EXPECT_TRUE (buildSheetJob (job, program, error, {})) << error;
    return program;
}

inline KelvaneGcodeProgram buildFrame()
{
    KelvaneGcodeProgram program;
    String error;
    EXPECT_TRUE (buildFrameJob ({ 0, 0, 40, 30 }, 40, 30, program, error, 150, 150)) << error;
    return program;
}

/** For what other threads do; false when the condition does not come to hold within a minute. */
inline bool eventually (const std::function<bool()>& condition)
{
    for (int i = 0; i < 30000; ++i, Thread::sleep (2))
        if (condition())
            return true;

    return false;
}

/** An earlier test may have had a laser at the same port. */
inline void forgetLaser (const String& port) { GrblZero::of (port) = {}; }

inline bool never() { return false; }

inline const String doNotPushText = " Do not push the head: Frame sends it back to its corner.";
inline const String unconfirmedText =
    "Stop could not be confirmed. Use the device's Stop control; you can retry Stop here.";
