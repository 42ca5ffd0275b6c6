#pragma once

#include "framework/core/toolkit.h"

/** The call-out box that shows an item of a list enlarged while the mouse rests on it. An item holds one of these; at
    most one box is open in the program, and for ten seconds at most. */
class HoverPreview : private Timer
{
public:
    static constexpr int side = 300;

    HoverPreview() = default;
    ~HoverPreview() override;

    /** Closes any open box and points a new one at the item. */
    void show (Component& item, std::unique_ptr<Component> content);

    /** Closes the box if it is this item's. */
    void close();

private:
    void timerCallback() override { close(); }
};
