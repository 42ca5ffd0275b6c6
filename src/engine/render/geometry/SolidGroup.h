#pragma once

#include "engine/render/geometry/FourBoxes.h"
#include "engine/render/geometry/PieceSolid.h"
#include "engine/render/geometry/SceneHit.h"

namespace KelvaneAssemblyRender
{
/** Answers for a run of solids exactly what asking each in turn would, but asks only those near the ray.
    It borrows the solids, which must stay where they are. */
class SolidGroup
{
public:
    SolidGroup() = default;
    SolidGroup (const PieceSolid* first, size_t count);

    bool blocks (const Ray&, double tMax) const;

    /** Replaces the hit, all but its position, when a solid is no farther. Of two as near, the later one counts. */
    void findNearest (const Ray&, SceneHit&) const;

private:
    static constexpr size_t batchSize = 32; // a bit for each

    uint32 findCandidates (const BoxRay&, size_t firstOfBatch, float limit, Float4* entries) const;
    void askEachInTurn (const Ray&, SceneHit&) const;

    const PieceSolid* solids = nullptr;
    size_t numSolids = 0;
    std::vector<FourBoxes> boxes;
};
}
