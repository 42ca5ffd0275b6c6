#pragma once

#include "engine/sheetbuild/SheetBuilder.h"

/** A sheet with organic shapes as the tracer gives them, always the same for the same seed. */
struct GeneratedSheet
{
    std::vector<KelvaneSheetShape> shapes;
    bool fullSheet = true;
    double widthMM = 300, heightMM = 200;
    KelvaneTextSheet settings;

    KelvaneSheetResult build (int pattern, bool planSupports = true, const CancelCallback& cancelled = {}) const;
};

/** A closed, wavy outline of straight lines. */
Path organicShape (Random&, Point<float> centre, float radius, int points);

struct GeneratorOptions
{
    int shapes = 40;
    int pointsInShape = 200;
    float largestRadius = 30; // the smallest is a tenth of it
    bool framed = true;       // false: no borders, so that artwork reaches the edge of the sheet
    bool solid = false;       // shapes stand in a frame instead of being cut out of a whole sheet
};

GeneratedSheet generateSheet (int seed, const GeneratorOptions&);

/** 153 openings in rows, each with a loose piece in it. */
GeneratedSheet generateLoosePieces (int seed, Point<float> shiftMM = {});
