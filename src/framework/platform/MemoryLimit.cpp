#include "framework/platform/MemoryLimit.h"

#include <sys/resource.h>

int64 getMemoryLimit()
{
    auto bytes = (int64) SystemStats::getMemorySizeInMegabytes() << 20;

    for (auto resource : { RLIMIT_AS, RLIMIT_DATA })
        if (rlimit limit {}; getrlimit (resource, &limit) == 0 && limit.rlim_cur < (rlim_t) bytes)
            bytes = (int64) limit.rlim_cur;

    return bytes;
}
