#include "dormant/gpu/maths/Matrices.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace vecmath
{
namespace
{
constexpr Mat3 identity3 { 1, 0, 0, 0, 1, 0, 0, 0, 1 };
constexpr Mat4 identity4 { 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1 };

template <int size, class Element>
auto makeMatrix (Element element)
{
    std::array<float, size * size> m;

    for (int i = 0; i < size * size; ++i)
        m[i] = element (i % size, i / size);

    return m;
}

template <int size, class Matrix>
Matrix transposed (const Matrix& m)
{
    return makeMatrix<size> ([&] (int row, int column) { return m[column + size * row]; });
}

template <int size, class Matrix>
Matrix product (const Matrix& a, const Matrix& b)
{
    return makeMatrix<size> (
        [&] (int row, int column)
        {
            float sum = 0;

            for (int k = 0; k < size; ++k)
                sum += a[row + size * k] * b[k + size * column];

            return sum;
        });
}

Vec4 getColumn (const Mat4& m, int c) { return { m[4 * c], m[4 * c + 1], m[4 * c + 2], m[4 * c + 3] }; }

Vec4 transformed (Vec4 v, const Mat4& m)
{
    return getColumn (m, 0) * v.x + getColumn (m, 1) * v.y + getColumn (m, 2) * v.z + getColumn (m, 3) * v.w;
}

/** The largest element whose row and column have held no pivot yet; the last of equals. */
std::pair<int, int> findPivot (const Mat4& m, const std::array<bool, 4>& used)
{
    std::pair<int, int> pivot;
    float largest = 0;

    for (int row = 0; row < 4; ++row)
    {
        for (int column = 0; column < 4; ++column)
        {
            if (! used[row] && ! used[column] && std::abs (m[row + 4 * column]) >= largest)
            {
                largest = std::abs (m[row + 4 * column]);
                pivot = { row, column };
            }
        }
    }

    return pivot;
}

/** Clears the pivot's column, which then serves as that of the inverse. */
void eliminate (Mat4& a, Mat4& b, int pivot)
{
    const auto reciprocal = 1 / std::exchange (a[5 * pivot], 1.0f);

    for (auto* m : { &a, &b })
        for (int column = 0; column < 4; ++column)
            (*m)[pivot + 4 * column] *= reciprocal;

    for (int row = 0; row < 4; ++row)
    {
        if (row == pivot)
            continue;

        const auto factor = std::exchange (a[row + 4 * pivot], 0.0f);

        for (auto* m : { &a, &b })
            for (int column = 0; column < 4; ++column)
                (*m)[row + 4 * column] -= factor * (*m)[pivot + 4 * column];
    }
}
} // namespace

// 3 x 3

Mat3* mat3FromArray (Mat3* out, const float* nine)
{
    return put (out, makeMatrix<3> ([=] (int r, int c) { return nine[r + 3 * c]; }));
}
Mat3* mat3Identity (Mat3* out) { return put (out, identity3); }
bool mat3IsIdentity (const Mat3& m) { return std::memcmp (m.data(), identity3.data(), sizeof (m)) == 0; }
bool mat3AreEqual (const Mat3& a, const Mat3& b)
{
    return &a == &b || std::equal (a.begin(), a.end(), b.begin(), almostEqual);
}
Mat3* mat3Transpose (Mat3* out, const Mat3& m) { return put (out, transposed<3> (m)); }
Mat3* mat3Multiply (Mat3* out, const Mat3& a, const Mat3& b) { return put (out, product<3> (a, b)); }

float mat3Determinant (const Mat3& m)
{
    return m[0] * m[4] * m[8] + m[1] * m[5] * m[6] + m[2] * m[3] * m[7]
           - (m[2] * m[4] * m[6] + m[0] * m[5] * m[7] + m[1] * m[3] * m[8]);
}

Mat3* mat3Adjugate (Mat3* out, const Mat3& m)
{
    const auto at = [&m] (int row, int column) { return m[row % 3 + 3 * (column % 3)]; };
    return put (
        out, makeMatrix<3> ([&] (int r, int c)
                            { return at (c + 1, r + 1) * at (c + 2, r + 2) - at (c + 1, r + 2) * at (c + 2, r + 1); }));
}

Mat3* mat3Inverse (Mat3* out, float determinant, const Mat3& m)
{
    return determinant == 0 ? nullptr : mat3ScalarMultiply (out, *mat3Adjugate (out, m), (float) (1.0 / determinant));
}

Mat3* mat3ScalarMultiply (Mat3* out, const Mat3& m, float factor)
{
    return put (out, makeMatrix<3> ([&] (int r, int c) { return m[r + 3 * c] * factor; }));
}

Mat3* mat3RotationX (Mat3* out, float angle)
{
    const auto c = std::cos (angle), s = std::sin (angle);
    return put (out, { 1, 0, 0, 0, c, s, 0, -s, c });
}

Mat3* mat3RotationY (Mat3* out, float angle)
{
    const auto c = std::cos (angle), s = std::sin (angle);
    return put (out, { c, 0, -s, 0, 1, 0, s, 0, c });
}

Mat3* mat3Rotation2D (Mat3* out, float angle)
{
    const auto c = std::cos (angle), s = std::sin (angle);
    return put (out, { c, s, 0, -s, c, 0, 0, 0, 1 });
}

Mat3* mat3RotationZ (Mat3* out, float angle) { return mat3Rotation2D (out, -angle); }
Mat3* mat3Scaling2D (Mat3* out, float x, float y) { return put (out, { x, 0, 0, 0, y, 0, 0, 0, 1 }); }
Mat3* mat3Translation2D (Mat3* out, float x, float y) { return put (out, { 1, 0, 0, 0, 1, 0, x, y, 1 }); }

Mat3* mat3RotationAxisAngle (Mat3* out, Vec3 axis, float angle)
{
    const auto c = std::cos (angle), s = std::sin (angle), t = 1 - c;
    const auto [x, y, z] = axis;

    return put (out, { x * x * t + c, x * y * t + z * s, x * z * t - y * s, //
                       x * y * t - z * s, y * y * t + c, y * z * t + x * s, //
                       x * z * t + y * s, y * z * t - x * s, z * z * t + c });
}

// 4 x 4

Mat4* mat4FromArray (Mat4* out, const float* sixteen)
{
    return put (out, makeMatrix<4> ([=] (int r, int c) { return sixteen[r + 4 * c]; }));
}
Mat4* mat4Identity (Mat4* out) { return put (out, identity4); }
bool mat4IsIdentity (const Mat4& m) { return std::memcmp (m.data(), identity4.data(), sizeof (m)) == 0; }
bool mat4AreEqual (const Mat4& a, const Mat4& b) { return std::equal (a.begin(), a.end(), b.begin(), almostEqual); }
Mat4* mat4Transpose (Mat4* out, const Mat4& m) { return put (out, transposed<4> (m)); }
Mat4* mat4Multiply (Mat4* out, const Mat4& a, const Mat4& b) { return put (out, product<4> (a, b)); }

float mat4GetElement (const Mat4& m, int row, int column) { return m[row + 4 * column]; }
void mat4SetElement (Mat4& m, int row, int column, float value) { m[row + 4 * column] = value; }

void mat4SwapElements (Mat4& m, int row1, int column1, int row2, int column2)
{
    std::swap (m[row1 + 4 * column1], m[row2 + 4 * column2]);
}

bool mat4GaussJordan (Mat4& a, Mat4& b)
{
    std::array<bool, 4> used {};
    std::array<std::pair<int, int>, 4> pivots;

    for (auto& pivot : pivots)
    {
        const auto [row, column] = pivot = findPivot (a, used);
        used[column] = true;

        for (auto* m : { &a, &b })
            for (int k = 0; k < 4; ++k)
                mat4SwapElements (*m, row, k, column, k);

        if (a[5 * column] == 0)
            return false;

        eliminate (a, b, column);
    }

    for (int i = 4; --i >= 0;)
        for (int row = 0; row < 4; ++row)
            mat4SwapElements (a, row, pivots[i].first, row, pivots[i].second);

    return true;
}

Mat4* mat4Inverse (Mat4* out, const Mat4& m)
{
    auto inverse = m, unused = identity4;
    return mat4GaussJordan (inverse, unused) ? put (out, inverse) : nullptr;
}

Mat4* mat4FromRotationTranslation (Mat4* out, const Mat3& r, Vec3 t)
{
    return put (out, { r[0], r[1], r[2], 0, r[3], r[4], r[5], 0, r[6], r[7], r[8], 0, t.x, t.y, t.z, 1 });
}

Mat4* mat4RotationX (Mat4* out, float angle)
{
    Mat3 rotation;
    return mat4FromRotationTranslation (out, *mat3RotationX (&rotation, angle), {});
}

Mat4* mat4RotationY (Mat4* out, float angle)
{
    Mat3 rotation;
    return mat4FromRotationTranslation (out, *mat3RotationY (&rotation, angle), {});
}

Mat4* mat4RotationZ (Mat4* out, float angle)
{
    Mat3 rotation;
    return mat4FromRotationTranslation (out, *mat3Rotation2D (&rotation, angle), {});
}

Mat4* mat4RotationAxisAngle (Mat4* out, Vec3 axis, float angle)
{
    Mat3 rotation;
    return mat4FromRotationTranslation (out, *mat3RotationAxisAngle (&rotation, unit (axis), angle), {});
}

Mat4* mat4FromAngles (Mat4* out, float pitch, float yaw, float roll)
{
    const double cp = std::cos ((double) pitch), sp = std::sin ((double) pitch);
    const double cr = std::cos ((double) roll), sr = std::sin ((double) roll);
    const double sy = std::sin ((double) yaw), cy = (float) std::cos ((double) yaw);
    const double sysp = (float) (sy * sp), sycp = (float) (sy * cp);

    const double rows[3][3] = { { cy * cr, cy * sr, -sy },
                                { sysp * cr - sr * cp, sysp * sr + cr * cp, sp * cy },
                                { sycp * cr + sr * sp, sycp * sr - cr * sp, cp * cy } };

    return mat4FromRotationTranslation (out, makeMatrix<3> ([&] (int r, int c) { return (float) rows[r][c]; }), {});
}

Mat4* mat4Scaling (Mat4* out, float x, float y, float z)
{
    return mat4FromRotationTranslation (out, { x, 0, 0, 0, y, 0, 0, 0, z }, {});
}
Mat4* mat4Translation (Mat4* out, float x, float y, float z)
{
    return mat4FromRotationTranslation (out, identity3, { x, y, z });
}

Mat4* mat4OrthographicProjection (Mat4* out, float left, float right, float bottom, float top, float zNear, float zFar)
{
    const auto width = right - left, height = top - bottom, depth = zFar - zNear;
    return mat4FromRotationTranslation (out, { 2 / width, 0, 0, 0, 2 / height, 0, 0, 0, -2 / depth },
                                        { -(right + left) / width, -(top + bottom) / height, -(zFar + zNear) / depth });
}

Mat4* mat4PerspectiveProjection (Mat4* out, float fovYDegrees, float aspect, float zNear, float zFar)
{
    const double halfAngle = degreesToRadians (fovYDegrees * 0.5f);
    const auto sine = (float) std::sin (halfAngle), depth = zFar - zNear;

    if (depth == 0 || sine == 0 || aspect == 0)
        return nullptr;

    const auto cotangent = (float) (std::cos (halfAngle) / sine);
    return put (out, { cotangent / aspect, 0, 0, 0, 0, cotangent, 0, 0, 0, 0, -(zNear + zFar) / depth, -1, 0, 0,
                       -2 * zNear * zFar / depth, 0 });
}

Mat4* mat4LookAt (Mat4* out, Vec3 eye, Vec3 centre, Vec3 up)
{
    const auto f = unit (centre - eye), s = unit (cross (f, unit (up))), u = cross (s, f);
    return mat4FromRotationTranslation (out, { s.x, u.x, -f.x, s.y, u.y, -f.y, s.z, u.z, -f.z },
                                        { -vec3Dot (s, eye), -vec3Dot (u, eye), vec3Dot (f, eye) });
}

Mat3* mat4ExtractRotation (Mat3* out, const Mat4& m)
{
    return put (out, makeMatrix<3> ([&] (int r, int c) { return m[r + 4 * c]; }));
}
Vec3* mat4RightVector (Vec3* out, const Mat4& m) { return vec3Normalize (out, getColumn (m, 0).xyz()); }
Vec3* mat4UpVector (Vec3* out, const Mat4& m) { return vec3Normalize (out, getColumn (m, 1).xyz()); }
Vec3* mat4ForwardVector (Vec3* out, const Mat4& m) { return vec3Normalize (out, getColumn (m, 2).xyz()); }

// Vectors through matrices

Vec2* vec2Transform (Vec2* out, Vec2 v, const Mat3& m)
{
    return put (out, { v.x * m[0] + v.y * m[3] + m[6], v.x * m[1] + v.y * m[4] + m[7] });
}

Vec4* vec4Transform (Vec4* out, Vec4 v, const Mat4& m) { return put (out, transformed (v, m)); }
Vec3* vec3Transform (Vec3* out, Vec3 v, const Mat4& m)
{
    return put (out, transformed ({ v.x, v.y, v.z, 1 }, m).xyz());
}
Vec3* vec3TransformNormal (Vec3* out, Vec3 v, const Mat4& m)
{
    return put (out, transformed ({ v.x, v.y, v.z, 0 }, m).xyz());
}

Vec3* vec3TransformCoord (Vec3* out, Vec3 v, const Mat4& m)
{
    const auto r = transformed ({ v.x, v.y, v.z, 1 }, m);
    return put (out, { r.x / r.w, r.y / r.w, r.z / r.w });
}

Vec4* vec4TransformArray (Vec4* out, int outStride, const Vec4* vectors, int stride, const Mat4& m, int count)
{
    for (int i = 0; i < count; ++i)
        out[i * outStride] = transformed (vectors[i * stride], m);

    return out;
}

Vec3* vec3UnrotateDirection (Vec3* out, Vec3 v, const Mat4& m)
{
    return vec3TransformNormal (out, v, transposed<4> (m));
}

Vec3* vec3InverseTransform (Vec3* out, Vec3 v, const Mat4& m)
{
    return vec3UnrotateDirection (out, v - getColumn (m, 3).xyz(), m);
}
} // namespace vecmath
