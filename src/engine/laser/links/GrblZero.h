#pragma once

#include "framework/core/toolkit.h"

/** Whether a controller still counts from where the last frame or sheet has shown it.

    A controller that restarts takes the head's present place as its zero. That changes nothing while the head stands on
    the zero, as it does after each job that ended well. Anywhere else, what comes next would be burnt beside the frame,
    and the restart often goes unseen: whatever opens the port can cause it, also another program. What gives it away is
    a head on the zero that nobody has sent there. A machine that homes can put it there too, so the user decides. */
class GrblZero
{
public:
    /** Kept as long as the program runs, since dialogs come and go. For those who have the port open. */
    static GrblZero& of (const String& portText);

    /** The port has been opened, or the controller restarted: what it did meanwhile went unseen. */
    void loseSight();

    /** Any line from the controller. */
    void hear (const String& line);

    void beginJob() { head = Head::atWork; }

    /** The head stands, and the latest report tells where. */
    void endJob();

    /** Of the latest report. */
    bool isHeadOnZero() const { return isOnZero; }

    /** A user's own, from which jobs count; unknown at first. */
    std::optional<Point<double>> getOrigin() const { return origin; }

    /** True once for each time that it may have moved: the user is told, and brings the head back. */
    bool takeMove();

private:
    enum class Head
    {
        onZero,
        elsewhere,
        atWork, // in a job, which may also lead it over the zero
        underMovedZero
    };

    Head head = Head::onZero;
    bool isOnZero = true;
    std::optional<Point<double>> origin; // some reports count from it; only every tenth or so tells it
};
