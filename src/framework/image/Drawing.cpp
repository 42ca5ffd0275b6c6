#include "framework/core/OpenCv.h"
#include "framework/image/PixelArea.h"
#include "framework/image/RasterTools.h"

namespace
{
/** Calls set (x, y) for the pixels of a line that lie inside a raster of that size. */
template <class Set>
void walkLine (const SxPoint& p0, const SxPoint& p1, int width, int height, Set&& set)
{
    const int xa = toInt (p0.x), ya = toInt (p0.y), xb = toInt (p1.x), yb = toInt (p1.y);

    if (xa == xb && ya == yb)
    {
        if (p0.x >= 0 && p0.y >= 0 && p0.x < (float) width && p0.y < (float) height)
            set (xa, ya);

        return;
    }

    const PixelArea box =
        PixelArea { jmin (xa, xb), jmin (ya, yb), jmax (xa, xb), jmax (ya, yb) }.within (width, height);
    const int64 dx = (int64) xb - xa, dy = (int64) yb - ya;

    if (std::abs (dx) < std::abs (dy))
    {
        for (int y = box.top; y <= box.bottom; ++y)
        {
            const int x = (int) (xa + (y - ya) * dx / dy);

            if (x >= box.left && x <= box.right)
                set (x, y);
        }
    }
    else
    {
        for (int x = box.left; x <= box.right; ++x)
        {
            const int y = (int) (ya + (x - xa) * dy / dx);

            if (y >= box.top && y <= box.bottom)
                set (x, y);
        }
    }
}

/** The midpoint rule: calls step (i, y) for the offsets of an eighth of a circle. */
template <class Step>
void walkCircle (float radius, Step&& step)
{
    int y = (int) radius, error = (int) (1 - radius), slope = (int) (-2 * radius);

    for (int i = 0; i < y;)
    {
        if (error >= 0)
        {
            --y;
            slope += 2;
            error += slope;
        }

        error += 2 * i + 3;
        ++i;
        step ((float) i, (float) y);
    }
}

void drawFrame (Image& image, const SxRect& rect, Colour fill, Colour outline, float cornerSize, float lineThickness)
{
    Graphics graphics (image);
    juce::Rectangle<float> area (rect.left, rect.top, rect.right - rect.left + 1, rect.bottom - rect.top + 1);
    graphics.setColour (fill);

    if (cornerSize > 0)
    {
        area.reduce (lineThickness * 0.5f, lineThickness * 0.5f);
        graphics.fillRoundedRectangle (area, cornerSize);
        graphics.setColour (outline);
        graphics.drawRoundedRectangle (area, cornerSize, lineThickness);
    }
    else
    {
        graphics.fillRect (area);
        graphics.setColour (outline);
        graphics.drawRect (area, lineThickness);
    }
}
}

void SxImageRgbaBytes::clear() { fill ({}); }

void SxImageRgbaBytes::fill (SxRgbaPixel value) { std::fill (pixels, pixels + getNumPixels(), value); }

void SxImageRgbaBytes::fillRect (const SxRect& rect, SxRgbaPixel value)
{
    const auto area = PixelArea::ofSet (&rect, width, height);

    for (int y = area.top; y <= area.bottom; ++y)
        std::fill_n (getRowPointer (y) + area.left, area.getWidth(), value);
}

void SxImageRgbaBytes::clearRect (const SxRect& rect)
{
    const auto area = PixelArea::of (&rect, width, height);

    for (int y = area.top; y <= area.bottom; ++y)
        std::fill_n (getRowPointer (y) + area.left, area.getWidth(), SxRgbaPixel());
}

void SxImageRgbaBytes::drawLine (const SxPoint& p0, const SxPoint& p1, SxRgbaPixel value)
{
    walkLine (p0, p1, width, height, [&] (int x, int y) { setPixel (value, x, y); });
}

void SxImageRgbaBytes::fillCircle (const SxPoint& centre, float radius, SxRgbaPixel value)
{
    const auto drawRun = [&] (float halfWidth, float y) {
        drawLine ({ centre.x - halfWidth, centre.y + y }, { centre.x + halfWidth, centre.y + y }, value);
    };

    drawLine ({ centre.x, centre.y - radius }, { centre.x, centre.y + radius }, value);
    drawRun (radius, 0);

    walkCircle (radius,
                [&] (float i, float y)
                {
                    drawRun (i, y);
                    drawRun (i, -y);
                    drawRun (y, i);
                    drawRun (y, -i);
                });
}

void SxImageRgbaBytes::drawCircle (const SxPoint& centre, float radius, SxRgbaPixel value)
{
    const auto plot = [&] (float dx, float dy)
    {
        const int x = (int) (centre.x + dx), y = (int) (centre.y + dy);

        if (contains (x, y))
            setPixel (value, x, y);
    };
    const auto plotFour = [&] (float dx, float dy)
    {
        plot (dx, dy);
        plot (-dx, dy);
        plot (dx, -dy);
        plot (-dx, -dy);
    };

    plotFour (radius, 0);
    plotFour (0, radius);

    walkCircle (radius,
                [&] (float i, float y)
                {
                    plotFour (i, y);
                    plotFour (y, i);
                });
}

