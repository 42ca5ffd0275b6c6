#include "engine/render/litbox/Scatter.h"

namespace KelvaneAssemblyRender
{
namespace
{
/** A place in the picture, from -1 to 1 each way. */
struct ScreenSpot
{
    double x, y, pileWeight;
};

struct Pile
{
    double x, y, spreadX, spreadY;
};

constexpr Pile rightPile { 0.84, 0.62, 0.13, 0.19 }, leftPile { -0.86, 0.68, 0.12, 0.17 };
constexpr double rightPileShare = 11.0 / 17;

/** Roughly a normal distribution, from four numbers of which one is drawn already. */
double drawDeviation (ScatterStream& stream, double sum)
{
    for (int i = 0; i < 3; ++i)
        sum += stream.next();

    return (sum - 2) * 1.73;
}

ScreenSpot drawScreenSpot (ScatterStream& stream, bool chips, double uniformShare)
{
    const auto choice = stream.next();
    const auto first = stream.next();

    if (choice >= uniformShare)
    {
        const auto& pile = (choice - uniformShare) / (1 - uniformShare) < rightPileShare ? rightPile : leftPile;
        const auto dx = drawDeviation (stream, first);
        const auto dy = drawDeviation (stream, stream.next());
        return { pile.x + dx * pile.spreadX, pile.y + dy * pile.spreadY, jmax (1 - (dx * dx + dy * dy) / 3.2, 0.0) };
    }

    auto x = first * 2.3 - 1.15;

    if (! chips) // shavings keep to the sides
        x = (x < 0 ? -1 : 1) * (std::abs (x) * 0.67 / 1.15 + 0.48);

    return { x, stream.next() * 0.95 + 0.12, 0 };
}

/** What a shaving or a chip is made of. */
struct Wood
{
    explicit Wood (ScatterStream& stream)
        : grain (400 * stream.next())
    {
        const auto mix = stream.next();
        const auto brightness = 0.88 + 0.22 * stream.next();
        material.colour = lerp (Rgb { 0.74, 0.57, 0.35 }, Rgb { 0.58, 0.40, 0.21 }, mix) * brightness;
    }

    double grain;
    MeshMaterial material;
};

/** A ribbon wound around an axis that lies nearly flat. The members are drawn in the order in which they stand. */
struct Coil
{
    ScatterStream& stream;
    const double radius = 2.6 + 4.6 * stream.next();
    const double width = 6 + 9 * stream.next();
    const double turns = 0.9 + 1.7 * stream.next();
    const double growth = (0.03 + 0.1 * stream.next()) * radius; // in each radian
    const double hand = stream.nextSign();
    const double drift = 0.1 * stream.next();
    const double lean = (stream.next() - 0.5) * 0.5;
    const double yaw = stream.nextAngle();
    const double pitch = (stream.next() - 0.5) * 0.45;
    const double startPhase = stream.nextAngle();
    const double swellPhase = stream.nextAngle();
    const double ripplePhase = stream.nextAngle();
    const double widthPhase = stream.nextAngle();
    const Wood wood { stream };

    double getReach() const { return 0.5 * width + twoPi * growth * turns + radius; }

