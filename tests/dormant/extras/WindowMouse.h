#pragma once

#include "support/EventLoop.h"

/** Goes where the toolkit sends a real event, which is not always to the target. */
inline void sendMouse (Component& target, Point<float> place, bool pressed)
{
    auto* peer = target.getPeer();
    peer->handleMouseEvent (MouseInputSource::InputSourceType::mouse,
                            peer->getComponent().getLocalPoint (&target, place),
                            pressed ? ModifierKeys::leftButtonModifier : 0, MouseInputSource::defaultPressure,
                            MouseInputSource::defaultOrientation, Time::currentTimeMillis());
}

inline void clickInWindow (Component& target, Point<float> place)
{
    for (const bool pressed : { false, true, false })
        sendMouse (target, place, pressed);

    runFor (5);
}
