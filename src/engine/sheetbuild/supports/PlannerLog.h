#pragma once

#include "engine/sheetbuild/supports/SupportJoin.h"

/** What the planners tell a developer. KELVANE_BRIDGE_DEBUG switches the trace on and, when it names a folder, pictures
    of the strong planner's rasters too; KELVANE_BRIDGE_TIMING gives a line of timings for every strong plan. */
class PlannerLog
{
public:
    PlannerLog();

    /** Assemble a line only while this is true. */
    bool isOn() const { return on; }
    void write (const String& line) const { Logger::writeToLog (line); }

    /** Notes the end of a phase. */
    void mark();
    void writeTimings (size_t regions, size_t bars) const;

    /** The bars of a plan, each with its width. */
    void writeBars (const String& planner, const SupportJoins&, double bridgeMM) const;

    void savePictures (const Image& solid, const Image& detail) const;

    static String format (double number, int decimals);
    static String format (Point<float>);
    static String format (const Rectangle<double>&);

private:
    const String value;
    const bool on, timing;
    std::vector<double> marks;
};
