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

    /** False on a thread that did not get the context: there is none, or another thread holds it. */
    bool isCurrent() const;

    /** The EGL context, made on first use; null when that failed once. */
    void* createEglContext();

private:
    friend class ScopedGLContext;

    SxGpuOpenGLESContext() = default;
    bool makeEglContext();

    void* display = nullptr;
    void* surface = nullptr;
    void* context = nullptr;
    int nestingCount = 0;
    bool failed = false;
};

/** Holds the context for a scope. Brackets that were opened inside it and never closed end with it. */
class ScopedGLContext
{
public:
    ScopedGLContext();
    ~ScopedGLContext();

    bool isCurrent() const { return SxGpuOpenGLESContext::getInstance().isCurrent(); }

private:
    const int countOnEntry;

    JUCE_DECLARE_NON_COPYABLE (ScopedGLContext)
};

/** Set where the context is one of desktop OpenGL, whose shaders know no precision qualifiers. */
inline bool useDesktopOpenGL = false;

/** The longest texture side that the context accepts, at least 2048; just that on a thread without the context, until
    another one has asked. */
int getMaxTextureSize();
