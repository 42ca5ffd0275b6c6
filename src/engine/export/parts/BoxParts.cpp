#include "engine/export/parts/BoxParts.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportColours.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/FrameOutline.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"

namespace
{
constexpr double gapMM = 5; // between parts in a drawing of them all
constexpr double narrowestMM = 0.05;

KelvaneExportPartGroup makeGroup (const KelvaneExportProject& project, const char* name, LightboxPart part)
{
    return { name, getPartColour (project, part), {} };
}

/** Columns of a grid that is about as wide as high. */
int getColumnCount (int parts) { return jmax (1, (int) std::ceil (std::sqrt ((double) parts))); }
}

Colour getPartColour (const KelvaneExportProject& project, LightboxPart part)
{
    return identityColour ((int) project.sheets.size() + (int) part);
}

std::vector<KelvaneExportPartGroup> buildBoxParts (const KelvaneExportProject& project,
                                                   const KelvaneSvgExportOptions& options,
                                                   const KelvaneLightboxPlan& plan, bool exact)
{
    if (! options.box || plan.sheetCount == 0)
        return {};

    const auto thickness = options.getThicknessMM();
    const auto width = plan.pageWidthMM + 2 * thickness;
    const auto depth = plan.boxDepthMM, row = depth + gapMM;
    std::vector<KelvaneExportPartGroup> groups;

    if (! plan.bottomAsBack)
    {
        const auto panel = movedPath (buildBoxBack (project, plan, thickness, exact), thickness, thickness);
        groups.push_back (makeGroup (project, "Back panel", LightboxPart::backPanel));
        groups.back().parts = { { "box-back", "Back panel", panel, {} } };
    }

    // The upper and lower wall span the whole face, the others stand between them.
    groups.push_back (makeGroup (project, "Walls", LightboxPart::walls));
    groups.back().parts = {
        { "box-wall-top", "Top wall", rectanglePath (0, 0, width, depth), {} },
        { "box-wall-bottom", "Bottom wall", rectanglePath (0, row, width, depth), {} },
        { "box-wall-left", "Left wall", rectanglePath (0, 2 * row, plan.pageHeightMM, depth), {} },
        { "box-wall-right", "Right wall", rectanglePath (0, 3 * row, plan.pageHeightMM, depth), {} },
    };
    return groups;
}

Path buildBoxBack (const KelvaneExportProject& project, const KelvaneLightboxPlan& plan, double thicknessMM, bool exact)
{
    const auto whole = rectanglePath (-thicknessMM, -thicknessMM, plan.pageWidthMM + 2 * thicknessMM,
                                      plan.pageHeightMM + 2 * thicknessMM);

    if (! exact)
        return whole;

    std::vector<Path> openings;

    if (const auto cutout = project.getCutoutOutline(); ! cutout.isEmpty())
        openings.push_back (subtractPaths (fillPathHoles (cutout), cutout));

    if (plan.lightHole)
        openings.push_back (movedPath (buildCordHole (plan, thicknessMM), -thicknessMM, -thicknessMM));

    openings.erase (std::remove_if (openings.begin(), openings.end(), [] (const Path& p) { return p.isEmpty(); }),
                    openings.end());
    return openings.empty() ? whole : subtractPaths (whole, unionPaths (openings));
}

Path buildCordHole (const KelvaneLightboxPlan& plan, double thicknessMM)
{
    const auto width = jmin (0.6 * plan.pageWidthMM, 18.0), height = jmin (0.6 * plan.pageHeightMM, 10.0);
    const auto centreX = plan.pageWidthMM / 2 + thicknessMM;
    const auto centreY = plan.pageHeightMM >= 40 ? thicknessMM + plan.pageHeightMM - jmax (height / 2 + 2, 12.0)
                                                 : plan.pageHeightMM / 2 + thicknessMM;
    Path hole;
    hole.addRoundedRectangle ((float) (centreX - width / 2), (float) (centreY - height / 2), (float) width,
                              (float) height, (float) (height / 2));
    return hole;
}

std::vector<KelvaneExportPartGroup> buildBackdropParts (const KelvaneExportProject& project,
                                                        const KelvaneSvgExportOptions& options,
                                                        const KelvaneLightboxPlan& plan, bool exact)
{
    if (! plan.backdrop)
        return {};

    Path outline;

    if (plan.bottomAsBack)
        outline = buildBoxBack (project, plan, options.getThicknessMM(), exact);
    else
        outline = project.getCutoutOutline();

    if (outline.isEmpty() && ! plan.bottomAsBack)
        outline = rectanglePath (0, 0, plan.pageWidthMM, plan.pageHeightMM);

    if (outline.isEmpty())
        return {};

    auto group = makeGroup (project, "Backdrop", LightboxPart::backdrop);
    group.parts = { { "backdrop", "Backdrop", outline, {} } };
    return { group };
}

