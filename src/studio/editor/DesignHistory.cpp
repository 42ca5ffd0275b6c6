#include "studio/editor/DesignHistory.h"

DesignHistory::Snapshot DesignHistory::makeSnapshot (const KelvaneDesign& design,
                                                     const std::set<String>& selection) const
{
    Snapshot snapshot { design, {}, selection };
    snapshot.sheet.clearMaterialCache();
    snapshot.sheet.items.clear();

    for (auto& item : design.items)
    {
        std::shared_ptr<const KelvaneDesignItem> shared;

        if (! snapshots.empty())
            for (auto& earlier : snapshots[(size_t) index].items)
                if (earlier->id == item.id && earlier->equals (item))
                    shared = earlier;

        snapshot.items.push_back (shared != nullptr ? shared : std::make_shared<const KelvaneDesignItem> (item));
    }

    return snapshot;
}

bool DesignHistory::isAsRecorded (const KelvaneDesign& design) const
{
    auto& recorded = snapshots[(size_t) index];

    if (recorded.items.size() != design.items.size())
        return false;

    for (size_t i = 0; i < design.items.size(); ++i)
        if (! recorded.items[i]->equals (design.items[i]))
            return false;

    auto sheet = design;
    sheet.items.clear();
    return recorded.sheet.equals (sheet);
}

void DesignHistory::reset (const KelvaneDesign& design, const std::set<String>& selection)
{
    snapshots.clear();
    snapshots.push_back (makeSnapshot (design, selection));
    index = 0;
}

void DesignHistory::push (const KelvaneDesign& design, const std::set<String>& selection)
{
    if (snapshots.empty())
        return reset (design, selection);

    if (isAsRecorded (design))
    {
        snapshots[(size_t) index].selection = selection;
        return;
    }

    auto snapshot = makeSnapshot (design, selection);
    snapshots.resize ((size_t) index + 1);
    snapshots.push_back (std::move (snapshot));

    if (snapshots.size() > maximumStates)
        snapshots.pop_front();

    index = (int) snapshots.size() - 1;
}

bool DesignHistory::canStep (int delta) const { return isPositiveAndBelow (index + delta, (int) snapshots.size()); }

DesignHistory::State DesignHistory::step (int delta)
{
    jassert (canStep (delta));
    index += delta;
    auto& snapshot = snapshots[(size_t) index];
    State state { snapshot.sheet, snapshot.selection };

    for (auto& item : snapshot.items)
        state.design.items.push_back (*item);

    return state;
}
