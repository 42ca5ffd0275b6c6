#include "engine/sheetbuild/SheetGenerator.h"

Path organicShape (Random& random, Point<float> centre, float radius, int points)
{
    // A few waves around a circle; their amplitudes add up to less than the radius, so it never crosses itself.
    std::array<Point<float>, 6> waves; // amplitude and phase

    for (size_t k = 0; k < waves.size(); ++k)
        waves[k] = { random.nextFloat() * 0.3f / (float) (k + 1), random.nextFloat() * MathConstants<float>::twoPi };

    const auto squeeze = 0.4f + 0.6f * random.nextFloat();
    const auto turn = AffineTransform::rotation (random.nextFloat() * 3.0f).translated (centre);
    Path path;

    for (int i = 0; i < points; ++i)
    {
        const auto angle = MathConstants<float>::twoPi * (float) i / (float) points;
        auto distance = 1.0f;

        for (size_t k = 0; k < waves.size(); ++k)
            distance += waves[k].x * std::sin ((float) (2 * k + 2) * angle + waves[k].y);

        auto p = Point<float> (std::cos (angle), squeeze * std::sin (angle)) * (radius * distance);
        p = p.transformedBy (turn);

        if (i == 0)
            path.startNewSubPath (p);
        else
            path.lineTo (p);
    }

    path.closeSubPath();
    return path;
}

GeneratedSheet generateSheet (int seed, const GeneratorOptions& options)
{
    GeneratedSheet sheet;
    Random random (seed);
    sheet.fullSheet = ! options.solid;

    if (! options.framed)
    {
        auto& s = sheet.settings;
        s.borderLeftMM = s.borderTopMM = s.borderRightMM = s.borderBottomMM = 0;
    }

    // Rings of cut and material inside one another leave islands, as petals and eyes in traced artwork do.
    while ((int) sheet.shapes.size() < options.shapes)
    {
        // One draw to a statement: compilers differ in the order in which they work out arguments.
        const auto y = random.nextFloat() * 200;
        const Point<float> centre (random.nextFloat() * 300, y);
        const auto size = random.nextFloat();
        auto radius = options.largestRadius * (0.15f + 0.85f * size * size);
        auto subtract = ! options.solid;

        for (int depth = random.nextInt (4); depth >= 0 && radius > 1; --depth)
        {
            sheet.shapes.push_back ({ organicShape (random, centre, radius, options.pointsInShape), subtract, {} });
            subtract = ! subtract;
            radius *= 0.35f + 0.35f * random.nextFloat();
        }
    }

    return sheet;
}

GeneratedSheet generateLoosePieces (int seed, Point<float> shift)
{
    GeneratedSheet sheet;
    Random random (seed);

    for (int i = 0; i < 153; ++i)
    {
        const auto centre = shift.translated (18 + 16.5f * (float) (i % 17), 20 + 20 * (float) (i / 17));
        sheet.shapes.push_back ({ organicShape (random, centre, 8, 180), true, {} });
        sheet.shapes.push_back ({ organicShape (random, centre, 4.5f, 180), false, {} });
    }

    return sheet;
}

KelvaneSheetResult GeneratedSheet::build (int pattern, bool planSupports, const CancelCallback& cancelled) const
{
    auto chosen = settings;
    chosen.supportPattern = pattern;
    return buildSheetGeometry (shapes, fullSheet, widthMM, heightMM, chosen, cancelled, planSupports);
}
