#include "engine/export/plan/FrameOutline.h"

#include "engine/sheetbuild/SheetBuilder.h"

Path buildFrameOutline (double widthMM, double heightMM, double borderMM, const Path& shape)
{
    KelvaneTextSheet frame;
    frame.borderLeftMM = frame.borderTopMM = frame.borderRightMM = frame.borderBottomMM = borderMM;
    return buildSheetGeometry ({}, borderMM <= 0, widthMM, heightMM, frame, {}, false, &shape).outline;
}
