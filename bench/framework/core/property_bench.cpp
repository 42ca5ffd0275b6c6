#include "framework/core/SxPropertySet.h"
#include "support/Ratios.h"

#include <zlib.h>

namespace
{
constexpr int valueSize = 80'000'000;

// A project with one large photograph: its compressed pixels as text.
const MemoryBlock& compressedSet()
{
    static const auto data = []
    {
        const char* const letters = ".ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+";
        std::string picture (valueSize, 0);
        uint32 random = 1;

        for (auto& c : picture)
        {
            random = random * 1664525 + 1013904223;
            c = letters[random >> 26];
        }

        SxPropertySet set;
        set.setStringValue ("picture_data", picture);
        MemoryOutputStream out;
        set.writeCompressedToStream (out);
        return out.getMemoryBlock();
    }();

    return data;
}

void loadSet (benchmark::State& state)
{
    for (auto _ : state)
    {
        MemoryInputStream in (compressedSet(), false);
        SxPropertySet set;
        set.readFromStream (in);

        if (set.getValue ("picture_data").getNumBytesAsUTF8() != valueSize)
            state.SkipWithError ("the value is not whole");
    }
}

void inflateOnly (benchmark::State& state)
{
    for (auto _ : state)
    {
        HeapBlock<Bytef> inflated (valueSize + 100);
        auto size = (uLongf) valueSize + 100;

        if (uncompress (inflated, &size, (const Bytef*) compressedSet().getData() + 4, compressedSet().getSize() - 4)
            != Z_OK)
            state.SkipWithError ("does not inflate");
    }
}

BENCHMARK (inflateOnly)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
BENCHMARK (loadSet)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
}

int main (int argc, char** argv)
{
    compressedSet();
    return runWithRatios (argc, argv, { { "loadSet", "inflateOnly", 3 } });
}
