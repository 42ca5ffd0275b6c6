#include "engine/render/Prepared.h"
#include "engine/render/geometry/ShownPieces.h"
#include "engine/render/litbox/LitBoxStudio.h"
#include "engine/render/litbox/Scatter.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr double boxAtScaleOneMM = 146;

/** Makes a wall fill its outline's bounds, with a light map on both long faces. */
void setUpWall (LitBoxState& state, PieceSolid& wall, double texel)
{
    wall.boxOnly = true;

    const auto along = wall.sideAlongX ? Vec3 { 1, 0, 0 } : Vec3 { 0, 1, 0 };
    const auto through = wall.sideAlongX ? Vec3 { 0, 1, 0 } : Vec3 { 1, 0, 0 };
    const auto size = wall.box.getSize();

    const auto addSide = [&] (const Vec3& corner, const Vec3& normal) {
        return state.addPatch (corner, along, { 0, 0, 1 }, normal, texel, dot (size, along), size.z);
    };

    wall.patchSideNeg = addSide (wall.box.min, -through);
    wall.patchSidePos = addSide (wall.box.min + through * dot (size, through), through);
}

void addBoxPieces (LitBoxState& state, const ShownPieces& shown, double pixelsPerMm, double texel,
                   const Workers& workers)
{
    state.pieces = shown.makeSolids (pixelsPerMm, workers);

    for (size_t i = 0; i < state.pieces.size(); ++i)
    {
        workers.throwIfCancelled();
        auto& solid = state.pieces[i];

        if (solid.flat)
        {
            setUpWall (state, solid, texel);
        }
        else
        {
            solid.patchFront = state.addFacePatch (solid, true, texel);
            solid.patchBack = state.addFacePatch (solid, false, texel);
        }
    }
}

void addTable (LitBoxState& state, const Image& wood, double texel)
{
    const auto& box = state.boxRect;
    const auto beside = 210 * state.sceneScale, behind = 70 * state.sceneScale, inFront = 330 * state.sceneScale;

    state.tablePatch =
        state.addPatch ({ box.xMin - beside, state.tableY, -behind }, { 1, 0, 0 }, { 0, 0, 1 }, LitBoxState::upwards,
                        texel, box.getWidth() + 2 * beside, box.frontZ + inFront + behind);
    state.patches.back().table = true;
    state.tableTexture = { wood, { 0.42, 0.36, 0.30 } };
}

/** Seen from the front; nothing without walls. */
std::optional<Rectangle<double>> findRoomBetweenWalls (const ShownPieces& shown)
{
    Rectangle<float> around;
    auto thinnest = farAway;

    for (const auto* piece : shown.pieces)
        if (piece->kind != flatPiece)
        {
            const auto bounds = piece->outline.getBounds();
            around = around.getUnion (bounds);
            thinnest = jmin<double> (thinnest, bounds.getWidth(), bounds.getHeight());
        }

    return thinnest < farAway ? std::optional (around.toDouble().reduced (thinnest)) : std::nullopt;
}

void takeSettings (LitBoxState& state, const KelvaneBoxScene& scene)
{
    state.innerLightSpread = std::pow (0.08, 1 - clamp01 (scene.innerShadowSoftness));
    state.shadowStrength = jlimit (0.0, 2.0, scene.shadowStrength);
    state.glowShadowWeight = (1 - square (1 - clamp01 (scene.tableGlow))) * clamp01 (scene.tableShadowStrength) * 0.9;

    const auto spread = clamp01 (scene.lightSpread);
    state.distanceExponent = spread < 0.5 ? 3.2 - 2.4 * spread : 2.0 - 2.8 * (spread - 0.5);
    state.cosineExponent = spread < 0.5 ? 1 : 1 - 1.3 * (spread - 0.5);
    state.ledBrightness = square (jlimit (0.0, 2.0, scene.lightBrightness));

    state.workbench = scene.inFrontScene == workbenchBackdrop;
    state.tableReflection = clamp01 (scene.tableReflection) * (state.workbench ? 0.25 : 1);

    if (state.workbench)
        state.glossRoughness = 0.16;
}

