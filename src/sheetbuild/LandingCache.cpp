#include "sheetbuild/LandingCache.h"

LandingCache::LandingCache (const std::vector<Polygons>& piecesToUse, double widthMM)
    : pieces (piecesToUse)
    , width (widthMM)
    , entries (piecesToUse.size())
{
    for (size_t i = 0; i < pieces.size(); ++i)
    {
        entries[i].boxes = polygonBounds (pieces[i]);
        entries[i].bounds = boundsOf (pieces[i]);
    }
}

const Polygons& LandingCache::eroded (size_t index)
{
    auto& entry = entries[index];
    std::call_once (entry.computed, [&] { entry.eroded = erodePieceForLanding (pieces[index], width); });
    return entry.eroded;
}
