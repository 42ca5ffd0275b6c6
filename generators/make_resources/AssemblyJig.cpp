#include "AssemblyJig.h"

using Corner = std::array<float, 3>;

// Positive when the face is listed counter-clockwise as seen from outside.
static float turn (const std::array<Corner, 4>& c, const Corner& normal)
{
    float sum = 0;

    for (size_t i = 0; i < 3; ++i)
    {
        const auto j = (i + 1) % 3, k = (i + 2) % 3;
        sum += normal[i] * ((c[1][j] - c[0][j]) * (c[2][k] - c[0][k]) - (c[1][k] - c[0][k]) * (c[2][j] - c[0][j]));
    }

    return sum;
}

// The L is made of boxes on a common grid of planes, and only faces between full and empty cells are written, so the
// surface is closed and neighbouring triangles share their corners.
MemoryBlock makeAssemblyJig()
{
    constexpr float half = 75, innerCorner = -45, height = 43.5f, material = 3.1f;
    constexpr float stepHeight = material + 0.2f; // so that the front slides in although a print is rough

    // x and y: outer side, set-back corner, corner, arm end. The step is at the top, so that nothing overhangs.
    const std::array<float, 4> across { -half, innerCorner - material, innerCorner, half };
    const std::array<float, 3> up { 0, height - stepHeight, height };

    const auto full = [] (int x, int y, int z)
    {
        if (x < 0 || y < 0 || z < 0 || x > 2 || y > 2 || z > 1)
            return false;

        const int inner = z == 1 ? 1 : 2; // cells from here on lie inside the corner
        return x < inner || y < inner;
    };

    MemoryOutputStream triangles;
    int count = 0;

    const auto face = [&] (std::array<Corner, 4> corners, const Corner& normal)
    {
        if (turn (corners, normal) < 0)
            std::swap (corners[1], corners[3]);

        for (auto triangle : { std::array<int, 3> { 0, 1, 2 }, std::array<int, 3> { 0, 2, 3 } })
        {
            for (auto& point : { normal, corners[(size_t) triangle[0]], corners[(size_t) triangle[1]],
                                 corners[(size_t) triangle[2]] })
                for (auto value : point)
                    triangles.writeFloat (value);

            triangles.writeShort (0);
            ++count;
        }
    };

    for (int z = 0; z < 2; ++z)
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 3; ++x)
            {
                if (! full (x, y, z))
                    continue;

                const auto corner = [&] (int dx, int dy, int dz) {
                    return Corner { across[(size_t) (x + dx)], across[(size_t) (y + dy)], up[(size_t) (z + dz)] };
                };

                for (int side = 0; side < 2; ++side)
                {
                    const int step = side * 2 - 1;

                    if (! full (x + step, y, z))
                        face ({ corner (side, 0, 0), corner (side, 1, 0), corner (side, 1, 1), corner (side, 0, 1) },
                              { (float) step, 0, 0 });
                    if (! full (x, y + step, z))
                        face ({ corner (0, side, 0), corner (1, side, 0), corner (1, side, 1), corner (0, side, 1) },
                              { 0, (float) step, 0 });
                    if (! full (x, y, z + step))
                        face ({ corner (0, 0, side), corner (1, 0, side), corner (1, 1, side), corner (0, 1, side) },
                              { 0, 0, (float) step });
                }
            }

    MemoryOutputStream file;
    file.writeRepeatedByte (0, 80);
    file.writeInt (count);
    file << triangles.getMemoryBlock();
    return file.getMemoryBlock();
}
