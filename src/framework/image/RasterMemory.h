#pragma once

#include <cstdint>
#include <cstdlib>
#include <new>

/** Zeroed pixels for a raster, or null when it has none. A negative side and a size that cannot be had end with
    std::bad_alloc. Freed with std::free. */
template <class Pixel>
Pixel* allocatePixels (int width, int height)
{
    if (width < 0 || height < 0)
        throw std::bad_alloc();

    const uint64_t count = (uint64_t) width * (uint64_t) height;

    if (count == 0)
        return nullptr;

    if (count > PTRDIFF_MAX / sizeof (Pixel))
        throw std::bad_alloc();

    if (auto* pixels = static_cast<Pixel*> (std::calloc ((size_t) count, sizeof (Pixel))))
        return pixels;

    throw std::bad_alloc();
}
