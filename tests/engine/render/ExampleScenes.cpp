#include "ExampleScenes.h"

namespace
{
constexpr float sheetMM = 3, lightSpaceMM = 20, spacerWidthMM = 6;

// The landscape is drawn on 200 x 150 and scaled to the piece.
constexpr float drawnWidth = 200, drawnHeight = 150, border = 10;

Path toPath (Rectangle<float> area)
{
    Path path;
    path.addRectangle (area);
    return path;
}

Colour getPaperColour (int sheet)
{
    constexpr uint32 colours[] { 0xfff3e3bd, 0xffe9a577, 0xffb9647a, 0xff5c5486, 0xff2c3a58 };
    return Colour (colours[sheet % 5]);
}

void addSkyOpenings (Path& path)
{
    Random random (3);
    path.addEllipse (122, 22, 34, 34);

    for (int i = 0; i < 9; ++i)
    {
        const auto y = 20 + 24 * random.nextFloat();
        path.addStar ({ 22 + 11.5f * (float) i + (i > 7 ? 58 : 0), y }, 5, 1.7f, 4, random.nextFloat());
    }
}

void addPine (Path& path, Point<float> foot, float height)
{
    const Point<float> side[] { { 0.03f, 0 },    { 0.03f, 0.12f }, { 0.24f, 0.1f }, { 0.09f, 0.36f }, { 0.19f, 0.34f },
                                { 0.06f, 0.6f }, { 0.13f, 0.58f }, { 0.03f, 0.8f }, { 0.07f, 0.79f }, { 0, 1 } };

    for (const auto& p : side)
        path.lineTo (foot - p * height);

    for (auto p = std::rbegin (side); p != std::rend (side); ++p)
        path.lineTo (foot + Point<float> (p->x, -p->y) * height);
}

/** @param nearness  0 for the farthest ridge to 1 for the foreground */
void addOpeningAboveSkyline (Path& path, int sheet, float nearness)
{
    const auto level = 72 + 54 * nearness, phase = 2.1f * (float) sheet;
    const auto pineHeight = 12 + 42 * nearness;
    auto nextPine = nearness > 0 ? border + 0.3f * pineHeight : drawnWidth;
    Random random (sheet);
    path.startNewSubPath (border, border);

    for (auto x = border; x <= drawnWidth - border; ++x)
    {
        const auto peaks =
            nearness > 0 ? 0 : 16 * std::abs (std::sin (x / 17)) + 3 * std::abs (std::sin (x / 5.3f)) - 12;
        const Point<float> ground (x, level + 7 * std::sin (x / 31 + phase) + peaks);
        path.lineTo (ground);

        if (x >= nextPine && x < drawnWidth - border - 0.3f * pineHeight)
        {
            addPine (path, ground.translated (0.03f * pineHeight, 0),
                     pineHeight * (0.65f + 0.35f * random.nextFloat()));
            nextPine = x + pineHeight * (0.5f + 2.4f * square (random.nextFloat()));
            x += std::floor (0.06f * pineHeight);
        }
    }

    path.lineTo (drawnWidth - border, path.getCurrentPosition().y);
    path.lineTo (drawnWidth - border, border);
    path.closeSubPath();
}

Path makeOpenings (const ExamplePiece& piece, int sheet)
{
    Path path;

    if (sheet == 0)
        addSkyOpenings (path);
    else
        addOpeningAboveSkyline (path, sheet, (float) (sheet - 1) / (float) jmax (piece.numSheets - 2, 1));

    path.applyTransform (AffineTransform::scale (piece.widthMM / drawnWidth, piece.heightMM / drawnHeight));
    return path;
}

void addSheets (const ExamplePiece& piece, ExamplePiece::Pieces& pieces, double z, float topOverhangMM)
{
    auto spacer = toPath ({ piece.widthMM, piece.heightMM });
    spacer.addRectangle (Rectangle<float> (piece.widthMM, piece.heightMM).reduced (spacerWidthMM));
    spacer.setUsingNonZeroWinding (false);
    const auto top = piece.numSheets - 1;
    const auto spacerFill = piece.material (top);

    for (int i = 0; i <= top; ++i, z += 2 * sheetMM)
    {
        pieces.push_back (
            { flatPiece, piece.getOutline (i, i == top ? topOverhangMM : 0), {}, piece.material (i), z, z + sheetMM });

        if (i < top)
            pieces.push_back ({ flatPiece, spacer, {}, spacerFill, z + sheetMM, z + 2 * sheetMM });
    }
}
}

