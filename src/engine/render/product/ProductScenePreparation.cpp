#include "engine/render/Prepared.h"
#include "engine/render/geometry/ShownPieces.h"
#include "engine/render/product/PieceLayout.h"

namespace KelvaneAssemblyRender
{
namespace
{
using State = ProductSceneState;

constexpr double pictureAspect = 1.5;
constexpr double slabThicknessMM = 14, slabAspect = 1.43, slabCornerMM = 9;
const Colour slabColour { 0xff4a4b50 };

/** How the pieces are to sit in the picture. Margins are shares of its width and height. */
struct Framing
{
    explicit Framing (const KelvaneProductScene& scene)
        : onTable (scene.surfaceKind == tableSurface || scene.surfaceKind == slabSurface)
        , wallBand (onTable ? 0.07 : 0)
        , elevation (degreesToRadians (onTable ? 64.0 : 76.0))
        , margin (scene.margin > 0 ? jmin (scene.margin, 0.4)
                  : onTable        ? 0.07
                                   : 0.17)
        , top (scene.margin <= 0 && scene.surfaceKind == tableSurface ? 0.13 : wallBand + margin)
    {
    }

    double getUsableWidth() const { return 1 - 2 * margin; }
    double getUsableHeight() const { return 1 - top - margin; }
    double getLayoutAspect() const
    {
        return std::sin (elevation) * pictureAspect * getUsableWidth() / getUsableHeight();
    }

    const bool onTable;
    const double wallBand; // at the picture's top
    const double elevation;
    const double margin, top;
};

/** The pieces that can be shown, tall ones turned on their side, each with its corner at the origin. */
struct TurnedPieces
{
    explicit TurnedPieces (const std::vector<KelvaneScenePiece>& all)
    {
        for (const auto& piece : all)
        {
            const auto bounds = piece.outline.getBounds();

            if (! isUsableOutline (piece.outline) || bounds.isEmpty())
                continue;

            const auto turn = bounds.getHeight() > 2.2 * bounds.getWidth()
                                  ? AffineTransform::rotation (MathConstants<float>::halfPi)
                                  : AffineTransform();
            const auto turned = piece.outline.getBoundsTransformed (turn);

            if (turned.isEmpty())
                continue;

            pieces.push_back (&piece);
            transforms.push_back (turn.translated (-turned.getPosition()));
            sizes.push_back (turned.withZeroOrigin().toDouble());
        }
    }

    double getGap() const
    {
        std::vector<double> longerSides;

        for (const auto& size : sizes)
            longerSides.push_back (jmax (size.getWidth(), size.getHeight()));

        std::sort (longerSides.begin(), longerSides.end());
        return jlimit (4.0, 24.0, 0.07 * longerSides[longerSides.size() / 2]);
    }

