#pragma once

#include "engine/design/KelvaneTextDesign.h"

#include <deque>

/** The undo states of one edit of a text sheet. */
class TextSheetHistory
{
public:
    static constexpr int maximumStates = 80;

    void reset (const KelvaneTextDesign&);

    /** Records a state and drops those that were undone, unless it is the present one. */
    void push (const KelvaneTextDesign&);

    bool canStep (int delta) const { return isPositiveAndBelow (index + delta, (int) states.size()); }

    /** Goes that many states on, or back when negative; only when it can. */
    const KelvaneTextDesign& step (int delta) { return states[(size_t) (index += delta)]; }

private:
    std::deque<KelvaneTextDesign> states { 1 }; // oldest first
    int index = 0;
};
