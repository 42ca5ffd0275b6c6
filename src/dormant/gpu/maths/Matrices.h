#pragma once

#include "dormant/gpu/maths/Vectors.h"

#include <array>

namespace vecmath
{
// Both are stored column by column. In a product the second factor acts on a vector first.
using Mat3 = std::array<float, 9>;
using Mat4 = std::array<float, 16>;

Mat3* mat3FromArray (Mat3* out, const float* nine);
inline Mat3* mat3Assign (Mat3* out, const Mat3& m) { return put (out, m); }
Mat3* mat3Identity (Mat3* out);
bool mat3IsIdentity (const Mat3&); // to the bit
bool mat3AreEqual (const Mat3&, const Mat3&);
Mat3* mat3Transpose (Mat3* out, const Mat3&);
float mat3Determinant (const Mat3&);
Mat3* mat3Adjugate (Mat3* out, const Mat3&);
Mat3* mat3Inverse (Mat3* out, float determinant, const Mat3&); // null for a determinant of 0
Mat3* mat3Multiply (Mat3* out, const Mat3& a, const Mat3& b);
Mat3* mat3ScalarMultiply (Mat3* out, const Mat3&, float factor);

// Rotations turn counter-clockwise, seen from the positive end of their axis; mat3RotationZ alone turns the other way.
Mat3* mat3RotationX (Mat3* out, float angle);
Mat3* mat3RotationY (Mat3* out, float angle);
Mat3* mat3RotationZ (Mat3* out, float angle);
Mat3* mat3Rotation2D (Mat3* out, float angle);
Mat3* mat3RotationAxisAngle (Mat3* out, Vec3 unitAxis, float angle);
Mat3* mat3Scaling2D (Mat3* out, float x, float y);
Mat3* mat3Translation2D (Mat3* out, float x, float y);

Mat4* mat4FromArray (Mat4* out, const float* sixteen);
inline Mat4* mat4Assign (Mat4* out, const Mat4& m) { return put (out, m); }
Mat4* mat4Identity (Mat4* out);
bool mat4IsIdentity (const Mat4&); // to the bit
bool mat4AreEqual (const Mat4&, const Mat4&);
Mat4* mat4Transpose (Mat4* out, const Mat4&);
Mat4* mat4Multiply (Mat4* out, const Mat4& a, const Mat4& b);
Mat4* mat4Inverse (Mat4* out, const Mat4&); // null for a singular matrix

float mat4GetElement (const Mat4&, int row, int column);
void mat4SetElement (Mat4&, int row, int column, float value);
void mat4SwapElements (Mat4&, int row1, int column1, int row2, int column2);

/** Replaces a by its inverse and b by that inverse times b; false, with both spoilt, when a is singular. */
bool mat4GaussJordan (Mat4& a, Mat4& b);

Mat4* mat4RotationX (Mat4* out, float angle);
Mat4* mat4RotationY (Mat4* out, float angle);
Mat4* mat4RotationZ (Mat4* out, float angle);
Mat4* mat4RotationAxisAngle (Mat4* out, Vec3 axis, float angle);
Mat4* mat4FromAngles (Mat4* out, float pitch, float yaw, float roll);
Mat4* mat4FromRotationTranslation (Mat4* out, const Mat3& rotation, Vec3 translation);
Mat4* mat4Scaling (Mat4* out, float x, float y, float z);
Mat4* mat4Translation (Mat4* out, float x, float y, float z);
Mat4* mat4OrthographicProjection (Mat4* out, float left, float right, float bottom, float top, float zNear, float zFar);
Mat4* mat4LookAt (Mat4* out, Vec3 eye, Vec3 centre, Vec3 up);

/** Null for an angle, an aspect or a depth of 0. */
Mat4* mat4PerspectiveProjection (Mat4* out, float fovYDegrees, float aspect, float zNear, float zFar);

Mat3* mat4ExtractRotation (Mat3* out, const Mat4&);
Vec3* mat4RightVector (Vec3* out, const Mat4&);
Vec3* mat4UpVector (Vec3* out, const Mat4&);
Vec3* mat4ForwardVector (Vec3* out, const Mat4&);

Vec2* vec2Transform (Vec2* out, Vec2 point, const Mat3&);
Vec3* vec3Transform (Vec3* out, Vec3 point, const Mat4&);
Vec3* vec3TransformNormal (Vec3* out, Vec3 direction, const Mat4&);
Vec3* vec3TransformCoord (Vec3* out, Vec3 point, const Mat4&); // divided by w
Vec4* vec4Transform (Vec4* out, Vec4, const Mat4&);

/** The strides count vectors. */
Vec4* vec4TransformArray (Vec4* out, int outStride, const Vec4* vectors, int stride, const Mat4&, int count);

// Back through a matrix that only turns and moves.
Vec3* vec3InverseTransform (Vec3* out, Vec3 point, const Mat4&);
Vec3* vec3UnrotateDirection (Vec3* out, Vec3 direction, const Mat4&);
} // namespace vecmath
