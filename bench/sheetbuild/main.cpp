#include "sheetbuild/SheetGenerator.h"
#include "sheetbuild/SheetPolygons.h"

#include <iostream>

// Prints how long sheets take to build against something known, and ends with an error when one is over its limit or
// comes out different from before. A speed-up has to leave the outlines alone.

namespace
{
bool allWell = true;

template <typename Function>
double fastestMs (int runs, Function&& function)
{
    auto best = std::numeric_limits<double>::max();

    for (int i = 0; i < runs; ++i)
    {
        const auto start = Time::getMillisecondCounterHiRes();
        function();
        best = jmin (best, Time::getMillisecondCounterHiRes() - start);
    }

    return best;
}

void report (const String& what, double value, double limit, const String& unit)
{
    const auto good = value < limit;
    allWell = allWell && good;
    std::cout << (good ? "ok    " : "OVER  ") << what << ": " << String (value, 2) << unit << " (limit " << limit
              << unit << ")" << std::endl;
}

void checkOutline (const String& what, const KelvaneSheetResult& result, const String& expected)
{
    MemoryOutputStream bytes;
    result.outline.writePathToStream (bytes);
    const auto hash = MD5 (bytes.getData(), bytes.getDataSize()).toHexString().substring (0, 12);
    allWell = allWell && hash == expected;
    std::cout << (hash == expected ? "ok    " : "OTHER ") << what << ": outline " << hash << ", " << result.supports
              << " supports" << std::endl;
}

/** A grid of openings, each with an island in it. */
GeneratedSheet sheetOfIslands (int columns, int rows)
{
    GeneratedSheet sheet;
    Random random (3);

    for (int i = 0; i < columns * rows; ++i)
    {
        const Point<float> centre (10 + (i % columns + 0.5f) * 280 / columns, 10 + (i / columns + 0.5f) * 180 / rows);

        for (auto radius : { 8.0f, 4.5f })
            sheet.shapes.push_back ({ organicShape (random, centre, radius, 180), radius > 5, {} });
    }

    return sheet;
}
}

int main()
{
    const ScopedJuceInitialiser_GUI toolkit;

    // The same polygons in one plain union are the least that composing can cost.
    GeneratorOptions many;
    many.shapes = 361;
    many.largestRadius = 15;
    many.pointsInShape = 150;
    const auto rich = generateSheet (361, many);
    Polygons polygons;

    for (auto& shape : rich.shapes)
        for (auto& polygon : pathToPolygons (shape.outline))
            polygons.push_back (polygon);

    const auto unionMs = fastestMs (5, [&] { unitePolygons (polygons); });
    const auto composeMs = fastestMs (5, [&] { rich.build (0, false); });
    report ("composing " + String (rich.shapes.size()) + " shapes, in plain unions", composeMs / unionMs, 3, "");

    const auto islands = sheetOfIslands (17, 9);
    KelvaneSheetResult strong;
    const auto shortestMs = fastestMs (3, [&] { islands.build (0); });
    const auto strongMs = fastestMs (3, [&] { strong = islands.build (21); });
    std::cout << "      " << strong.supports << " loose pieces: shortest joins " << shortestMs << " ms, strong "
              << strongMs << " ms" << std::endl;
    report ("strong supports, in builds with shortest joins", strongMs / shortestMs, 3, "");

    GeneratedSheet plain;

    for (int i = 0; i < 30; ++i)
    {
        KelvaneSheetShape shape;
        const auto x = 10.0f + (i % 6) * 48, y = 10.0f + (i / 6) * 37;
        i % 2 == 0 ? shape.outline.addEllipse (x, y, 30, 25) : shape.outline.addRoundedRectangle (x, y, 40, 25, 5);
        shape.subtract = true;
        plain.shapes.push_back (shape);
    }

    report ("a sheet of 30 plain shapes", fastestMs (5, [&] { plain.build (22); }), 50, " ms");

    checkOutline ("shortest joins", generateSheet (1, {}).build (0), "");
    checkOutline ("strong supports", islands.build (21), "");
    checkOutline ("smart supports", rich.build (22), "");
    return allWell ? 0 : 1;
}
