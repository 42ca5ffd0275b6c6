#include "engine/export/parts/Leftovers.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/files/ExportLayers.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"

namespace
{
struct Offcut
{
    Path outline;
    size_t layer;
};

/** A blob with five to seven corners somewhere on the page. */
Path makeBlob (Random& random, Rectangle<float> page)
{
    const auto longerSide = jmax (page.getWidth(), page.getHeight());
    const auto radius = (random.nextDouble() * 0.07 + 0.13) * longerSide;
    const auto x = random.nextDouble() * (page.getWidth() - 1.2 * radius) + 0.6 * radius;
    const auto y = random.nextDouble() * (page.getHeight() - 1.2 * radius) + 0.6 * radius;
    const int corners = random.nextInt (3) + 5;
    Path blob;

    for (int i = 0; i < corners; ++i)
    {
        const auto angle = (random.nextDouble() * 0.7 + i + 0.15) * MathConstants<double>::twoPi / corners;
        const auto distance = (random.nextDouble() * 0.3 + 0.7) * radius;
        const Point<double> corner (x + std::cos (angle) * distance, y + std::sin (angle) * distance);

        if (i == 0)
            blob.startNewSubPath (corner.toFloat());
        else
            blob.lineTo (corner.toFloat());
    }

    blob.closeSubPath();
    return blob;
}

/** The best of seven bites out of the waste: one that is about half a blob. Empty when none is good. */
Path takeBite (Random& random, const Path& waste, Rectangle<float> page)
{
    Path best;
    double bestScore = 0;

    for (int attempt = 0; attempt < 7; ++attempt)
    {
        const auto blob = makeBlob (random, page);
        const auto pieces = splitPathIntoPieces (intersectPaths (waste, blob));

        if (pieces.empty())
            continue;

        const auto share = sheetPathsArea (pieces.front()) / jmax (sheetPathsArea (blob), 1.0);
        const auto score = share >= 0.2 && share <= 0.8 ? 1 - std::abs (share - 0.5) : 0.0;

        if (score > bestScore)
        {
            bestScore = score;
            best = pieces.front();
        }
    }

    return best;
}

std::vector<Offcut> makeLeftoverPieces (const std::vector<KelvaneExportLayer>& layers, Rectangle<float> page, int seed,
                                        int mostPerLayer, size_t most)
{
    constexpr int bites = 3;
    const double pageArea = (double) page.getWidth() * page.getHeight();
    const auto longerSide = jmax (page.getWidth(), page.getHeight());
    Random random ((int64) (uint32) seed * 7919 + 104729);
    std::vector<Offcut> offcuts;

    if (pageArea <= 0)
        return {};

    const auto collect = [&]
    {
        Path wholePage;
        wholePage.addRectangle (page);

        for (size_t i = 0; i < layers.size(); ++i)
        {
            if (layers[i].outline.isEmpty())
                continue;

            const auto waste = subtractPaths (wholePage, layers[i].outline);

            if (waste.isEmpty() || sheetPathsArea (waste) < 0.002 * pageArea)
                continue;

            bool hasLargePiece = false;
            int taken = 0;

            for (const auto& piece : splitPathIntoPieces (waste)) // the largest first
            {
                const auto area = sheetPathsArea (piece);
                const auto bounds = piece.getBounds();

                if (area > 0.16 * pageArea || jmax (bounds.getWidth(), bounds.getHeight()) > 0.55f * longerSide)
                {
                    hasLargePiece = true;
                    continue;
                }

                if (area < 0.0005 * pageArea || taken == mostPerLayer)
                    break;

                offcuts.push_back ({ piece, i });
                ++taken;
            }

            for (int bite = 0; hasLargePiece && bite < bites; ++bite)
                if (auto piece = takeBite (random, waste, page); ! piece.isEmpty())
                    offcuts.push_back ({ std::move (piece), i });
        }
    };

    // What there is so far is enough for a picture.
    attempt ("Fewer leftovers", collect);

    if (offcuts.size() > most)
        offcuts.erase (offcuts.begin() + (ptrdiff_t) most, offcuts.end());

    return offcuts;
}
}

std::vector<KelvaneLeftoverPiece> collectLeftoverPieces (const KelvaneExportProject& project, double thicknessMM,
                                                         int seed)
{
    const auto layers = collectExportLayers (project, false, false, false);
    std::vector<KelvaneLeftoverPiece> pieces;

    for (const auto& offcut : makeLeftoverPieces (layers, project.getPage(), seed, 3, 26))
    {
        const auto& layer = layers[offcut.layer];
        pieces.push_back ({ offcut.outline, layer.colour, layer.fill, jmax (thicknessMM, 0.5) });
    }

    return pieces;
}

std::vector<KelvaneLeftoverPiece> collectLeftoverPaper (const std::vector<KelvaneExportLayer>& layers,
                                                        Rectangle<float> pageMM, int seed)
{
    std::vector<KelvaneLeftoverPiece> pieces;

    for (const auto& offcut : makeLeftoverPieces (layers, pageMM, seed, 4, 42))
    {
        KelvaneLeftoverPiece piece;
        piece.outline = offcut.outline;
        piece.colour = layers[offcut.layer].colour;
        pieces.push_back (std::move (piece));
    }

    return pieces;
}
