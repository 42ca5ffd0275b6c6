#pragma once

#include "framework/core/toolkit.h"

/** One value for each pixel, laid out as the rasters are. It owns its values or works on a caller's; a copy always owns
    its own. */
template <class Value>
class Plane
{
public:
    Plane() = default;

    Plane (int newWidth, int newHeight, Value initial = {})
        : width (jmax (0, newWidth))
        , height (jmax (0, newHeight))
        , storage (getNumPixels(), initial)
    {
        pixels = storage.data();
    }

    Plane (Value* callersValues, int newWidth, int newHeight)
        : pixels (callersValues)
        , width (newWidth)
        , height (newHeight)
        , ownsData (false)
    {
    }

    Plane (const Plane& other)
        : Plane (other.width, other.height)
    {
        std::copy_n (other.pixels, getNumPixels(), pixels);
    }

    Plane (Plane&& other) noexcept { swapWith (other); }

    Plane& operator= (Plane other) noexcept
    {
        swapWith (other);
        return *this;
    }

    bool contains (int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    size_t getNumPixels() const { return (size_t) width * (size_t) height; }
    Value* getRowPointer (int y) { return pixels + (size_t) y * (size_t) width; }
    const Value* getRowPointer (int y) const { return pixels + (size_t) y * (size_t) width; }
    void fill (Value value) { std::fill_n (pixels, getNumPixels(), value); }

    Value* pixels = nullptr;
    int width = 0, height = 0;
    bool ownsData = true;

private:
    void swapWith (Plane& other)
    {
        std::swap (pixels, other.pixels);
        std::swap (width, other.width);
        std::swap (height, other.height);
        std::swap (ownsData, other.ownsData);
        storage.swap (other.storage);
    }

    std::vector<Value> storage;
};