    std::vector<const KelvaneScenePiece*> pieces;
    std::vector<AffineTransform> transforms;
    std::vector<Rectangle<double>> sizes;
};

/** Like the lid of a laptop, with the pieces to the right of its middle and below it. */
Rectangle<double> getSlabArea (const PieceLayout& layout)
{
    const auto width = jmax (1.8 * slabAspect * layout.height, 1.8 * layout.width, 304.0), height = width / slabAspect;
    return { layout.width / 2 - 0.12 * width - width / 2, layout.height / 2 - 0.06 * height - height / 2, width,
             height };
}

std::shared_ptr<Raster> makeMovedRaster (KelvaneScenePiece piece, const AffineTransform& transform, double pixelsPerMm,
                                         const Workers& workers)
{
    piece.outline.applyTransform (transform);
    piece.engraving.applyTransform (transform);
    return makePieceRaster (piece.outline, piece.engraving, piece.fill.transformed (transform), pixelsPerMm, workers);
}

void addSlab (State& state, Rectangle<double> area, double pixelsPerMm, const Workers& workers)
{
    Path outline;
    outline.addRoundedRectangle (area.toFloat(), (float) slabCornerMM);
    state.slabIndex = (int) state.pieces.size();
    state.pieces.emplace_back (makePieceRaster (outline, {}, slabColour, pixelsPerMm, workers), 0, slabThicknessMM);
}

Vec3 directionFromDegrees (double elevation, double azimuth)
{
    const auto e = degreesToRadians (elevation), a = degreesToRadians (azimuth);
    return safeNormalize ({ std::cos (e) * std::cos (a), -std::sin (a) * std::cos (e), std::sin (e) });
}

void setUpRoom (State& state, const KelvaneProductScene& scene, const Framing& framing)
{
    state.surfaceKind = scene.surfaceKind;
    state.sceneMode = scene.sceneMode;
    state.useEdgeColour = ! scene.surfaceColour.isTransparent();
    state.edgeColour = toLinear (scene.surfaceColour);
    state.tableTexels = { scene.surfaceTexture, { 0.4, 0.21, 0.09 } };
    state.windowView = WindowView ((uint32) scene.seed);
    state.wallOn = state.slattedKeyLight = framing.onTable;
    state.wallColour = { 0.66, 0.63, 0.59 };

    state.key = { directionFromDegrees (34, 152), 0.012, { 1.55, 1.24, 0.868 } };
    state.fill = { directionFromDegrees (46, 128), 0.24, { 0.62, 0.5766, 0.5208 } };
    state.ambient = { 0.2, 0.186, 0.172 };

    const Point<double> towardsKey (state.key.direction.x, state.key.direction.y);
    state.keyDirXY = towardsKey / towardsKey.getDistanceFromOrigin();
}

WindowExtents projectFrameBox (const Camera& camera, const Bounds& frame)
{
    WindowExtents extents;

    for (const auto& corner : frame.getCorners())
    {
        const auto way = corner - camera.eye;
        const auto depth = jmax (dot (camera.forward, way), 1e-6);
        extents.add (dot (camera.right, way) / depth, -dot (camera.up, way) / depth);
    }

    return extents;
}

/** As near as it can be with the frame inside the margins. */
Camera placeCamera (const Framing& framing, const Bounds& frame, int width)
{
    Camera camera;
    camera.forward = { 0, -std::cos (framing.elevation), -std::sin (framing.elevation) };
    camera.right = { 1, 0, 0 };
    camera.up = { 0, -std::sin (framing.elevation), std::cos (framing.elevation) };
    camera.halfHeight = std::tan (degreesToRadians (15.0));
    camera.halfWidth = pictureAspect * camera.halfHeight;
    camera.setPictureSize (width, pictureAspect);

    const auto size = frame.getSize();
    const Vec3 target { frame.min.x + size.x / 2, frame.min.y + size.y / 2, 0 };

    const auto lookFrom = [&] (double distance)
    {
        camera.eye = target - camera.forward * distance;
        return projectFrameBox (camera, frame);
    };

    const auto diagonal = std::sqrt (square (size.x) + square (size.y)) + 1;
    auto tooNear = diagonal * 0.3, farEnough = diagonal * 100;

    for (int step = 0; step < 50; ++step)
    {
        const auto middle = (tooNear + farEnough) / 2;
        const auto seen = lookFrom (middle);
        const bool fits = seen.maxX - seen.minX <= framing.getUsableWidth() * 2 * camera.halfWidth
                          && seen.maxY - seen.minY <= framing.getUsableHeight() * 2 * camera.halfHeight;
        (fits ? farEnough : tooNear) = middle;
    }

    const auto seen = lookFrom (farEnough);
    camera.offsetX = (seen.minX + seen.maxX) / 2;
    camera.offsetY = (seen.minY + seen.maxY) / 2 - (framing.top - framing.margin) * camera.halfHeight;
    camera.focusDistance = farEnough;
    camera.aperture = 0.0035 * farEnough;
    return camera;
}

/** Where the ground is seen at the lower edge of the wall's band. */
double findWallY (const Camera& camera, double wallBand)
{
    const auto direction = camera.towards ({ camera.offsetX, (2 * wallBand - 1) * camera.halfHeight + camera.offsetY });
    return camera.eye.y + direction.y * (direction.z < -1e-9 ? -camera.eye.z / direction.z : 1e9);
}
}

std::shared_ptr<Prepared> prepareScene (const KelvaneProductScene& scene, int width, int samplesPerAxis,
                                        const CancelCallback& cancelled)
{
    const TurnedPieces turned (scene.pieces);

    if (turned.pieces.empty())
        return {};

    width = Camera::limitedSize (width);
    const Workers workers { cancelled };
    const Framing framing (scene);
    const auto layout = layoutScenePieces (turned.sizes, turned.getGap(), framing.getLayoutAspect());

    const bool hasSlab = scene.surfaceKind == slabSurface;
    const auto area = hasSlab ? getSlabArea (layout) : Rectangle<double> (layout.width, layout.height);
    const auto thickness = jlimit (0.2, 20.0, scene.thicknessMM);
    const auto bottom = hasSlab ? slabThicknessMM : 0, top = bottom + thickness;
    const auto pixelsPerMm = jlimit (
        2.0, 14.0, framing.getUsableWidth() * 1.3 * width / jmax (pictureAspect * area.getHeight(), area.getWidth()));

    auto prepared = std::make_shared<Prepared>();
    prepared->productScene = std::make_unique<State>();
    auto& state = *prepared->productScene;

    for (size_t i = 0; i < turned.pieces.size(); ++i)
    {
        const auto transform = turned.transforms[i].translated (layout.positions[i].toFloat());
        state.pieces.emplace_back (makeMovedRaster (*turned.pieces[i], transform, pixelsPerMm, workers), bottom, top);
    }

    if (hasSlab)
        addSlab (state, area, pixelsPerMm, workers);

    state.solids = { state.pieces.data(), state.pieces.size() };
    setUpRoom (state, scene, framing);
    state.centreX = area.getCentreX();
    state.centreY = area.getCentreY();
    state.extent = jmax (area.getWidth(), area.getHeight());
    state.camera =
        placeCamera (framing, { { area.getX(), area.getY(), 0 }, { area.getRight(), area.getBottom(), top } }, width);
    state.samplesPerAxis = jlimit (1, 16, samplesPerAxis);

    if (state.wallOn)
        state.wallY = jmin (findWallY (state.camera, framing.wallBand), -3 * thickness);

    return prepared;
}
}
