#include "engine/export/parts/ExportParts.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/export/plan/MaterialLayout.h"

namespace
{
const char* const jigGroup = "Jig";

/** Where a part of the jig lies among those that it nests with; all start at (0, 0). */
AffineTransform getJigPlace (int index, const KelvaneLightboxPlan& plan)
{
    const auto arm = (float) plan.jigArmWidthMM;
    const auto side = arm + (float) plan.jigArmLengthMM;
    const auto gap = (float) materialPartGapMM;

    if (! plan.jigPaired)
        return AffineTransform::translation ((float) index * (arm + gap), (float) index * (arm + gap));

    return index == 0 ? AffineTransform() : AffineTransform::scale (-1, -1).translated (arm + gap + side, side);
}
}

std::vector<KelvaneLayoutUnit> buildLayoutUnits (const std::vector<KelvaneExportPartGroup>& groups,
                                                 const KelvaneLightboxPlan& plan)
{
    std::vector<KelvaneLayoutUnit> units;

    for (size_t g = 0; g < groups.size(); ++g)
    {
        const auto& group = groups[g];
        const bool isJig = group.name == jigGroup;
        const auto perUnit = isJig ? (size_t) jmax (1, plan.jigNestDepth) : 1;

        for (size_t first = 0; first < group.parts.size(); first += perUnit)
        {
            const auto count = jmin (perUnit, group.parts.size() - first);
            Rectangle<float> area;
            KelvaneLayoutUnit unit;
            unit.label = count == 1 ? group.parts[first].label : String (count) + " jig layers";
            unit.strip = group.name == "Walls" || (group.name == "Spacers" && plan.spacerMode != squareSpacers);

            for (size_t i = 0; i < count; ++i)
            {
                const auto& part = group.parts[first + i];
                auto place = AffineTransform::translation (-part.cut.getBounds().getPosition());

                if (isJig)
                    place = place.followedBy (getJigPlace ((int) i, plan));

                KelvaneLayoutUnitItem item { (int) g, part.id, part.label, part.cut, part.engrave };
                item.cut.applyTransform (place);
                item.engrave.applyTransform (place);
                area = area.getUnion (item.cut.getBounds());
                unit.items.push_back (std::move (item));
            }

            unit.widthMM = roundedMM (area.getRight());
            unit.heightMM = roundedMM (area.getBottom());
            units.push_back (std::move (unit));
        }
    }

    return units;
}

std::vector<KelvaneExportPartGroup> filterPartGroups (const std::vector<KelvaneExportPartGroup>& groups, bool jig)
{
    std::vector<KelvaneExportPartGroup> filtered;
    std::copy_if (groups.begin(), groups.end(), std::back_inserter (filtered),
                  [jig] (const auto& group) { return (group.name == jigGroup) == jig; });
    return filtered;
}

Rectangle<double> getPartsArea (const std::vector<KelvaneExportPartGroup>& groups)
{
    Rectangle<float> area;

    for (const auto& group : groups)
        for (const auto& part : group.parts)
            area = area.getUnion (part.cut.getBounds()); // leaves empty ones out

    return area.toDouble();
}

double roundedMM (double lengthMM) { return std::round (lengthMM * 1000) / 1000; }

Path rectanglePath (double x, double y, double width, double height)
{
    Path path;
    path.addRectangle (x, y, width, height);
    return path;
}

Path rectanglePath (Rectangle<double> area)
{
    return rectanglePath (area.getX(), area.getY(), area.getWidth(), area.getHeight());
}

Path movedPath (Path path, double x, double y)
{
    path.applyTransform (AffineTransform::translation ((float) x, (float) y));
    return path;
}