void groupSolids (LitBoxState& state)
{
    const auto numInBox = state.firstGroupCount >= 0 ? (size_t) state.firstGroupCount : state.pieces.size();
    state.boxGroup = { state.pieces.data(), numInBox };
    state.leftoverGroup = { state.pieces.data() + numInBox, state.pieces.size() - numInBox };
}
}

int LitBoxState::addPatch (const Vec3& origin, const Vec3& uAxis, const Vec3& vAxis, const Vec3& normal, double texel,
                           double lengthU, double lengthV)
{
    patches.push_back ({ origin, uAxis, vAxis, normal, texel });
    patches.back().allocate (lengthU, lengthV);
    return (int) patches.size() - 1;
}

int LitBoxState::addFacePatch (const PieceSolid& solid, bool front, double texel)
{
    const auto& raster = *solid.texture;
    const Vec3 corner { raster.originX, raster.originY, front ? solid.box.max.z : solid.box.min.z };
    const auto index = addPatch (solid.origin + solid.turnToWorld (corner), solid.turnToWorld ({ 1, 0, 0 }),
                                 solid.turnToWorld ({ 0, 1, 0 }), solid.turnToWorld ({ 0, 0, front ? 1.0 : -1.0 }),
                                 texel, raster.width / raster.pixelsPerMm, raster.height / raster.pixelsPerMm);
    auto& patch = patches.back();

    for (int row = 0; row < patch.rows; ++row)
        for (int column = 0; column < patch.columns; ++column)
            patch.coverage[patch.indexOf (column, row)] =
                raster.covers (Point<double> (column + 0.5, row + 0.5) * texel * raster.pixelsPerMm);

    return index;
}

std::shared_ptr<Prepared> prepareLitBox (const std::vector<KelvaneAssemblyPiece>& pieces, const KelvaneBoxScene& scene,
                                         int size, int samplesPerAxis, bool preview, const CancelCallback& cancelled)
{
    const ShownPieces shown (pieces);

    if (! shown.hasArea())
        return {};

    size = Camera::limitedSize (size);
    const Workers workers { cancelled };
    auto prepared = std::make_shared<Prepared>();
    prepared->litBox = std::make_unique<LitBoxState>();

    auto& state = *prepared->litBox;
    state.samplesPerAxis = jlimit (1, 16, samplesPerAxis);
    state.sceneScale = jmax (shown.getLongerSide() / boxAtScaleOneMM, 0.5);
    state.boxRect = { shown.bounds.getX(), shown.bounds.getY(), shown.bounds.getRight(), shown.bounds.getBottom(),
                      shown.top };
    state.tableY = state.boxRect.yMax;
    state.backdropZ = -260 * state.sceneScale;
    takeSettings (state, scene);

    if (preview)
        state.bounceSamples = 48;

    const auto pixelsPerMm = shown.getDensity (size);

    // Light maps that are finer than the pixels would take a small picture many times as long as the rest of it.
    const auto texel = jmax (state.sceneScale * 0.7 * (preview ? 2 : 1), shown.getPixelSizeMM (size));
    addBoxPieces (state, shown, pixelsPerMm, texel, workers);
    addTable (state, scene.tableTexture, 2 * texel);

    if (const auto inside = findRoomBetweenWalls (shown))
        placeLeds (state, scene, *inside);

    setUpStudio (state, scene, size);
    scatterOffcuts (state, scene.leftovers, scene.leftoverSeed, jmax (pixelsPerMm * 0.5, 2.0), 2 * texel, workers);

    if (state.workbench)
        scatterShavings (state, scene.leftoverSeed);

    scatterLeftovers (state, scene.leftovers, scene.leftoverSeed, workers);
    workers.throwIfCancelled();
    state.mesh.build();
    groupSolids (state);
    return prepared;
}
}
