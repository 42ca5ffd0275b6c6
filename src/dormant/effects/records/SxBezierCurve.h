#pragma once

#include "dormant/effects/records/SxBezierSegment.h"

class SxPropertySet;

/** A node of a curve; handles that lie on the anchor make straight joins. */
struct SxBezierPoint
{
    static SxBezierPoint corner (const SxPoint& at) { return { at, at, at }; }

    SxPoint mAnchor;
    SxPoint mHandle1; // incoming
    SxPoint mHandle2; // outgoing
};

/** A path of cubic segments from node to node. */
class SxBezierCurve
{
public:
    SxBezierCurve() = default;
    SxBezierCurve (const SxBezierCurve&) = default;
    SxBezierCurve (SxBezierCurve&&) = default;
    SxBezierCurve& operator= (const SxBezierCurve&) = default;
    SxBezierCurve& operator= (SxBezierCurve&&) = default;
    virtual ~SxBezierCurve() = default;

    virtual void saveToPropertySet (SxPropertySet& set, const String& key) const;

    /** A key without text gives no nodes and leaves the two flags alone. */
    virtual void loadFromPropertySet (const SxPropertySet& set, const String& key);

    /** A single node has one segment, none has none. */
    int getNumSegments() const;
    void getSegment (SxBezierSegment& segment, int index) const;

    /** Appends steps + 1 points for each segment, so that every joint is there twice. */
    void flatten (std::vector<SxPoint>& points, float steps) const;

    /** Moves the handles of the inner nodes, by a tension from 0 to 1, towards a smooth line through their neighbours.
     */
    void smoothHandles (float tension);

    /** Open pieces, each ending at the first anchor that makes it longer than that, where the next one starts. */
    std::vector<SxBezierCurve> splitByLength (float length) const;

    /** Drops nodes closer than the distance to the last one kept; both ends stay. */
    void thinByDistance (float distance);

    // The bodies of the following lie in dormant/shading.

    /** Appends the flattened curve in lines just longer than that; the rest at the end is dropped. */
    void splitIntoPolylines (std::vector<std::vector<SxPoint>>& lines, float pieceLength, float steps) const;

    /** Appends a smooth open line through the anchors, every joint twice. The handles play no part. */
    void resampleThroughAnchors (std::vector<SxPoint>& points, float samplesPerSpan) const;

    /** Of the anchors and of the handles between the first and the last one. */
    SxPoint getBoundsCentre() const;

    void translate (const SxPoint& offset);
    void rotateAndScale (double angleRadians, const SxPoint& centre, float scale);

    std::vector<SxBezierPoint> nodes;
    bool Closed = false;
    bool PositivePath = true; // filled it adds to a mask; otherwise it cuts a hole
};
