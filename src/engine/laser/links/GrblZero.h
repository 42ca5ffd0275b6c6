#pragma once

#include "framework/core/toolkit.h"

/** Whether a controller still counts from where the last frame or sheet has shown it, and whether it has begun anything
    since it was last at rest.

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

    /** It has started since it was last lost from sight. Whatever it had to do before is dropped. */
    bool hasStarted() const { return isStarted; }

    void beginJob()
    {
        head = Head::atWork;
        watchOrigin();
    }

    void endJob()
    {
        comeToRest();
        watchedOrigin.reset();
    }

    /** It has nothing left to do, and the latest report tells where the head stands. */
    void comeToRest();

    /** By the latest report, the head still stands where it came to rest. */
    bool hasStayed() const { return place && place == restPlace; }

    /** Of the latest report. */
    bool isHeadOnZero() const { return isOnZero; }

    /** The user's own origin, from which jobs count, has been told since the controller was last lost from sight. Only
        every tenth report tells it, and at a cover every thirtieth. */
    bool isOriginTold() const { return isOriginFresh; }

    /** A reset, which clears one that was set with G92, comes or has just come. */
    void watchOrigin()
    {
        // One at zero is none that could be lost. And the user may have yet to be told of the last one.
        if (! watchedOrigin && origin != Point<double>())
            watchedOrigin = origin;
    }

    /** True once when it has been lost since and can be set again, as it cannot at a cover: the user is told to. */
    bool takeLostOrigin();

    /** The controller may count from another place than it did. */
    bool mayHaveMoved() const { return head == Head::underMovedZero; }

    /** The same, once for each time: the user is told, and brings the head back. */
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
    bool isOnZero = true, isStarted = false, isOriginFresh = false, isAtCover = false;
    std::optional<Point<double>> place, restPlace;      // as reported
    std::optional<Point<double>> origin, watchedOrigin; // some reports count from it
};
