#include "engine/laser/job/SheetJobBuilder.h"

#include "engine/laser/job/GcodeWriter.h"
#include "engine/laser/job/TypedNumbers.h"

namespace
{
using Operation = KelvaneLaserOperation;

constexpr double longestJobSeconds = 12 * 3600;

/** Lives for the building of one valid job. */
class SheetJobBuilder
{
public:
    SheetJobBuilder (const KelvaneLaserJob& jobToBuild, const CancelCallback& cancel)
        : job (jobToBuild)
        , sheet (job.sheet)
        , limits { cancel }
        , writer (job, limits)
        , material (resolveContours (job.outline, limits))
    {
    }

    KelvaneGcodeProgram build()
    {
        KelvaneGcodeProgram program;
        String error;
        buildFrameJob (job.outline.getBounds(), sheet.width, sheet.height, program, error, job.bedWidth, job.bedHeight);
        writeHeader (program);

        for (auto& operation : job.setup.operations)
            if (operation.enabled && operation.isEngraving())
                writeEngraving (operation);

        for (auto& operation : job.setup.operations)
            if (operation.enabled && ! operation.isEngraving())
                writeCut (operation);

        writer.writeLine ("M5");
        writer.writeLine ("M9");

        if (writer.getEstimatedSeconds() > longestJobSeconds)
            throw std::runtime_error (
                "This job exceeds the 12-hour processing limit. Reduce passes or split the work.");

        program.text = writer.getText();
        program.action = LaserAction::sheet;
        program.estimatedSeconds = writer.getEstimatedSeconds();
        return program;
    }

private:
    void writeHeader (const KelvaneGcodeProgram& frame)
    {
        writer.writeLine ("; Kelvane Studio - sheet job");
        writer.writeLine ("; GRBL device profile, absolute coords");
        writer.writeLine (GcodeWriter::describeBounds (frame));

        for (auto* line : { "; Processing Mode: Plane Engraving", "G21", "G90", "G17", "G40", "G54", "M5", "M8" })
            writer.writeLine (line);
    }

    void writeEngraving (const Operation& operation)
    {
        const bool isLine = operation.mode == Operation::lineEngrave;
        const auto onMaterial = clipToSheet (gatherArtwork (operation), material, isLine, limits);
        writer.writeLine (isLine ? "; Line engrave" : "; Fill engrave");

        const auto polylines =
            isLine ? onMaterial
                   : hatchRegion (onMaterial, typedValue (operation.interval), sheet.width, sheet.height, limits);

        if (polylines.empty())
            throw std::runtime_error ("There is no engravable artwork on the material. Choose Cut without Engrave or "
                                      "adjust the artwork/fill interval.");

        writer.writePasses (polylines, operation, false);
    }

    void writeCut (const Operation& operation)
    {
        writer.writeLine ("; Cut outline");

        for (auto& contour : orderForCutting (material, limits))
            writer.writePasses ({ contour }, operation, true);
    }

    /** Polylines as drawn for a line engraving, else the contours of an area. */
    Toolpaths gatherArtwork (const Operation& operation)
    {
        if (! operation.allArtwork)
        {
            const auto outline = getOutline (*findArtwork (sheet.design, operation.item));
            return operation.mode == Operation::lineEngrave ? flattenPath (outline, limits)
                                                            : resolveContours (outline, limits);
        }

        if (sheet.hasEngravingRegions())
            return resolveContours (toOutput (sheet.result.engraving), limits);

        Toolpaths all;

        for (auto& item : sheet.design.items)
            if (isArtwork (item))
                for (auto& contour : resolveContours (getOutline (item), limits))
                    all.push_back (std::move (contour));

        return combineContours (all, limits);
    }

    Path getOutline (const KelvaneDesignItem& item) const
    {
        return toOutput (item.getOutlineOnSheet (sheet.design.widthMM, sheet.design.heightMM));
    }

    Path toOutput (Path inDesign) const
    {
        inDesign.applyTransform (sheet.scaleDesignTo (sheet.width, sheet.height));
        return inDesign;
    }

    const KelvaneLaserJob& job;
    const KelvaneLaserSheet& sheet;
    JobLimits limits;
    GcodeWriter writer;
    const Toolpaths material;
};
}

bool buildSheetJob (const KelvaneLaserJob& job, KelvaneGcodeProgram& program, String& error,
                    const CancelCallback& cancel)
{
    program = {};
    error = validateSheetJob (job);

    if (error.isNotEmpty())
        return false;

    try
    {
        program = SheetJobBuilder (job, cancel).build();
        return true;
    }
    catch (const std::bad_alloc&)
    {
        error = "There is not enough memory to prepare this sheet.";
        return false;
    }
    catch (const std::exception& failure)
    {
        error = failure.what();
        return false;
    }
}
