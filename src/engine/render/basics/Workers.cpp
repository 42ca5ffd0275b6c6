#include "engine/render/basics/Workers.h"

#include <algorithm>
#include <atomic>

namespace KelvaneAssemblyRender
{
void Workers::forEach (int count, const std::function<void (int)>& body) const
{
    const auto call = [&] (int index)
    {
        throwIfCancelled();
        body (index);
    };

    if (maxThreads <= 0)
        return parallelFor (count, call);

    std::atomic<int> next { 0 };

    parallelFor (std::min (maxThreads, count),
                 [&] (int)
                 {
                     for (int index = next++; index < count; index = next++)
                         call (index);
                 });
}
}
