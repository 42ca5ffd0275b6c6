#pragma once

#include "framework/core/toolkit.h"

/** The one OpenGL ES 2.0 context of the process, on a tiny surface that is never shown. GL code runs between useContext
    and releaseContext, best through a ScopedGLContext. The context belongs to one thread at a time.

    Where it cannot be made, the brackets only count and GL calls do nothing. */
class SxGpuOpenGLESContext
{
public:
    static SxGpuOpenGLESContext& getInstance();

    void useContext();
    void releaseContext();

    /** Takes the context from the calling thread, however deep its brackets are, so that another one can have it. */
    void resetContext();

    /** The EGL context, made on first use; null when that failed once. */
    void* createEglContext();

private:
    SxGpuOpenGLESContext() = default;
    bool makeEglContext();

    void* display = nullptr;
    void* surface = nullptr;
    void* context = nullptr;
    int nestingCount = 0;
    bool failed = false;
};

/** Holds the context for a scope. */
class ScopedGLContext
{
public:
    ScopedGLContext() { SxGpuOpenGLESContext::getInstance().useContext(); }
    ~ScopedGLContext() { SxGpuOpenGLESContext::getInstance().releaseContext(); }

private:
    JUCE_DECLARE_NON_COPYABLE (ScopedGLContext)
};

/** The longest texture side that the context accepts, at least 2048. Asked once, at the first call. */
int getMaxTextureSize();
