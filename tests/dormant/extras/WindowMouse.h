#pragma once

#include "support/EventLoop.h"

/** A click that the toolkit sends where it sends a real one, which is not always to the target. */
inline void clickInWindow (Component& target, Point<float> place)
{
    auto* peer = target.getPeer();
    const auto inWindow = peer->getComponent().getLocalPoint (&target, place);

    for (const int buttons : { 0, (int) ModifierKeys::leftButtonModifier, 0 })
        peer->handleMouseEvent (MouseInputSource::InputSourceType::mouse, inWindow, buttons,
                                MouseInputSource::defaultPressure, MouseInputSource::defaultOrientation,
                                Time::currentTimeMillis());

    runFor (5);
}
