#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "framework/core/NewestRequestWorker.h"

struct KelvaneLaserPreviewRequest
{
    KelvaneSheetResult storedResult;
};

/** Hands back the chosen sheet as the document last built it. Nothing is built anew: what is cut is what was seen. */
using LaserPreviewWorker = NewestRequestWorker<KelvaneLaserPreviewRequest, KelvaneSheetResult>;

/** @param resultReady  called on the worker's thread */
inline std::unique_ptr<LaserPreviewWorker> startLaserPreviewWorker (std::function<void()> resultReady)
{
    return std::make_unique<LaserPreviewWorker> (
        "Laser sheet preview", [] (auto& request, auto&) { return std::move (request.storedResult); },
        std::move (resultReady));
}
