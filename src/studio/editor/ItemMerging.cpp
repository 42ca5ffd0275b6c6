#include "studio/editor/ItemMerging.h"

#include "engine/sheetbuild/geometry/SheetPaths.h"

namespace
{
constexpr double narrowMM = 0.05, toleranceMM = 0.01, smallestAreaMM = 0.05;

Path unite (const Path& a, const Path& b) { return a.isEmpty() ? b : unionPaths ({ a, b }); }
} // namespace

Path protectedArea (const KelvaneDesign& design)
{
    constexpr double largestBorder = 0.45;
    const double width = design.widthMM, height = design.heightMM;
    auto area = Rectangle<double> (width, height);

    if (! design.fullSheet)
    {
        const auto& sheet = design.textSheet;
        area.removeFromLeft (jlimit (0.0, largestBorder * width, sheet.borderLeftMM));
        area.removeFromRight (jlimit (0.0, largestBorder * width, sheet.borderRightMM));
        area.removeFromTop (jlimit (0.0, largestBorder * height, sheet.borderTopMM));
        area.removeFromBottom (jlimit (0.0, largestBorder * height, sheet.borderBottomMM));
    }

    Path path;
    path.addRectangle (area.toFloat());
    return path;
}

Path cleanMergedPath (const Path& path)
{
    if (path.isEmpty())
        return {};

    const auto clean = simplifyPolygonPath (removeNarrowPaths (path, narrowMM), toleranceMM);
    return clean.getBounds().isEmpty() || sheetPathsArea (clean) < smallestAreaMM ? Path() : clean;
}

void setItemFromMergedPaths (KelvaneDesignItem& item, const Path& outline, const Path& engrave, double widthMM,
                             double heightMM)
{
    const auto box = outline.getBounds();
    constexpr float smallest = 1e-6f;
    const auto toUnitBox = AffineTransform::translation (-box.getX(), -box.getY())
                               .scaled (1 / jmax (box.getWidth(), smallest), 1 / jmax (box.getHeight(), smallest));

    KelvaneDesignItem merged;
    merged.type = KelvaneDesignItem::clipArt;
    merged.shape = KelvaneDesignItem::importedShape;
    merged.id = item.id;
    merged.name = item.name;
    merged.subtract = item.subtract;
    merged.visible = item.visible;
    merged.engraveLayer = item.engraveLayer;
    merged.lockAspect = item.lockAspect;
    merged.outline = outline;
    merged.outline.applyTransform (toUnitBox);
    merged.engrave = engrave;
    merged.engrave.applyTransform (toUnitBox);
    merged.placement.center = { (float) (box.getCentreX() / widthMM), (float) (box.getCentreY() / heightMM) };
    merged.placement.scale = { (float) (box.getWidth() / widthMM), (float) (box.getHeight() / heightMM) };
    merged.placement.isSelected = item.placement.isSelected;
    merged.placement.updateCorners();
    item = std::move (merged);
}

KelvaneDesignItem mergeIntoLower (const KelvaneDesignItem& lower, const KelvaneDesignItem& upper, double widthMM,
                                  double heightMM)
{
    Path outline = lower.getOutlineOnSheet (widthMM, heightMM);

    if (! upper.engraveLayer || lower.engraveLayer)
    {
        const auto other = upper.getOutlineOnSheet (widthMM, heightMM);
        outline = lower.subtract == upper.subtract ? unionPaths ({ outline, other }) : subtractPaths (outline, other);
    }

    outline = cleanMergedPath (outline);
    std::vector<Path> engravings;

    if (! lower.subtract && ! lower.engraveLayer && ! outline.isEmpty())
    {
        for (auto* item : { &lower, &upper })
        {
            if (item->subtract)
                continue;

            auto engraving = item->engraveLayer ? item->getOutlineOnSheet (widthMM, heightMM)
                                                : item->getEngraveOnSheet (widthMM, heightMM);

            if (! engraving.isEmpty())
                engravings.push_back (std::move (engraving));
        }
    }

    const auto engrave = engravings.empty() ? Path() : intersectPaths (unionPaths (engravings), outline);
    auto merged = lower;
    setItemFromMergedPaths (merged, outline, engrave, widthMM, heightMM);
    return merged;
}

std::vector<KelvaneDesignItem> mergeAll (const std::vector<const KelvaneDesignItem*>& items,
                                         const KelvaneDesign& design)
{
    const double width = design.widthMM, height = design.heightMM;
    const auto area = protectedArea (design);
    Path material = design.fullSheet ? area : Path();
    std::vector<Path> engravings;

    for (auto* item : items)
    {
        const auto outline = intersectPaths (item->getOutlineOnSheet (width, height), area);

        if (outline.isEmpty())
            continue;

        if (item->engraveLayer)
        {
            engravings.push_back (outline);
        }
        else if (! item->subtract)
        {
            material = unite (material, outline);

            if (auto engraving = item->getEngraveOnSheet (width, height); ! engraving.isEmpty())
                engravings.push_back (std::move (engraving));
        }
        else if (! material.isEmpty())
        {
            material = subtractPaths (material, outline);
        }
    }

    Path engrave;

    if (! engravings.empty() && ! material.isEmpty())
        engrave = cleanMergedPath (intersectPaths (unionPaths (engravings), material));

    const auto outline = cleanMergedPath (design.fullSheet ? subtractPaths (area, material) : material);
    std::vector<KelvaneDesignItem> merged;

    const auto add = [&] (const char* name, bool subtract, const Path& itemOutline, const Path& itemEngrave)
    {
        auto item = *items.front();
        item.name = name;
        item.visible = true;
        item.engraveLayer = false;
        item.subtract = subtract;
        setItemFromMergedPaths (item, itemOutline, itemEngrave, width, height);
        merged.push_back (std::move (item));
    };

    if (! outline.isEmpty())
        add ("Merged Layers", design.fullSheet, outline, design.fullSheet ? Path() : engrave);

    if (design.fullSheet && ! engrave.isEmpty())
    {
        add ("Merged Engraving", false, engrave, engrave);
        merged.back().id = Uuid().toString();
    }

    return merged;
}
