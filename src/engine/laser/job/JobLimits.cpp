#include "engine/laser/job/JobLimits.h"

#include <stdexcept>

namespace
{
constexpr int mostSegments = 2000000, mostLines = 200000, mostBytes = 8 * 1024 * 1024;
}

void JobLimits::checkLimits() const
{
    if (cancel && cancel())
        throw Cancelled ("Job preparation canceled.");

    if (preparedSegments > mostSegments)
        throw std::runtime_error ("Artwork exceeds the preparation limit. Simplify the source outlines.");

    if (lines > mostLines || bytes > mostBytes)
        throw std::runtime_error ("Toolpaths exceed the 200,000-command or 8 MiB job limit. Reduce passes or increase "
                                  "the engraving fill interval.");
}
