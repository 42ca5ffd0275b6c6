#include "engine/laser/links/GrblZero.h"

#include <map>
#include <mutex>

GrblZero& GrblZero::of (const String& portText)
{
    static std::mutex mutex;
    static std::map<String, GrblZero> zeros;

    const std::lock_guard lock (mutex);
    return zeros[portText.trim()];
}
