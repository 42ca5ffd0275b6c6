#include "dormant/gpu/maths/MatrixStacks.h"
#include "dormant/gpu/maths/Quaternions.h"
#include "dormant/gpu/maths/Shapes.h"

#include <gtest/gtest.h>

// Inside the namespace, whose names hide the toolkit's.
namespace vecmath
{
namespace
{
constexpr float quarterTurn = 1.5707964f;

template <class Floats>
testing::AssertionResult near (const Floats* actual, const Floats& expected)
{
    std::array<float, sizeof (Floats) / sizeof (float)> a, b;
    std::memcpy (a.data(), actual, sizeof (Floats));
    std::memcpy (b.data(), &expected, sizeof (Floats));

    return std::equal (a.begin(), a.end(), b.begin(), [] (float x, float y) { return std::abs (x - y) < 5e-4f; })
               ? testing::AssertionSuccess()
               : testing::AssertionFailure() << testing::PrintToString (a);
}

Vec2 v2;
Vec3 v3;
Vec4 v4;
Mat3 m3, n3;
Mat4 m4, n4;
Quaternion q, r;
Plane plane;
} // namespace

TEST (Maths, vectors)
{
    EXPECT_EQ (mathSquare (mathMinFloat (3, 4)) + mathMaxFloat (3, 4), 13);
    EXPECT_NEAR (radiansToDegrees (degreesToRadians (90)), 90, 0.01);
    EXPECT_TRUE (vec2AreEqual ({ 1, 1 }, { 1.015f, 1 }) && ! vec4AreEqual ({ 1, 1, 1, 1 }, { 1, 1, 1, 1.015625f }));

    EXPECT_TRUE (near (vec2Scale (&v2, *vec2Set (&v2, 3, 4), 10), { 30, 40 }));
    EXPECT_TRUE (
        near (vec2Normalize (&v2, *vec2Subtract (&v2, *vec2Add (&v2, { 1, 2 }, { 3, 3 }), { 1, 1 })), { 0.6f, 0.8f }));
    EXPECT_TRUE (near (vec3Cross (&v3, *vec3Set (&v3, 1, 2, 3), { 4, 5, 6 }), { -3, 6, -3 }));
    EXPECT_TRUE (near (vec3Subtract (&v3, *vec3Add (&v3, *vec3Scale (&v3, { 1, 2, 3 }, 2), { 1, 1, 1 }), { 0, 1, 2 }),
                       { 3, 4, 5 }));
    EXPECT_TRUE (near (vec3Assign (&v3, *vec3Zero (&v3)), {}));
    EXPECT_TRUE (near (vec4Scale (&v4, *vec4Set (&v4, 3, 0, 4, 0), 10), { 6, 0, 8, 0 }));
    EXPECT_TRUE (
        near (vec4Assign (&v4, *vec4Subtract (&v4, *vec4Add (&v4, { 1, 2, 3, 4 }, { 1, 1, 1, 1 }), { 0, 0, 0, 2 })),
              { 2, 3, 4, 3 }));
}

TEST (Maths, matricesOfThree)
{
    const float values[] = { 1, 0, 5, 2, 1, 6, 3, 4, 0 };
    EXPECT_EQ (mat3Determinant (*mat3FromArray (&m3, values)), 1);
    EXPECT_TRUE (near (mat3Inverse (&n3, 1, m3), { -24, 20, -5, 18, -15, 4, 5, -4, 1 }));
    mat3Multiply (&m3, m3, n3);
    EXPECT_TRUE (mat3AreEqual (m3, *mat3Identity (&n3)));
    EXPECT_EQ (mat3Inverse (&n3, 0, m3), nullptr);
    EXPECT_TRUE (mat3IsIdentity (*mat3Assign (&m3, n3)));
    m3[1] = -0.0f;
    EXPECT_FALSE (mat3IsIdentity (m3));

    mat3Multiply (&m3, *mat3Translation2D (&m3, 10, 20), *mat3Scaling2D (&n3, 2, 3));
    EXPECT_TRUE (near (vec2Transform (&v2, { 1, 1 }, m3), { 12, 23 }));
    EXPECT_TRUE (near (vec2Transform (&v2, { 1, 0 }, *mat3RotationZ (&m3, quarterTurn)), { 0, -1 }));
}

TEST (Maths, matricesOfFour)
{
    EXPECT_TRUE (near (vec3Transform (&v3, { 0, 1, 0 }, *mat4RotationX (&m4, quarterTurn)), { 0, 0, 1 }));
    EXPECT_TRUE (near (vec3Transform (&v3, { 0, 0, 1 }, *mat4RotationY (&m4, quarterTurn)), { 1, 0, 0 }));
    EXPECT_TRUE (near (mat4RightVector (&v3, *mat4RotationZ (&m4, quarterTurn)), { 0, 1, 0 }));
    EXPECT_TRUE (
        near (mat4UpVector (&v3, *mat4RotationAxisAngle (&m4, { 2, 2, 2 }, quarterTurn * 4 / 3)), { 0, 0, 1 }));
    EXPECT_TRUE (near (mat4ForwardVector (&v3, m4), { 1, 0, 0 }));

    // The three angles undo a turn about x, then y, then z.
    mat4Multiply (&n4, *mat4RotationZ (&n4, 0.7f), *mat4RotationY (&m4, 0.5f));
    mat4Multiply (&n4, n4, *mat4RotationX (&m4, 0.3f));
    EXPECT_TRUE (near (mat4FromAngles (&m4, 0.3f, 0.5f, 0.7f), *mat4Transpose (&n4, n4)));

    const float values[] = { 0, 2, 0, 1, 3, 0, 1, 0, 0, 1, 0, 4, 1, 0, 5, 2 };
    mat4Inverse (&n4, *mat4FromArray (&m4, values));
    mat4Multiply (&n4, m4, n4);
    EXPECT_TRUE (near (&n4, *mat4Identity (&m4)));
    mat4SetElement (m4, 2, 2, 0);
    EXPECT_EQ (mat4Inverse (mat4Identity (&n4), m4), nullptr);
    EXPECT_TRUE (mat4IsIdentity (n4) && ! mat4AreEqual (m4, n4));
    EXPECT_EQ (mat4GetElement (*mat4Assign (&n4, *mat4Translation (&m4, 1, 2, 3)), 1, 3), 2);

    const Vec4 points[] = { { 1, 1, 1, 1 }, {}, { 0, 0, 0, 2 } };
    Vec4 moved[2];
    EXPECT_TRUE (near (vec4TransformArray (moved, 1, points, 2, m4, 2) + 1, { 2, 4, 6, 2 }));
    EXPECT_TRUE (near (vec4Transform (&v4, points[0], m4), { 2, 3, 4, 1 }));
}

TEST (Maths, cameras)
{
    mat4LookAt (&m4, { 5, 0, 0 }, {}, { 0, 0, 2 });
    EXPECT_TRUE (near (vec3Transform (&v3, { 0, 1, 2 }, m4), { 1, 2, -5 }));
    EXPECT_TRUE (near (vec3InverseTransform (&v3, v3, m4), { 0, 1, 2 }));

    EXPECT_EQ (mat4PerspectiveProjection (&m4, 90, 2, 1, 1), nullptr);
    mat4PerspectiveProjection (&m4, 90, 2, 1, 3);
    EXPECT_TRUE (near (vec3TransformCoord (&v3, { 6, -3, -3 }, m4), { 1, -1, 1 }));
    EXPECT_TRUE (near (mat4ExtractPlane (&plane, m4, 3), { 0, -0.7071f, -0.7071f, 0 }));
    EXPECT_TRUE (near (mat4ExtractPlane (&plane, m4, 4), { 0, 0, -1, -1 }));
    EXPECT_TRUE (
        near (vec3Transform (&v3, { 10, 2, -5 }, *mat4OrthographicProjection (&m4, 0, 10, 2, 4, 1, 5)), { 1, -1, 1 }));
}

TEST (Maths, quaternionsAgreeWithMatrices)
{
    // A small turn, and turns near a half about each axis.
    for (auto [axis, angle] : { std::pair (Vec3 { 0.6f, 0, 0.8f }, 0.9f),
                                { { 0.8f, 0.6f, 0 }, 3.1f },
                                { { 0, 0.8f, 0.6f }, 3.1f },
                                { { 0.6f, 0, 0.8f }, 3.1f } })
    {
        quaternionFromAxisAngle (&q, axis, angle);
        EXPECT_TRUE (near (mat4FromQuaternion (&m4, q), *mat4RotationAxisAngle (&n4, axis, angle)));
        EXPECT_TRUE (near (mat3FromQuaternion (&m3, &q), *mat3RotationAxisAngle (&n3, axis, -angle)));

        Vec3 turned;
        EXPECT_TRUE (
            near (quaternionRotateVec3 (&turned, q, { 1, 2, 3 }), *vec3TransformNormal (&v3, { 1, 2, 3 }, m4)));

        float found = 0;
        mat4ToAxisAngle (m4, &v3, &found);
        EXPECT_TRUE (near (&v3, axis));
        EXPECT_NEAR (found, angle, 1e-3);
        EXPECT_TRUE (near (quaternionMultiply (&r, q, *quaternionInverse (&r, q)), { 0, 0, 0, 1 }));
    }

    EXPECT_TRUE (near (quaternionFromYawPitchRoll (&q, 90, 90, 0), { 0.5f, 0.5f, -0.5f, 0.5f }));
    EXPECT_TRUE (
        near (quaternionAdd (&q, *quaternionScale (&q, q, 2), *quaternionAssign (&r, { 0, 0, 1, 0 })), { 1, 1, 0, 1 }));
    EXPECT_EQ (quaternionLengthSq (*quaternionInverse (&q, { 0, 0, 0, 1.0f / 128 })), 0);
    EXPECT_EQ (quaternionFromMat3 (&q, nullptr), nullptr);
}

TEST (Maths, rotationsBetweenAndAlongside)
{
    EXPECT_TRUE (near (quaternionBetweenVectors (&q, { 2, 0, 0 }, { 0, 3, 0 }, {}), { 0, 0, 0.7071f, 0.7071f }));
    EXPECT_TRUE (near (quaternionSlerp (&r, *quaternionIdentity (&r), q, 1.0f / 3), { 0, 0, 0.2588f, 0.9659f }));
    EXPECT_TRUE (near (quaternionSlerp (&r, { 0, 0, 0, 1 }, { 0, 0, 1e-4f, 1 }, 0.5f), { 0, 0, 0, 1 }));
    EXPECT_TRUE (near (quaternionSlerp (&r, { 0, 0, 0, 1 }, { 0, 0, 0, -1 }, 0.5f), { 0, 0, 0, 1 }));
    EXPECT_TRUE (near (quaternionBetweenVectors (&q, { 0, 1, 0 }, { 0, -1, 0 }, {}), { 0, 0, 1, 0 }));
    EXPECT_TRUE (near (quaternionBetweenVectors (&q, { 0, 1, 0 }, { 0, -1, 0 }, { 0, 0, 2 }), { 0, 0, 2, 0 }));
    EXPECT_TRUE (quaternionIsIdentity (*quaternionBetweenVectors (&q, { 0, 1, 0 }, { 0, 2, 0 }, {})));
}

TEST (Maths, planesRaysAndBoxes)
{
    EXPECT_TRUE (near (planeFromPoints (&plane, { 0, 0, 2 }, { 3, 0, 2 }, { 0, 3, 2 }), { 0, 0, 1, -2 }));
    EXPECT_EQ (planeDotDirection (plane, { 1, 1, 5 }), 5);

    for (auto [z, side] :
         { std::pair (2.002f, PlaneSide::InFront), { 2.0005f, PlaneSide::OnPlane }, { 1.0f, PlaneSide::Behind } })
        EXPECT_EQ (planeSideOf (plane, { 7, 7, z }), side);

    Ray2 ray;
    Vec2 normal;
    EXPECT_TRUE (ray2HitsSegment (*ray2Set (&ray, 0, 0, 1, 0), { 1.01f, -1 }, { 1.01f, 1 }, &v2));
    EXPECT_FALSE (ray2HitsSegment (ray, { 1.02f, -1 }, { 1.02f, 1 }, &v2));
    EXPECT_FALSE (ray2HitsSegment (ray, { 0, 0 }, { 1, 0 }, &v2));
    ASSERT_TRUE (ray2HitsTriangle ({ { 0, 1 }, { 10, 0 } }, { 6, 0 }, { 2, 4 }, { 2, 0 }, &v2, &normal));
    EXPECT_TRUE (near (&v2, { 2, 1 }) && near (&normal, { 1, 0 }));

    Aabb box;
    EXPECT_TRUE (aabbContainsPoint ({ 1, 2, 0 }, *aabbAssign (&box, { {}, { 1, 2, 3 } })));
    EXPECT_FALSE (aabbContainsPoint ({ 1, 2, NAN }, box));
}

TEST (Maths, matrixStacks)
{
    matrixStackTranslate (1, 0, 0);

    for (int i = 0; i < 100; ++i)
        matrixStackPush();

    matrixStackRotate (90, 0, 0, 1);
    matrixStackScale (2, 2, 2);
    matrixStackMode (projectionStack);
    matrixStackMode (0x1703);
    matrixStackLoad (*mat4Scaling (&m4, 5, 5, 5));
    matrixStackGet (modelViewStack, &m4);
    EXPECT_TRUE (near (vec3Transform (&v3, { 1, 0, 0 }, m4), { 1, 2, 0 }));

    matrixStackLoadIdentity();
    matrixStackMode (modelViewStack);

    for (int i = 0; i < 101; ++i)
        matrixStackPop();

    matrixStackGet (modelViewStack, &m4);
    EXPECT_EQ (m4, *mat4Translation (&n4, 1, 0, 0));
    matrixStackFreeAll();
    matrixStackGet (modelViewStack, &m4);
    EXPECT_TRUE (mat4IsIdentity (m4));
}
} // namespace vecmath
