#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"

/** A sheet with its bars on it. */
struct HeldSheet
{
    std::vector<Polygons> pieces; // the largest first; all others are loose
    std::vector<BridgeBar> bars;  // with their fillets, in the order in which they were given

    // What the pieces are made of besides bars: the parts of the bare sheet, without what would not survive the cut.
    std::vector<Polygons> parts;
    std::vector<size_t> pieceOfPart;
};

/** The material before the first bar. What a list of bars makes of it depends on nothing but that list: not on who
   drew, planned or kept them, nor on what was laid before. */
class BareSheet
{
public:
    /** @param composed    the sheet after the last shape; weak places are taken off it
        @param sheetArea   where bars can lie
        @param dropsTiny   whether loose pieces smaller than a bridge is wide are left out */
    BareSheet (const Polygons& composed, const Polygons& sheetArea, double bridgeMM, bool dropsTiny,
               const CancelCallback&);

    /** Lays all bars at once. A piece stays when it still hangs on the rest after the cut has taken its share.
        @param rounded  with fillets; planners look for corners and get a sheet without */
    HeldSheet withBars (const std::vector<BridgeSegment>&, bool rounded = true) const;

    /** How many pieces none of the bars comes near, however it bends. So many will be loose, and this is found out much
        sooner than what the bars make of the others. */
    int countOutOfReach (const std::vector<BridgeSegment>&) const;

    /** The pieces that were too small to stay. */
    Polygons findLeftOut (const HeldSheet&) const;

    const Polygons& getMaterial() const { return material; }

private:
    const Polygons& sheetArea;
    const double bridgeMM;
    const bool dropsTiny;
    const CancelCallback& cancelled;
    const std::vector<Polygons> pieces;
    const Polygons material; // the pieces in one list

    bool isTiny (const Polygons& piece) const;
    std::vector<Polygons> piecesWorthBars (const std::vector<BridgeSegment>&) const;
    void sortOut (HeldSheet&) const;
};
