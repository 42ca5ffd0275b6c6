#pragma once

#include "engine/render/basics/Camera.h"
#include "engine/render/basics/RenderBuffer.h"
#include "engine/render/basics/TableTexture.h"
#include "engine/render/geometry/SolidGroup.h"
#include "engine/render/geometry/TriangleMesh.h"
#include "engine/render/litbox/LightMapPatch.h"
#include "engine/render/litbox/Lights.h"

#include <optional>

namespace KelvaneAssemblyRender
{
class ScatterStream;

/** A box or a frame on a table in front of a backdrop, with its lights and what lies around it.

    Millimetres; x to the right, y down, z towards the viewer from the back of the box. A render first sets what is
    marked so below; after that everything is only read, by all workers at once. Lights are asked for points that have
    been moved off their surface already.
*/
struct LitBoxState
{
    /** The box seen from the front, and how far it reaches towards the viewer. */
    struct BoxRect
    {
        double xMin = 0, yMin = 0, xMax = 0, yMax = 0, frontZ = 0;

        double getWidth() const { return xMax - xMin; }
        double getHeight() const { return yMax - yMin; }
        Vec3 getMiddleOfFront() const { return { (xMin + xMax) / 2, (yMin + yMax) / 2, frontZ }; }
        bool contains (const Vec3& p) const
        {
            return p.x > xMin && p.x < xMax && p.y > yMin && p.y < yMax && p.z < frontZ + 0.5;
        }
    };

    struct TableSpot
    {
        Vec3 point;
        double pileWeight; // 1 in the middle of a pile, 0 outside
    };

    static constexpr Vec3 upwards { 0, -1, 0 };

    // Putting the scene together
    int addPatch (const Vec3& origin, const Vec3& uAxis, const Vec3& vAxis, const Vec3& normal, double texel,
                  double lengthU, double lengthV);

    /** A patch for the front or the back of a sheet, covered where the sheet is. */
    int addFacePatch (const PieceSolid&, bool front, double texel);

    void addLedRow (bool pucks, const Vec3& start, const Vec3& along, const Vec3& facing, double length, double height);

    /** The table where the picture shows it; -1 to 1 is the picture, to the right and downwards. */
    std::optional<Vec3> tablePointAt (double screenX, double screenY) const;

    bool isOutsideBoxFootprint (const Vec3& tablePoint, double margin) const;
    std::optional<TableSpot> pickTableSpot (ScatterStream&, double radius, bool chips, double uniformShare) const;

    // Rays
    SceneHit nearestHit (const Ray&) const;

    /** The two halves of nearestHit. */
    void hitPieces (const Ray&, SceneHit&) const;
    void hitSurroundings (const Ray&, SceneHit&) const;

    bool anyPieceBlocks (const Ray&, double tMax) const;
    bool meshBlocks (const Ray& ray, double tMax) const { return hasMesh && mesh.intersect (ray, tMax); }
    bool isBlocked (const Ray& ray, double tMax) const { return anyPieceBlocks (ray, tMax) || meshBlocks (ray, tMax); }
    bool rayMeetsInnerBounds (const Ray&, double tMax) const;

    // Surfaces
    Rgb surfaceColour (const SceneHit&) const;
    Rgb tableColour (double x, double z) const;

    // Lights
    /** The studio light or, for a piece inside the box, an inner one. Only pieces get shadows. */
    LightSample areaLightAt (const Vec3& point, const Vec3& normal, SamplePair, bool isPiece) const;

    /** With the box's shadow mirrored to its other side too. */
    Rgb studioLightOnTable (const Vec3& point, const Vec3& normal, SamplePair) const;

    LightSample ledLightAt (const Vec3& point, const Vec3& normal, const LedLight&, SamplePair) const;
    LightSample glowLightAt (const Vec3& point, const Vec3& normal, SamplePair) const;

    /** What a ray sees that meets nothing. */
    Rgb skyLight (const Vec3& direction) const { return ambientColour * (0.75 + 0.25 * std::max (-direction.y, 0.0)); }

    /** The rearmost candidate that reaches a good part of the table. */
    void chooseGlowLight();

    // Light maps
    /** Fills the patches with direct light and four bounces, and sets the exposure. */
    void bakeLightMaps (const Workers&);

    void bakeDirectRow (int patchIndex, int row);
    void bakeBounceRow (int patchIndex, int row, int pass, int numRays);
    Rgb gatherIndirect (const Vec3& point, const Vec3& normal, int numRays, uint32 seed, bool onTable) const;
    const LightMapPatch* patchFor (const SceneHit&) const;

    /** The light that leaves a point, from the light maps. */
    Rgb radianceAt (const SceneHit&) const;

    // The picture
    void renderRow (const PixelRun&) const;
    Rgb shadeRay (const Ray&, const PixelSampler&) const;
    Rgb shadeMesh (const SceneHit&, const Vec3& direction, const PixelSampler&) const;

    std::vector<PieceSolid> pieces; // those of the box, then the offcuts on the table
    int firstGroupCount = -1;       // how many belong to the box; -1 without offcuts
    SolidGroup boxGroup, leftoverGroup;
    Bounds innerBounds;   // around the offcuts
    TriangleMesh mesh;    // shavings and paper
    bool hasMesh = false; // set by the render, after the light maps
    BoxRect boxRect;
    double sceneScale = 1; // the room grows with the box

    double tableY = 0, backdropZ = 0;
    TableTexture tableTexture;
    double tableReflection = 1, glossRoughness = 0.06;
    Rgb backdropColour, ambientColour;
    bool workbench = false;
    double wallOriginX = 0, wallScaleX = 1, wallScaleY = 1; // fit the workshop's wall to the picture

    AreaLight studioLight;
    std::vector<AreaLight> innerLights; // near the camera's axis, so that the layers' shadows fall where they are seen
    double innerLightSpread = 1;        // a factor on their size
    double shadowStrength = 1;          // of their shadows, 0 to 2

    std::vector<LedLight> leds;
    std::vector<LedGroup> ledGroups;
    Rgb ledColour;
    double ledBrightness = 1, distanceExponent = 2, cosineExponent = 1;
    double exposure = 0; // a factor on all LEDs; set by the render

    std::vector<LedLight> glowCandidates; // for the light that falls out of the box onto the table
    LedLight glowLight;                   // set by the render
    bool hasGlowLight = false;            // set by the render
    double glowShadowWeight = 0;

    std::vector<LightMapPatch> patches; // their light is set by the render
    int tablePatch = -1;
    int bounceSamples = 96;

    Camera camera;
    int samplesPerAxis = 8;
    double outputExposure = 1;
};

Image renderLitBox (LitBoxState&, const Workers&);
}
