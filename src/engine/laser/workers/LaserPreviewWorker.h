#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "framework/core/NewestRequestWorker.h"

struct KelvaneLaserPreviewRequest
{
    KelvaneSheetResult storedResult;
};

/** Hands back the chosen sheet as the document last built it. Nothing is built anew: what is cut is what was seen. */
class LaserPreviewWorker : public NewestRequestWorker<KelvaneLaserPreviewRequest, KelvaneSheetResult>
{
public:
    /** @param resultReady  called on the worker's thread */
    explicit LaserPreviewWorker (std::function<void()> resultReady)
        : NewestRequestWorker (
            "Laser sheet preview", [] (auto& request, auto&) { return std::move (request.storedResult); },
            std::move (resultReady))
    {
    }
};