Path ExamplePiece::getOutline (int sheet, float overhangMM) const
{
    auto path = makeOpenings (*this, sheet);
    path.addRectangle (Rectangle<float> (widthMM, heightMM).expanded (overhangMM));
    path.setUsingNonZeroWinding (false);
    return path;
}

ExamplePiece::Pieces ExamplePiece::makeStack() const
{
    Pieces pieces;
    addSheets (*this, pieces, 0, 0);
    return pieces;
}

ExamplePiece::Pieces ExamplePiece::makeBox (KelvaneBoxScene& scene) const
{
    const auto outer = Rectangle<float> (widthMM, heightMM).expanded (sheetMM);
    const auto wood = material (numSheets - 1);
    Pieces pieces { { flatPiece, toPath (outer), {}, material (0), 0, sheetMM } };
    addSheets (*this, pieces, sheetMM + lightSpaceMM, sheetMM);
    const auto front = pieces.back().zBottom;

    for (const auto& wall :
         { outer.withHeight (sheetMM), outer.withY (heightMM).withHeight (sheetMM),
           Rectangle<float> (-sheetMM, 0, sheetMM, heightMM), Rectangle<float> (widthMM, 0, sheetMM, heightMM) })
        pieces.push_back ({ boxWall, toPath (wall), {}, wood.transformed ({ 0, 1, 0, 1, 0, 0 }), sheetMM, front });

    scene.litLayers = scene.spacerLayers = { { sheetMM, sheetMM + lightSpaceMM, 0 } };

    for (double z = lightSpaceMM + 2 * sheetMM; z < front; z += 2 * sheetMM)
        scene.spacerLayers.push_back ({ z, z + sheetMM, spacerWidthMM });

    return pieces;
}

ExamplePiece::Pieces ExamplePiece::makePapercut (KelvaneBoxScene& scene) const
{
    Pieces layers;

    for (int i = 0; i < numSheets; ++i)
        layers.push_back ({ flatPiece, getOutline (i), {}, getPaperColour (i) });

    return KelvaneAssemblyRender::stackPapercutLayers (layers, widthMM, heightMM, 5, Colour (0xff1c1b1a),
                                                       &scene.spacerLayers);
}

KelvaneProductScene ExamplePiece::makeLaidOutSheets() const
{
    KelvaneProductScene scene;

    for (int i = 0; i < numSheets; ++i)
        scene.pieces.push_back ({ getOutline (i), {}, material (i) });

    return scene;
}

KelvaneEdgeLitSign ExamplePiece::makeSign() const
{
    KelvaneEdgeLitSign sign;
    sign.artwork = toPath ({ widthMM, heightMM });

    for (int i = 0; i < numSheets; ++i)
        PathStrokeType (widthMM / 250).createStrokedPath (sign.sheetOutlines.emplace_back(), makeOpenings (*this, i));

    return sign;
}

Image ExamplePiece::makePrint() const
{
    constexpr int width = 1200;
    const Image image (Image::ARGB, width, roundToInt (width * heightMM / widthMM), true);
    Graphics g (image);
    g.fillAll (Colours::white);

    for (int i = 0; i < numSheets; ++i)
    {
        g.setColour (getPaperColour (i));
        g.fillPath (getOutline (i), AffineTransform::scale (width / widthMM));
    }

    return image;
}

std::vector<KelvaneLeftoverPiece> ExamplePiece::makeLeftovers (double thicknessMM) const
{
    std::vector<KelvaneLeftoverPiece> leftovers;

    for (int i = 0; i < 24; ++i)
    {
        const auto size = widthMM * (0.04f + 0.004f * (float) i);
        Path outline;

        if (i % 3 == 0)
            outline.addStar ({}, 5, 0.45f * size, size);
        else if (i % 3 == 1)
            outline.addEllipse (0, 0, 1.5f * size, size);
        else
            outline.addTriangle (0, 0, 2 * size, 0.3f * size, 0.6f * size, size);

        leftovers.push_back ({ outline, getPaperColour (i), material (i % numSheets), thicknessMM });
    }

    return leftovers;
}
