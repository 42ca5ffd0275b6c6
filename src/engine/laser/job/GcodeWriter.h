#pragma once

#include "engine/laser/job/KelvaneLaserJob.h"
#include "engine/laser/job/Toolpaths.h"

/** Writes the text of one sheet job and adds up how long its moves take. No move leaves the bed, and the laser is
    switched off around every travel. What fails throws std::runtime_error with a sentence for the user. */
class GcodeWriter
{
public:
    GcodeWriter (const KelvaneLaserJob&, JobLimits&);

    void writeLine (std::string_view line);

    /** All passes of a valid operation over these polylines.
        @param closed  each is burnt back to its first point */
    void writePasses (const Toolpaths&, const KelvaneLaserOperation&, bool closed);

    const std::string& getText() const { return text; }

    /** From the bed's origin on, without acceleration. */
    double getEstimatedSeconds() const { return estimatedSeconds; }

    /** "X12.500 Y3.000" */
    static std::string describePosition (Point<double> millimetres);

    /** The comment that tells a device where the job lies. */
    static std::string describeBounds (const KelvaneGcodeProgram&);

private:
    /** A kind of move: the words before and after its position. */
    struct Move
    {
        Move (const char* command, int power, double feed);

        std::string before, after;
        double feed; // mm/min
    };

    void writePolyline (const Toolpath&, const Move& burn, bool closed);
    void writeMove (const Move&, Clipper2Lib::Point64 onSheet);

    JobLimits& limits;
    const double bedWidth, bedHeight;
    const Point<double> offset; // of the sheet on the bed
    const Move travel;
    Point<double> current;
    double estimatedSeconds = 0;
    std::string text;
};