void SxImageRgbaBytes::drawFramedRectangle (const SxRect& rect, SxRgbaPixel fillColour, SxRgbaPixel outline,
                                            float cornerSize, float lineThickness)
{
    const auto toColour = [] (SxRgbaPixel p) { return Colour (p.red, p.green, p.blue, p.alpha); };
    Image image;
    toJuceImage (image);
    drawFrame (image, rect, toColour (fillColour), toColour (outline), cornerSize, lineThickness);
    readFromJuceImage (image, wholeRect (width, height));
}

SxRect SxImageRgbaBytes::getOpaqueBounds (int threshold) const
{
    int left = width, top = height, right = 0, bottom = 0;

    for (int y = 0; y < height; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            if (getRowPointer (y)[x].alpha > threshold)
            {
                left = jmin (left, x);
                top = jmin (top, y);
                right = jmax (right, x);
                bottom = jmax (bottom, y);
            }
        }
    }

    return { (float) left, (float) top, (float) right, (float) bottom };
}

float SxImageRgbaBytes::getDirectionAt (float x, float y) const
{
    const auto pixel = getPixel ((int) x, (int) y);
    const auto u = (float) (pixel.red - pixel.blue), v = (float) (pixel.green - pixel.alpha);
    const float length = std::sqrt (u * u + v * v);
    return std::atan2 (v / length, u / length);
}

void plotMaskValue (SxImageAlphaByte& mask, uint8 value, int x, int y, uint8 skip)
{
    if (skip != 255 && mask.contains (x, y))
        mask.getRowPointer (y)[x] = value;
}

void SxImageAlphaByte::drawLine (const SxPoint& p0, const SxPoint& p1, uint8 value)
{
    walkLine (p0, p1, width, height, [&] (int x, int y) { getRowPointer (y)[x] = value; });
}

// The width-aware form of Bresenham's line. The error terms give each pixel's distance from the middle of the line.
// What lies beside the line gets its second side from the steps along the shorter axis; level and upright lines have
// none.
void SxImageAlphaByte::drawThickLine (const SxPoint& p0, const SxPoint& p1, uint8 value, float lineWidth)
{
    if (lineWidth == 1.0f)
    {
        drawLine (p0, p1, value);
        return;
    }

    if (! std::isfinite (p0.x + p0.y + p1.x + p1.y + lineWidth))
        return;

    // What lies farther away than the width touches nothing, but would be walked pixel by pixel.
    lineWidth = jlimit (0.0f, 2.0f * (float) (width + height), lineWidth);
    const int reach = (int) lineWidth + 1;
    cv::Point start (toInt (p0.x), toInt (p0.y)), end (toInt (p1.x), toInt (p1.y));

    if (! cv::clipLine ({ -reach, -reach, width + 2 * reach, height + 2 * reach }, start, end))
        return;

    int x = start.x, y = start.y;
    const int endX = end.x, endY = end.y;
    const int dx = std::abs (endX - x), dy = std::abs (endY - y);
    const int stepX = endX > x ? 1 : -1, stepY = endY > y ? 1 : -1;
    const float length = dx + dy == 0 ? 1.0f : std::sqrt ((float) dx * (float) dx + (float) dy * (float) dy);
    const float halfWidth = (lineWidth + 1) / 2;
    int error = dx - dy;

    const auto visit = [&] (int px, int py, int distance)
    {
        const float coverage = 255.0f * ((float) std::abs (distance) / length - halfWidth + 1);
        plotMaskValue (*this, value, px, py, (uint8) jlimit (0, 255, (int) coverage));
    };

    for (;;)
    {
        visit (x, y, error - dx + dy);
        int previousError = error;
        const int previousX = x;

        if (2 * previousError >= -dx)
        {
            int distance = previousError + dy;

            for (int side = y; (float) distance < length * halfWidth && (endY != side || dx > dy); distance += dx)
            {
                visit (x, side += stepY, distance);

                if (dy == 0)
                    visit (x, 2 * y - side, distance);
            }

            if (x == endX)
                return;

            previousError = error;
            error -= dy;
            x += stepX;
        }

        if (2 * previousError <= dy)
        {
            int distance = dx - previousError;

            for (int side = previousX; (float) distance < length * halfWidth && (endX != side || dx < dy);
                 distance += dy)
            {
                visit (side += stepX, y, distance);

                if (dx == 0)
                    visit (2 * previousX - side, y, distance);
            }

            if (y == endY)
                return;

            error += dx;
            y += stepY;
        }
    }
}

void SxImageAlphaByte::drawFramedRectangle (const SxRect& rect, int fillGrey, int outlineGrey, float cornerSize,
                                            float lineThickness)
{
    const auto toColour = [] (int grey) { return Colour ((uint8) grey, (uint8) grey, (uint8) grey); };
    Image image;
    toJuceImage (image);
    drawFrame (image, rect, toColour (fillGrey), toColour (outlineGrey), cornerSize, lineThickness);
    copyFrom (SxImageAlphaByte (image));
}
