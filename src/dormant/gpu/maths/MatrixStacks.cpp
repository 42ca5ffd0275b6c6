#include "dormant/gpu/maths/MatrixStacks.h"

namespace vecmath
{
namespace
{
constexpr size_t firstCapacity = 30, furtherCapacity = 50;

std::array<Mat4Stack, 3> stacks;
Mat4Stack* current = nullptr; // null until they are made

Mat4Stack* findStack (int mode)
{
    matrixStackEnsureCreated();
    return mode >= modelViewStack && mode <= textureStack ? &stacks[(size_t) (mode - modelViewStack)] : nullptr;
}

Mat4Stack& getCurrent()
{
    matrixStackEnsureCreated();
    return *current;
}
} // namespace

void mat4StackCreate (Mat4Stack& stack)
{
    mat4StackRelease (stack);
    stack.reserve (firstCapacity);
}

void mat4StackPush (Mat4Stack& stack, Mat4 m)
{
    stack.push_back (m);

    if (stack.size() == stack.capacity())
        stack.reserve (stack.size() + furtherCapacity);
}

void mat4StackPop (Mat4Stack& stack)
{
    if (stack.size() > 1)
        stack.pop_back();
}

void mat4StackRelease (Mat4Stack& stack) { Mat4Stack().swap (stack); }

void matrixStackEnsureCreated()
{
    if (current != nullptr)
        return;

    for (auto& stack : stacks)
    {
        mat4StackCreate (stack);
        mat4Identity (&stack.emplace_back());
    }

    current = &stacks[0];
}

void matrixStackFreeAll()
{
    for (auto& stack : stacks)
        mat4StackRelease (stack);

    current = nullptr;
}

void matrixStackMode (int mode)
{
    if (auto* stack = findStack (mode))
        current = stack;
}

void matrixStackGet (int mode, Mat4* top)
{
    if (auto* stack = findStack (mode))
        *top = stack->back();
}

void matrixStackPush() { mat4StackPush (getCurrent(), getCurrent().back()); }
void matrixStackPop() { mat4StackPop (getCurrent()); }
void matrixStackLoadIdentity() { mat4Identity (&getCurrent().back()); }
void matrixStackLoad (const Mat4& m) { getCurrent().back() = m; }
void matrixStackMultiply (const Mat4& m) { mat4Multiply (&getCurrent().back(), getCurrent().back(), m); }

void matrixStackTranslate (float x, float y, float z)
{
    Mat4 m;
    matrixStackMultiply (*mat4Translation (&m, x, y, z));
}

void matrixStackRotate (float degrees, float x, float y, float z)
{
    Mat4 m;
    matrixStackMultiply (*mat4RotationAxisAngle (&m, { x, y, z }, degreesToRadians (degrees)));
}

void matrixStackScale (float x, float y, float z)
{
    Mat4 m;
    matrixStackMultiply (*mat4Scaling (&m, x, y, z));
}
} // namespace vecmath
