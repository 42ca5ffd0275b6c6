#include "dormant/effects/mosaic/Mosaic.h"

#include "dormant/effects/mosaic/MosaicLattice.h"
#include "dormant/effects/noise/NoiseGenerator.h"

namespace
{
constexpr float weakestEdge = 5.5f;

/** The means over the pixels of a tile that lie on an edge; no gradient when they are a tenth or less. */
struct TileEdge
{
    Point<float> gradient, position;
};

TileEdge measureTileEdges (const MosaicPolygon& tile, const EdgeGradientPlanes& planes)
{
    Point<double> gradient, position;
    double onEdge = 0, all = 0;

    MosaicSpans (tile).forEachPixel (
        planes.edgeStrength,
        [&] (int x, int y)
        {
            ++all;

            if (pixelAt (planes.edgeStrength, x, y) > weakestEdge)
            {
                gradient += { pixelAt (planes.gradientX, x, y) - 128.0, pixelAt (planes.gradientY, x, y) - 128.0 };
                position += Point (x, y).toDouble();
                ++onEdge;
            }
        });

    return onEdge > 0.1 * all ? TileEdge { (gradient / onEdge).toFloat(), (position / onEdge).toFloat() } : TileEdge();
}

void renderPlainTile (MosaicPolygon tile, Point<float> centre, float brightnessOffset, MosaicFrame& frame)
{
    if (frame.settings.averageColour)
        averageTileColour (tile, brightnessOffset, frame);

    shrinkPolygon (tile, centre, frame.shrinkFactor);

    if (frame.settings.averageColour)
        fillTile (tile, frame);
    else
        shadeTileInPlace (tile, brightnessOffset, frame);
}

/** The part that lies at least the gap from the centre in the direction of the normal. */
MosaicPolygon pieceBeyond (const MosaicPolygon& tile, Point<float> centre, Point<float> normal, float gap)
{
    const auto depthOf = [=] (Point<float> p) { return (p - centre).getDotProduct (normal) - gap; };
    MosaicPolygon piece;
    auto from = tile.back();

    for (auto to : tile)
    {
        if ((depthOf (from) < 0) != (depthOf (to) < 0))
            piece.push_back (from + (to - from) * (depthOf (from) / (depthOf (from) - depthOf (to))));

        if (depthOf (to) >= 0)
            piece.push_back (to);

        from = to;
    }

    return piece;
}

void splitTileAlongEdge (const MosaicPolygon& tile, Point<float> gradient, float brightnessOffset, MosaicFrame& frame)
{
    const auto centre = centreOf (tile), normal = gradient / gradient.getDistanceFromOrigin();

    for (auto direction : { -normal, normal })
        if (const auto piece =
                pieceBeyond (tile, centre, direction, frame.settings.groutWidth / (2 * frame.shrinkFactor));
            ! piece.empty())
            renderPlainTile (piece, centre, brightnessOffset, frame);
}

void renderMosaicTile (const MosaicPolygon& tile, bool maySplit, bool isShaded, MosaicFrame& frame)
{
    const float variation = isShaded ? nextMosaicDraw() : 0;
    const float brightnessOffset = (nextMosaicDraw() == 0 ? -variation : variation) * 127;
    const auto edge = measureTileEdges (tile, frame.gradients);
    const auto centre = centreOf (tile);

    if (maySplit && edge.gradient.getDistanceFromOrigin() > weakestEdge
        && edge.position.getDistanceFrom (centre) < frame.settings.tileSize / 4)
        splitTileAlongEdge (tile, edge.gradient, brightnessOffset, frame);
    else
        renderPlainTile (tile, centre, brightnessOffset, frame);
}

void renderMosaicCells (const MosaicLattice& lattice, MosaicFrame& frame)
{
    const float cells = (float) (lattice.latticeRows + 1) * (float) (lattice.latticeCols + 1);
    const float shadedCells = std::trunc (cells * frame.settings.shadeDensity);
    int cellNumber = 0;

    forEachPositionInOrder ({ -1, -1, lattice.latticeCols - 1, lattice.latticeRows - 1 },
                            [&] (int column, int row)
                            {
                                const bool isShaded = shadedCells > hashedRandomFloat (++cellNumber, 0) * cells;

                                for (auto& tile : lattice.tiles)
                                    renderMosaicTile (lattice.getPolygon (tile, row, column),
                                                      tile.maySplit && frame.settings.splitTiles, isShaded, frame);
                            });
}
}

void renderMosaicTiles (SxImageRgbaBytes& image, SxImageAlphaByte* mask, const MosaicSettings& settings,
                        SxImageRgbaBytes* output)
{
    if (mask != nullptr)
        std::fill_n (mask->pixels, mask->getNumPixels(), 0);

    if (image.getNumPixels() == 0)
        return;

    const float lightRadians = degreesToRadians (settings.lightAngle);
    MosaicFrame frame { settings, image, mask, output, -std::cos (lightRadians), std::sin (lightRadians) };
    const float tileSize = frame.settings.tileSize = settings.tileSize > 4 ? jmin (settings.tileSize, 65536.0f) : 4;
    frame.shrinkFactor = jlimit (0.5f, 1.0f, 1 - toUnit (settings.groutWidth / tileSize));
    image.computeEdgeGradientPlanes (MosaicFrame::gradientSigma, nullptr, frame.gradients);

    constexpr std::array builders { buildSquareLattice, buildHexLattice, buildOctagonLattice, buildTriangleLattice };
    auto lattice = builders.at ((size_t) settings.tiling) (image.width, image.height, tileSize);
    snapLatticeToEdges (lattice, frame);
    renderMosaicCells (lattice, frame);
}

void renderMosaicTiles (SxImageRgbaBytes& image, SxImageAlphaByte* mask, int tileSize, int groutWidth, float regularity,
                        bool blackTiles)
{
    MosaicSettings settings;
    settings.tileSize = (float) tileSize;
    settings.groutWidth = (float) groutWidth;
    settings.regularity = regularity;
    settings.blackTiles = blackTiles;
    settings.shadeDensity = 0;
    settings.supersample = false;
    settings.tiling = MosaicSettings::Tiling::squares;
    renderMosaicTiles (image, mask, settings);
}