KelvaneSpacerShapes buildSpacerShapes (const KelvaneExportProject& project, const KelvaneLightboxPlan& plan, bool exact)
{
    if (plan.spacerGaps == 0)
        return {};

    const auto cutout = project.getCutoutOutline();
    const bool followsCutout = ! cutout.isEmpty();
    auto frame = followsCutout ? cutout : rectanglePath (0, 0, plan.pageWidthMM, plan.pageHeightMM);

    if (exact && (plan.spacerMode == squareSpacers || followsCutout))
        frame = buildFrameOutline (plan.pageWidthMM, plan.pageHeightMM, plan.spacerWidthMM, cutout);

    if (frame.isEmpty())
        return {};

    const auto bounds = frame.getBounds().toDouble();

    if (plan.spacerMode == squareSpacers)
        return { { frame }, { bounds } };

    KelvaneSpacerShapes strips;
    auto rest = bounds;

    if (plan.spacerMode == topBottomSpacers)
    {
        const auto width = jmin (bounds.getHeight() / 2, plan.spacerWidthMM);
        strips.areas = { rest.removeFromTop (width), rest.removeFromBottom (width) };
    }
    else
    {
        const auto width = jmin (bounds.getWidth() / 2, plan.spacerWidthMM);
        strips.areas = { rest.removeFromLeft (width), rest.removeFromRight (width) };
    }

    for (const auto& area : strips.areas)
    {
        auto strip = rectanglePath (area);

        if (followsCutout
            && ! attempt ("No spacers",
                          [&] { strip = removeNarrowPaths (intersectPaths (frame, strip), narrowestMM); }))
            return {};

        if (strip.isEmpty())
            return {};

        strips.shapes.push_back (strip);
    }

    return strips;
}

std::vector<KelvaneExportPartGroup> buildSpacerParts (const KelvaneExportProject& project,
                                                      const KelvaneLightboxPlan& plan, bool exact)
{
    const auto spacer = buildSpacerShapes (project, plan, exact);

    if (spacer.shapes.empty())
        return {};

    auto group = makeGroup (project, "Spacers", LightboxPart::spacers);
    const bool isFrame = spacer.shapes.size() == 1;
    const bool isColumn = plan.spacerMode == topBottomSpacers;
    const int columns = getColumnCount (plan.spacerGaps);

    for (int gap = 0; gap < plan.spacerGaps; ++gap)
    {
        const auto number = String (gap + 1);

        if (isFrame)
        {
            const auto x = (gap % columns) * (plan.pageWidthMM + gapMM),
                       y = (gap / columns) * (plan.pageHeightMM + gapMM);
            group.parts.push_back ({ "spacer-" + number, "Spacer " + number, movedPath (spacer.shapes[0], x, y), {} });
            continue;
        }

        for (int i = 0; i < 2; ++i)
        {
            const auto& area = spacer.areas[(size_t) i];
            const auto start = (i + 2 * gap) * ((isColumn ? area.getHeight() : area.getWidth()) + gapMM);
            const auto side = String (isColumn ? (i == 0 ? "top" : "bottom") : (i == 0 ? "left" : "right"));
            group.parts.push_back ({ "spacer-" + number + "-" + side,
                                     "Spacer " + number + " " + side,
                                     movedPath (spacer.shapes[(size_t) i], (isColumn ? 0 : start) - area.getX(),
                                                (isColumn ? start : 0) - area.getY()),
                                     {} });
        }
    }

    return { group };
}

std::vector<KelvaneExportPartGroup> buildJigParts (const KelvaneExportProject& project,
                                                   const KelvaneSvgExportOptions& options,
                                                   const KelvaneLightboxPlan& plan)
{
    if (plan.jigLayers <= 0)
        return {};

    constexpr float pinMM = 2.4f;
    const auto thickness = (float) options.getThicknessMM();
    const auto arm = (float) plan.jigArmWidthMM, length = (float) plan.jigArmLengthMM;
    const auto cell = arm + length + (float) gapMM;
    const int columns = getColumnCount (plan.jigLayers);
    auto group = makeGroup (project, "Jig", LightboxPart::jig);

    for (int i = 0; i < plan.jigLayers; ++i)
    {
        // The box front is one thickness larger than what lies behind it.
        const bool isStep = plan.jigWithBox && i == 0;
        const auto inner = isStep ? -thickness : 0.0f;

        Path layer;
        layer.setUsingNonZeroWinding (false);
        layer.startNewSubPath (-arm, -arm);
        layer.lineTo (length, -arm);
        layer.lineTo (length, inner);
        layer.lineTo (inner, inner);
        layer.lineTo (inner, length);
        layer.lineTo (-arm, length);
        layer.closeSubPath();

        const Point<float> pin (length - 8, -(arm + thickness) / 2);
        layer.addEllipse (Rectangle<float> (pinMM, pinMM).withCentre (pin));
        layer.addEllipse (Rectangle<float> (pinMM, pinMM).withCentre ({ pin.y, pin.x }));

        const auto number = String (i + 1);
        group.parts.push_back (
            { "jig-" + number,
              isStep ? "Jig step (front)" : "Jig " + number,
              movedPath (layer, (float) (i % columns) * cell + arm, (float) (i / columns) * cell + arm),
              {} });
    }

    return { group };
}

bool buildLightboxPartGroups (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                              const KelvaneLightboxPlan& plan, bool exact, std::vector<KelvaneExportPartGroup>& groups)
{
    const auto spacers = buildSpacerParts (project, plan, exact);
    const auto backdrop = buildBackdropParts (project, options, plan, exact);
    groups = buildBoxParts (project, options, plan, exact);

    for (const auto& more : { spacers, backdrop, buildJigParts (project, options, plan) })
        groups.insert (groups.end(), more.begin(), more.end());

    return (plan.spacerGaps == 0 || ! spacers.empty()) && (! plan.backdrop || ! backdrop.empty());
}
