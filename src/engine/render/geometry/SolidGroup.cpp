#include "engine/render/geometry/SolidGroup.h"

namespace KelvaneAssemblyRender
{
namespace
{
int findFirstEntered (uint32 candidates, const Float4* entries)
{
    auto first = lowestBit (candidates);
    auto firstEntry = getLane (entries, first);

    while ((candidates &= candidates - 1) != 0)
    {
        const auto other = lowestBit (candidates);
        const auto entry = getLane (entries, other);
        first = entry < firstEntry ? other : first;
        firstEntry = std::min (firstEntry, entry);
    }

    return first;
}
}

SolidGroup::SolidGroup (const PieceSolid* first, size_t count)
    : solids (first)
    , numSolids (count)
    , boxes ((count + 3) / 4)
{
    for (size_t i = 0; i < count; ++i)
        boxes[i / 4].set ((int) (i % 4), solids[i].getWorldBounds());
}

inline uint32 SolidGroup::findCandidates (const BoxRay& ray, size_t firstOfBatch, float limit, Float4* entries) const
{
    const auto* batch = boxes.data() + firstOfBatch / 4;
    const auto count = std::min (batchSize / 4, boxes.size() - firstOfBatch / 4);
    Int4 bits {};

    for (auto i = count; i-- > 0;)
        bits = (bits << 4) | (batch[i].test (ray, limit, entries[i]) & laneBits);

    return mergeLanes (bits);
}

bool SolidGroup::blocks (const Ray& ray, double tMax) const
{
    const BoxRay boxRay (ray);
    Float4 entries[batchSize / 4];
    PieceSolid::Contact contact;

    for (size_t batch = 0; batch < numSolids; batch += batchSize)
        for (auto left = findCandidates (boxRay, batch, toFloatLimit (tMax), entries); left != 0; left &= left - 1)
        {
            const auto& solid = solids[batch + (size_t) lowestBit (left)];

            if (solid.findContact (solid.transformed ? solid.toLocal (ray) : ray, tMax, contact))
                return true;
        }

    return false;
}

void SolidGroup::findNearest (const Ray& ray, SceneHit& hit) const
{
    const BoxRay boxRay (ray);
    Float4 entries[batchSize / 4];
    auto limit = toFloatLimit (hit.t);
    const PieceSolid* nearest = nullptr;
    PieceSolid::Contact best {}, contact;

    for (size_t batch = 0; batch < numSolids; batch += batchSize)
        for (auto left = findCandidates (boxRay, batch, limit, entries); left != 0;)
        {
            const auto index = findFirstEntered (left, entries);
            left &= ~(1u << index);

            if (getLane (entries, index) > limit)
                break;

            const auto& solid = solids[batch + (size_t) index];

            if (! solid.findContact (solid.transformed ? solid.toLocal (ray) : ray, hit.t, contact)
                || (nearest != nullptr && contact.outside > best.inside))
                continue;

            // Where two solids are met within one step, their order decides.
            if (nearest != nullptr && contact.inside >= best.outside)
                return askEachInTurn (ray, hit);

            nearest = &solid;
            best = contact;
            limit = toFloatLimit (best.inside);
        }

    if (nearest != nullptr)
    {
        hit.t = nearest->refine (nearest->toLocal (ray), best, &hit.normal);
        hit.normal = nearest->turnToWorld (hit.normal);
        hit.piece = nearest;
        hit.kind = SceneHit::onPiece;
    }
}

void SolidGroup::askEachInTurn (const Ray& ray, SceneHit& hit) const
{
    for (auto* solid = solids; solid != solids + numSolids; ++solid)
        if (solid->intersect (ray, hit.t, hit.t, &hit.normal))
        {
            hit.piece = solid;
            hit.kind = SceneHit::onPiece;
        }
}
}
