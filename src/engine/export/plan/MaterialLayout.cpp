#include "engine/export/plan/MaterialLayout.h"

#include "engine/export/parts/ExportParts.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"

namespace
{
bool fits (double size, double available) { return size <= available + 0.000001; }

struct Item
{
    int unit;
    double width, height; // as it lies
    bool turned;
};

struct Shelf
{
    double top, height;
    double used; // of its length, with a gap after each part
};

/** A piece of material that is filled shelf by shelf from the top. */
class OpenPiece
{
public:
    OpenPiece (double usableWidth, double usableHeight)
        : width (usableWidth)
        , height (usableHeight)
    {
    }

    bool take (const Item& item)
    {
        for (auto& shelf : shelves)
        {
            if (! fits (shelf.used + item.width, width))
                continue;

            if (! fits (item.height, shelf.height))
            {
                // Only the last shelf can still become higher.
                if (&shelf != &shelves.back() || ! fits (shelf.top + item.height, height))
                    continue;

                shelf.height = item.height;
                nextTop = shelf.top + item.height + materialPartGapMM;
            }

            place (item, shelf);
            return true;
        }

        if (! fits (nextTop + item.height, height))
            return false;

        shelves.push_back ({ nextTop, item.height, 0 });
        nextTop += item.height + materialPartGapMM;
        place (item, shelves.back());
        return true;
    }

    std::vector<KelvaneMaterialPlacement> placements;

private:
    void place (const Item& item, Shelf& shelf)
    {
        placements.push_back ({ item.unit, shelf.used + materialMarginMM, shelf.top + materialMarginMM, item.turned });
        shelf.used += item.width + materialPartGapMM;
    }

    double width, height;
    double nextTop = 0;
    std::vector<Shelf> shelves;
};
}

std::vector<KelvaneMaterialSheet> layoutOnMaterial (const std::vector<KelvaneLayoutUnit>& units, double materialWidthMM,
                                                    double materialHeightMM, bool keepOrder)
{
    const auto usableWidth = materialWidthMM - 2 * materialMarginMM,
               usableHeight = materialHeightMM - 2 * materialMarginMM;
    std::vector<Item> items;
    std::vector<KelvaneMaterialSheet> oversize;

    for (size_t i = 0; i < units.size(); ++i)
    {
        const auto& unit = units[i];
        const auto w = unit.widthMM, h = unit.heightMM;
        const bool upright = fits (w, usableWidth) && fits (h, usableHeight);
        const bool sideways = fits (h, usableWidth) && fits (w, usableHeight);

        if (! upright && ! sideways)
        {
            oversize.push_back ({ { { (int) i, materialMarginMM, materialMarginMM, false } },
                                  w + 2 * materialMarginMM,
                                  h + 2 * materialMarginMM,
                                  true });
            continue;
        }

        bool turned = ! upright;

        if (upright && sideways && ! unit.keepOrientation)
            turned = unit.strip ? (w >= h) != (materialWidthMM >= materialHeightMM) : w < h;

        items.push_back ({ (int) i, turned ? h : w, turned ? w : h, turned });
    }

    if (! keepOrder)
        std::stable_sort (items.begin(), items.end(),
                          [] (const Item& a, const Item& b)
                          { return a.height != b.height ? a.height > b.height : a.width > b.width; });

    std::vector<OpenPiece> pieces;

    for (const auto& item : items)
    {
        if (std::any_of (pieces.begin(), pieces.end(), [&] (OpenPiece& piece) { return piece.take (item); }))
            continue;

        pieces.emplace_back (usableWidth, usableHeight);
        pieces.back().take (item);
    }

    std::vector<KelvaneMaterialSheet> sheets;

    for (auto& piece : pieces)
        sheets.push_back ({ std::move (piece.placements), materialWidthMM, materialHeightMM, false });

    sheets.insert (sheets.end(), oversize.begin(), oversize.end());
    return sheets;
}

std::vector<KelvaneMaterialSheet> layoutSheetUnits (const std::vector<KelvaneLayoutUnit>& units,
                                                    const KelvaneLightboxPlan& plan)
{
    auto inOrder = layoutOnMaterial (units, plan.materialWidthMM, plan.materialHeightMM, true);

    if (inOrder.size() < 2)
        return inOrder;

    auto sorted = layoutOnMaterial (units, plan.materialWidthMM, plan.materialHeightMM, false);
    return sorted.size() < inOrder.size() ? sorted : inOrder;
}
