#include "engine/laser/links/GrblZero.h"

#include <map>
#include <mutex>

namespace
{
std::mutex mutex;
std::map<String, GrblZero> zeros;
}

GrblZero& GrblZero::of (const String& portText)
{
    const std::lock_guard lock (mutex);
    return zeros[portText.trim()];
}

void GrblZero::expectCheck (const String& portText)
{
    auto& checked = of (portText);
    checked.isMoveTold = false;

    const std::lock_guard lock (mutex);

    for (auto& [port, zero] : zeros)
        if (zero.mayHaveMoved.exchange (false))
            checked.mayHaveMoved = true;
}
