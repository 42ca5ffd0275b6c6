#pragma once

#include "framework/platform/SxGpuOpenGLESContext.h"

#include <GLES2/gl2.h>

/** Owns one GL object, or none. It takes the context by itself to delete it. */
template <void (*destroy) (GLuint)>
class GlHandle
{
public:
    GlHandle() = default;
    explicit GlHandle (GLuint objectToOwn)
        : id (objectToOwn)
    {
    }
    GlHandle (GlHandle&& other) noexcept
        : id (std::exchange (other.id, 0))
    {
    }
    ~GlHandle() { reset(); }

    GlHandle& operator= (GlHandle&& other) noexcept
    {
        reset (std::exchange (other.id, 0));
        return *this;
    }

    void reset (GLuint objectToOwn = 0)
    {
        if (id != 0 && id != objectToOwn)
        {
            const ScopedGLContext context;
            destroy (id);
        }

        id = objectToOwn;
    }

    GLuint get() const { return id; }
    explicit operator bool() const { return id != 0; }

private:
    GLuint id = 0;
};

inline void destroyGlTexture (GLuint id) { glDeleteTextures (1, &id); }
inline void destroyGlFramebuffer (GLuint id) { glDeleteFramebuffers (1, &id); }
inline void destroyGlBuffer (GLuint id) { glDeleteBuffers (1, &id); }

using GlTexture = GlHandle<destroyGlTexture>;
using GlFramebuffer = GlHandle<destroyGlFramebuffer>;
using GlBuffer = GlHandle<destroyGlBuffer>;
using GlShader = GlHandle<glDeleteShader>;
using GlProgram = GlHandle<glDeleteProgram>;