    /** Along the ribbon and across it: an edge, the raised middle, the other edge. */
    VertexGrid makeRibbon() const
    {
        const Vec3 axis { std::cos (pitch) * std::cos (yaw), -std::sin (pitch), std::cos (pitch) * std::sin (yaw) };
        const auto side = safeNormalize (cross (LitBoxState::upwards, axis)), third = cross (axis, side);
        const auto n = jmax ((int) std::ceil (28 * turns), 8);
        VertexGrid ribbon (n, 2);

        for (int i = 0; i <= n; ++i)
        {
            const auto angle = twoPi * turns * i / n;
            const auto radiusHere = (1 + 0.1 * std::sin (0.9 * angle + swellPhase)) * (radius + angle * growth)
                                    + 0.05 * radius * std::sin (9 * angle + ripplePhase);
            const auto taper = smoothStep (clamp01 ((double) jmin (i, n - i) / n / 0.16)) * 0.88 + 0.12;
            const auto widthHere = width * (1 + 0.18 * std::sin (1.3 * angle + widthPhase)) * taper;
            const auto outwards = side * std::cos (angle + startPhase) + third * std::sin (angle + startPhase);

            for (int j = 0; j <= 2; ++j)
            {
                const auto across = j / 2.0 - 0.5;
                const auto radial = (across * lean + 1) * radiusHere + (j == 1 ? 0.04 * width : 0);
                const auto axial = 0.05 * width * std::sin (2 * j + 5 * angle + swellPhase) + across * widthHere
                                   + angle * (drift + 0.02) * width * hand;
                ribbon.at (i, j).position = outwards * radial + axis * axial;
                ribbon.at (i, j).grain = (float) (j * width * 0.5 + wood.grain);
            }
        }

        return ribbon;
    }
};

void addShaving (LitBoxState& state, ScatterStream& stream)
{
    const Coil coil { stream };
    const auto spot = state.pickTableSpot (stream, coil.getReach(), false, 0.14);

    if (! spot)
        return;

    const auto lift = spot->pileWeight * stream.next() * (9 * state.sceneScale + 5);
    auto ribbon = coil.makeRibbon();
    auto lowest = -farAway;

    for (int i = 0; i <= ribbon.columns; ++i)
        for (int j = 0; j <= ribbon.rows; ++j)
            lowest = jmax (lowest, ribbon.at (i, j).position.y);

    ribbon.finish (spot->point + LitBoxState::upwards * (0.05 + lift + lowest));

    for (int i = 0; i < ribbon.columns; ++i)
        for (int j = 0; j < ribbon.rows; ++j)
            ribbon.addCell (state.mesh, i, j, coil.wood.material);
}

void addChip (LitBoxState& state, ScatterStream& stream)
{
    const auto size = 3 * stream.nextProduct() + 1.2;
    const auto aspect = 0.35 + 0.65 * stream.next();
    Flake flake (stream, 0.35);
    const Wood wood (stream);
    const auto spot = state.pickTableSpot (stream, size, true, 0.45);

    if (! spot)
        return;

    const auto lift = spot->pileWeight * stream.next() * (6 * state.sceneScale + 3);

    for (int corner = 0; corner < 4; ++corner)
    {
        const auto angle = (corner + 0.25 + 0.5 * stream.next()) * pi / 2;
        flake.addCorner (angle, (0.6 + 0.4 * stream.next()) * size, aspect, wood.grain);
    }

    flake.addTo (state.mesh, spot->point + LitBoxState::upwards * (0.08 + lift), wood.material);
}
}

std::optional<LitBoxState::TableSpot> LitBoxState::pickTableSpot (ScatterStream& stream, double radius, bool chips,
                                                                  double uniformShare) const
{
    const auto margin = radius + 16;

    for (int attempt = 0; attempt < 14; ++attempt)
    {
        const auto spot = drawScreenSpot (stream, chips, uniformShare);
        const auto point = tablePointAt (spot.x, spot.y);

        if (! point || point->z <= backdropZ + backdropClearance
            || (point->z > -margin && ! isOutsideBoxFootprint (*point, margin)))
            continue;

        const bool inFrontOfBox = point->x > boxRect.xMin - 12 * sceneScale && point->x < boxRect.xMax + 12 * sceneScale
                                  && point->z >= boxRect.frontZ + margin && point->z < boxRect.frontZ + 85 * sceneScale;

        if (! inFrontOfBox || (chips && stream.next() < 0.3))
            return TableSpot { *point, spot.pileWeight };
    }

    return {};
}

void scatterShavings (LitBoxState& state, int seed)
{
    ScatterStream stream (seed, 0x4f792b53, 0xd7596ad2);

    for (auto i = scaleCount (72, state.sceneScale); --i >= 0;)
        addShaving (state, stream);

    for (auto i = scaleCount (150, state.sceneScale); --i >= 0;)
        addChip (state, stream);
}
}
