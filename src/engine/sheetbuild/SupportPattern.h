#pragma once

/** The ways in which automatic supports are planned; the numbers are those of project files. */
namespace SupportPattern
{
enum : int
{
    shortest = 0,

    // Straight bars from every shape to the frame
    oneHorizontal = 1,
    twoHorizontal = 2,
    fourSides = 3,
    oneVertical = 4,
    twoVertical = 5,
    formerFourSides = 6, // of older projects, read as fourSides

    // Straight bars from every piece to its neighbours
    eachOneHorizontal = 10,
    eachTwoHorizontal = 11,
    eachOneVertical = 12,
    eachTwoVertical = 13,
    eachBothWays = 14,

    stronger = 20,
    strong = 21,
    smart = 22
};

constexpr bool isDirectional (int pattern) { return pattern >= oneHorizontal && pattern <= twoVertical; }
constexpr bool isEachPiece (int pattern) { return pattern >= eachOneHorizontal && pattern <= eachBothWays; }
constexpr bool isStrong (int pattern) { return pattern == stronger || pattern == strong; }

/** These also support what hangs on a neck, so they have work to do on a sheet of one piece. */
constexpr bool tiesNecks (int pattern) { return isStrong (pattern) || pattern == smart; }

constexpr bool isKnown (int pattern)
{
    return pattern == shortest || isDirectional (pattern) || isEachPiece (pattern) || tiesNecks (pattern);
}
}
