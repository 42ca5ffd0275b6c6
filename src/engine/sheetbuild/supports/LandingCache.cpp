#include "engine/sheetbuild/supports/LandingCache.h"

LandingCache::LandingCache (const std::vector<Polygons>& pieces, double widthMM)
    : width (widthMM)
    , entries (pieces.size())
{
    for (size_t i = 0; i < pieces.size(); ++i)
        entries[i].piece = std::make_unique<PieceShape> (pieces[i]);
}

const PolygonClipper& LandingCache::eroded (size_t index)
{
    auto& entry = entries[index];

    const std::lock_guard<std::mutex> guard (entry.computing);

    if (entry.eroded == nullptr)
    {
        entry.erodedPolygons = erodePieceForLanding (entry.piece->clipper.polygons(), width);
        entry.eroded = std::make_unique<PolygonClipper> (entry.erodedPolygons);
    }

    return *entry.eroded;
}
