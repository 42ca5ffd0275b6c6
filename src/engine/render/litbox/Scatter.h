#pragma once

#include "engine/render/AssemblyScene.h"
#include "engine/render/litbox/LitBoxState.h"

// Things that lie on the table where the camera sees them. The camera has to be in place.

namespace KelvaneAssemblyRender
{
/** Curled shavings and chips, mostly in two piles. */
void scatterShavings (LitBoxState&, int seed);

/** The leftovers that have a thickness, as solids up to three high. */
void scatterOffcuts (LitBoxState&, const std::vector<KelvaneLeftoverPiece>&, int seed, double pixelsPerMm, double texel,
                     const Workers&);

/** The leftovers of paper, gently curled, and snippets in their colours. */
void scatterLeftovers (LitBoxState&, const std::vector<KelvaneLeftoverPiece>&, int seed, const Workers&);

/** Random numbers from 0 to below 1. The same seed gives the same picture only while the draws keep their order, so no
    expression holds two of them. */
class ScatterStream
{
public:
    ScatterStream (int seed, uint32 startSalt, uint32 stepSalt)
        : state (hashMix (((uint32) seed * goldenStep) ^ startSalt))
        , salt (stepSalt)
    {
    }

    double next() { return toUnit (state = hashMix ((state * goldenStep) ^ salt)); }
    double nextAngle() { return twoPi * next(); }
    double nextSign() { return next() < 0.5 ? -1 : 1; }

    /** Mostly small. */
    double nextProduct()
    {
        const auto first = next();
        return first * next();
    }

private:
    uint32 state, salt;
};

/** Nothing lies nearer to the backdrop, in millimetres. */
constexpr double backdropClearance = 30;

/** How many of something a table gets, from the number at scene scale 1. */
int scaleCount (int count, double sceneScale);

/** The vertices of a bent sheet. */
class VertexGrid
{
public:
    VertexGrid (int cellsAcross, int cellsDown);

    MeshVertex& at (int i, int j) { return vertices[(size_t) j * (size_t) (columns + 1) + (size_t) i]; }

    /** Works out the normals, then moves the sheet. */
    void finish (const Vec3& offset);

    void addCell (TriangleMesh&, int i, int j, const MeshMaterial&);

    const int columns, rows;

private:
    std::vector<MeshVertex> vertices;
};

/** A small flat polygon that lies tilted on the table. */
class Flake
{
public:
    /** Draws how it is turned and tilted. */
    Flake (ScatterStream&, double maxTilt);

    void addCorner (double angle, double radius, double aspect, double grain);

    /** @param place  under its middle, at the height of its lowest corner */
    void addTo (TriangleMesh&, const Vec3& place, const MeshMaterial&);

private:
    Vec3 normal;
    Tangents axes;
    std::vector<MeshVertex> corners;
};
}
