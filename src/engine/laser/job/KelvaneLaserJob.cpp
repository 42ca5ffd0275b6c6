#include "engine/laser/job/KelvaneLaserJob.h"

#include "engine/laser/job/GcodeWriter.h"
#include "engine/laser/job/TypedNumbers.h"
#include "framework/core/Numbers.h"

namespace
{
using Operation = KelvaneLaserOperation;

constexpr double forgivenMM = 0.001;

/** Where the outline lies along one axis of the bed. */
struct Span
{
    Span (double start, double length, double outputSize, double bedSize)
    {
        const auto low = (bedSize - outputSize) * 0.5 + start, high = low + length;

        // Written so that anything that is not a number fails.
        fits =
            outputSize > 0 && outputSize <= bedSize && length > 0 && low >= -forgivenMM && high <= bedSize + forgivenMM;

        const auto onBed = [=] (double value) { return std::round (jlimit (0.0, bedSize, value) * 1000) / 1000; };
        from = onBed (low);
        to = onBed (high);
    }

    bool fits;
    double from, to;
};

String writeFrameText (const KelvaneGcodeProgram& frame)
{
    const Rectangle<double> box (frame.x, frame.y, frame.width, frame.height);
    std::string text = "; Frequency: single\n"
                       "; Kelvane Studio - laser-off frame\n"
                       "; GRBL device profile, absolute coords\n"
                       + GcodeWriter::describeBounds (frame)
                       + "\n; Feed speed: F3000.00\n"
                         "G21\nG90\nG17\nG40\nG54\nM5\n";

    for (auto corner :
         { box.getTopLeft(), box.getTopRight(), box.getBottomRight(), box.getBottomLeft(), box.getTopLeft() })
        text += "G1 " + GcodeWriter::describePosition (corner) + " S0 F3000\n";

    return text + "M5\n";
}

String validateOperation (const Operation& operation, const KelvaneDesign& design)
{
    if (! isValidSpeed (operation.speed))
        return "Set each enabled operation's speed between 0.01 and 60,000 mm/min.";

    if (! isValidPower (operation.power))
        return "Set each enabled operation's power between 0.1 and 100%.";

    if (! isValidPasses (operation.passes))
        return "Set whole-number passes between 1 and 1,000.";

    if (operation.mode == Operation::fillEngrave && ! isNumberInRange (operation.interval, 0.01, 10))
        return "Set fill interval between 0.01 and 10 mm.";

    if (operation.allArtwork)
        return operation.mode == Operation::fillEngrave ? "" : "Whole-sheet engraving must use Engrave.";

    if (operation.item.isEmpty())
        return operation.mode == Operation::cut ? "" : "Sheet outlines must use Cut.";

    if (findArtwork (design, operation.item) == nullptr)
        return "An enabled engraving references unavailable artwork.";

    if (operation.mode != Operation::lineEngrave && operation.mode != Operation::fillEngrave)
        return "Artwork must use Line or Fill engrave.";

    return {};
}
}

const KelvaneDesignItem* findArtwork (const KelvaneDesign& design, const String& itemId)
{
    for (auto& item : design.items)
        if (item.id == itemId)
            return isArtwork (item) ? &item : nullptr;

    return nullptr;
}

double fitSheetScale (double width, double height, double bedWidth, double bedHeight, bool enabled)
{
    for (auto size : { width, height, bedWidth, bedHeight })
        if (! std::isfinite (size) || size <= 0)
            return 1;

    return enabled ? jmin (bedWidth / width, bedHeight / height, 1.0) : 1;
}

bool buildFrameJob (Rectangle<float> bounds, double outputWidth, double outputHeight, KelvaneGcodeProgram& program,
                    String& error, double bedWidth, double bedHeight)
{
    program = {};
    error.clear();

    for (auto side : { bedWidth, bedHeight })
        if (! (side >= smallestBedMM && side <= largestBedMM))
        {
            error = "Bed dimensions must be between 1 and 10,000 mm.";
            return false;
        }

    const Span across (bounds.getX(), bounds.getWidth(), outputWidth, bedWidth);
    const Span down (bounds.getY(), bounds.getHeight(), outputHeight, bedHeight);

    if (! across.fits || ! down.fits)
        error = "The complete sheet outline must fit the " + fixedNumber (bedWidth, 1) + " x "
                + fixedNumber (bedHeight, 1) + " mm bed.";
    else if (across.from >= across.to || down.from >= down.to)
        error = "The sheet outline is too small to frame.";

    if (error.isNotEmpty())
        return false;

    program = { across.from, down.from, across.to - across.from, down.to - down.from };
    program.text = writeFrameText (program);
    return true;
}

String validateSheetJob (const KelvaneLaserJob& job)
{
    if (! isValidScale (job.setup.scalePercent))
        return "Scale must be between 0.1 and 100%.";

    if (! job.setup.enabled)
        return "Enable this sheet to process it.";

    KelvaneGcodeProgram frame;
    String error;

    if (! buildFrameJob (job.outline.getBounds(), job.sheet.width, job.sheet.height, frame, error, job.bedWidth,
                         job.bedHeight))
        return error;

    if (! (job.sheet.design.widthMM > 0 && job.sheet.design.heightMM > 0))
        return "Invalid sheet dimensions.";

    bool hasWork = false;

    for (auto& operation : job.setup.operations)
    {
        if (! operation.enabled)
            continue;

        if (const auto problem = validateOperation (operation, job.sheet.design); problem.isNotEmpty())
            return problem;

        hasWork = true;
    }

    return hasWork ? "" : "Enable at least one operation.";
}
