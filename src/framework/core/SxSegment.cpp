#include "framework/core/SxSegment.h"

#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"
#include "framework/core/SharedHelpers.h"
#include "framework/core/SxPropertySet.h"

void SxSegment::save (SxPropertySet& parent, String key) const
{
    SxPropertySet set;
    set.setFloatValue ("mPt1.x", mPt1.x);
    set.setFloatValue ("mPt1.y", mPt1.y);
    set.setFloatValue ("mPt2.x", mPt2.x);
    set.setFloatValue ("mPt2.y", mPt2.y);
    parent.setPropertySetValue (key, set);
}

void SxSegment::load (const SxPropertySet& parent, String key)
{
    if (const auto xml = parseXmlText (parent.getValue (key)))
    {
        SxPropertySet set;
        set.restoreFromPlist (*xml);
        const auto number = [&] (const char* name) { return finiteFloat (set.getDoubleValue (name), 0); };
        mPt1.x = number ("mPt1.x");
        mPt1.y = number ("mPt1.y");
        mPt2.x = number ("mPt2.x");
        mPt2.y = number ("mPt2.y");
    }
}

bool SxSegment::intersect (const SxSegment& other, SxPoint& crossing) const
{
    // Up to this limit none of the products below leaves 64 bits.
    const auto whole = [] (float value) { return (int64) minFloat (maxFloat (value, -1.0e6f), 1.0e6f); };
    const auto x1 = whole (mPt1.x), y1 = whole (mPt1.y), x2 = whole (mPt2.x), y2 = whole (mPt2.y);
    const auto x3 = whole (other.mPt1.x), y3 = whole (other.mPt1.y), x4 = whole (other.mPt2.x),
               y4 = whole (other.mPt2.y);
    const auto onOneSide = [] (int64 a, int64 b) { return (a > 0 && b > 0) || (a < 0 && b < 0); };

    const auto a1 = y2 - y1, b1 = x1 - x2, c1 = x2 * y1 - x1 * y2;
    const auto a2 = y4 - y3, b2 = x3 - x4, c2 = x4 * y3 - x3 * y4;
    const auto denominator = a1 * b2 - a2 * b1;

    if (onOneSide (a1 * x3 + b1 * y3 + c1, a1 * x4 + b1 * y4 + c1)
        || onOneSide (a2 * x1 + b2 * y1 + c2, a2 * x2 + b2 * y2 + c2) || denominator == 0)
        return false;

    const auto half = std::abs (denominator) / 2;
    const auto rounded = [&] (int64 n) { return (float) ((n < 0 ? n - half : n + half) / denominator); };
    crossing.x = rounded (b1 * c2 - b2 * c1);
    crossing.y = rounded (a2 * c1 - a1 * c2);
    return true;
}

float SxSegment::distanceToPoint (const SxPoint& p) const
{
    const auto x = mPt2.x - mPt1.x, y = mPt2.y - mPt1.y;

    if (x == 0 && y == 0)
        return pointDistance (p, mPt1);

    const auto t = ((p.y - mPt1.y) * y + (p.x - mPt1.x) * x) / (y * y + x * x);

    if (t < 0)
        return pointDistance (p, mPt1);

    return pointDistance (p, t > 1 ? mPt2 : SxPoint (mPt1.x + t * x, mPt1.y + t * y));
}

float SxSegment::distanceToSegment (const SxSegment& other) const
{
    SxPoint crossing;

    if (intersect (other, crossing))
        return 0;

    auto distance = 65535.0f;

    for (auto d : { other.distanceToPoint (mPt1), other.distanceToPoint (mPt2), distanceToPoint (other.mPt1),
                    distanceToPoint (other.mPt2) })
        distance = minFloat (d, distance);

    return distance;
}

void SxSegment::updateDirection()
{
    if (mPt2.x == mPt1.x)
        mPt2.x += 0.01f;

    if (mPt2.y == mPt1.y)
        mPt2.y += 0.01f;

    dx = (double) mPt2.x - mPt1.x;
    dy = (double) mPt2.y - mPt1.y;
    length = std::sqrt (dx * dx + dy * dy);
    dirX = dx / length;
    dirY = dy / length;
    invLength = 1.0 / length;
}
