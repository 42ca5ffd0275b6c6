#pragma once

#include "dormant/gpu/maths/Matrices.h"

#include <vector>

namespace vecmath
{
/** The top is its last entry. */
using Mat4Stack = std::vector<Mat4>;

void mat4StackCreate (Mat4Stack&);
void mat4StackPush (Mat4Stack&, Mat4);
void mat4StackPop (Mat4Stack&); // the last one stays
void mat4StackRelease (Mat4Stack&);

// Three global stacks, for one thread, as the fixed pipeline of OpenGL had them. They are made at their first use, each
// with the identity in it; the operations work on the current one, which is the model-view stack at first.

constexpr int modelViewStack = 0x1700, projectionStack = 0x1701, textureStack = 0x1702;

void matrixStackEnsureCreated();
void matrixStackFreeAll();

// Both do nothing for a number that names no stack.
void matrixStackMode (int stack);
void matrixStackGet (int stack, Mat4* top);

void matrixStackPush();
void matrixStackPop();
void matrixStackLoadIdentity();
void matrixStackLoad (const Mat4&);

// The top is multiplied from the right.
void matrixStackMultiply (const Mat4&);
void matrixStackTranslate (float x, float y, float z);
void matrixStackRotate (float degrees, float x, float y, float z);
void matrixStackScale (float x, float y, float z);
} // namespace vecmath
