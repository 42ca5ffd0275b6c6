#include "engine/laser/job/KelvaneLaserSheetSetup.h"

void KelvaneLaserSheetSetup::makeSimple()
{
    using Operation = KelvaneLaserOperation;

    if (! simple || operations.size() != 2)
    {
        const auto begin = operations.begin(), end = operations.end();
        const auto oldCut = std::find_if (begin, end, [] (auto& o) { return o.item.isEmpty() && o.mode == o.cut; });
        const auto oldEngraving = std::find_if (begin, end, [] (auto& o) { return o.isEngraving(); });
        engraveWithCut = std::any_of (begin, end, [] (auto& o) { return o.isEngraving() && o.enabled; });

        auto cut = oldCut != end ? *oldCut : Operation();
        cut.enabled = ! engraveWithCut || (oldCut != end && cut.enabled);

        operations = { cut, oldEngraving != end ? *oldEngraving : Operation() };
        simple = true;
    }

    auto& cut = getCut();
    cut.mode = Operation::cut;
    cut.item.clear();
    cut.allArtwork = false;

    auto& engraving = getEngraving();
    engraving.mode = Operation::fillEngrave;
    engraving.item.clear();
    engraving.allArtwork = true;
    engraving.engraveOnly = false;
    engraving.enabled = ! cut.enabled || engraveWithCut;

    enabled = true;
}
