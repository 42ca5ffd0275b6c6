#include "framework/core/SxRect.h"

#include "framework/core/SharedHelpers.h"
#include "framework/core/SxSegment.h"

bool SxRect::operator== (const SxRect& other) const
{
    return left == other.left && top == other.top && right == other.right && bottom == other.bottom;
}

bool SxRect::isUnset() const { return *this == kUnsetRect || *this == SxRect(); }

bool SxRect::clipTo (const SxRect& other)
{
    if (isUnset())
    {
        *this = other;
        return true;
    }

    left = minFloat (maxFloat (left, other.left), other.right);
    right = maxFloat (minFloat (right, other.right), other.left);
    top = minFloat (maxFloat (top, other.top), other.bottom);
    bottom = maxFloat (minFloat (bottom, other.bottom), other.top);
    return false;
}

bool SxRect::containsInclusive (const SxPoint& p) const
{
    return ! isUnset() && left <= p.x && p.x <= right && top <= p.y && p.y <= bottom;
}

void SxRect::expandToInclude (const SxPoint& p)
{
    if (*this == kUnsetRect)
    {
        *this = { p.x, p.y, p.x, p.y };
        return;
    }

    left = minFloat (p.x, left);
    right = maxFloat (p.x, right);
    top = minFloat (p.y, top);
    bottom = maxFloat (p.y, bottom);
}

bool SxRect::intersectSegment (const SxSegment& segment, SxPoint& crossing) const
{
    const SxPoint topLeft (left, top), topRight (right, top), bottomRight (right, bottom), bottomLeft (left, bottom);

    return SxSegment (topLeft, topRight).intersect (segment, crossing)
           || SxSegment (topRight, bottomRight).intersect (segment, crossing)
           || SxSegment (bottomRight, bottomLeft).intersect (segment, crossing)
           || SxSegment (bottomLeft, topLeft).intersect (segment, crossing);
}
