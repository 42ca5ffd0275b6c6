#pragma once

#include "framework/core/toolkit.h"

/** The tools that select a subject; the names of their buttons end in these numbers. */
enum class SelectionTool
{
    removeBrush = 6,
    restoreBrush = 7,
    smartSelect = 8,
    smartKeep = 9,
    smartRemove = 10
};

inline bool isMaskBrush (SelectionTool tool)
{
    return tool == SelectionTool::removeBrush || tool == SelectionTool::restoreBrush;
}

inline bool isHintBrush (SelectionTool tool)
{
    return tool == SelectionTool::smartKeep || tool == SelectionTool::smartRemove;
}

/** 64 pixels square, to be shown at half that size. */
Image makeToolIcon (SelectionTool, bool highlighted);
