#include "framework/platform/SxGpuOpenGLESContext.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2.h>

SxGpuOpenGLESContext& SxGpuOpenGLESContext::getInstance()
{
    static auto* instance = new SxGpuOpenGLESContext(); // lives as long as the process
    return *instance;
}

void SxGpuOpenGLESContext::useContext()
{
    ++nestingCount;

    if (createEglContext() != nullptr && ! isCurrent())
        eglMakeCurrent (display, surface, surface, context);
}

void SxGpuOpenGLESContext::releaseContext()
{
    // An extra call does no harm: the next useContext has to bring the context back at any count.
    nestingCount = jmax (0, nestingCount - 1);

    if (nestingCount == 0 && createEglContext() != nullptr)
        eglMakeCurrent (display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
}

void SxGpuOpenGLESContext::resetContext()
{
    if (display != nullptr && eglGetCurrentContext() != EGL_NO_CONTEXT)
    {
        eglMakeCurrent (display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        nestingCount = 0;
    }
}

bool SxGpuOpenGLESContext::isCurrent() const { return context != nullptr && eglGetCurrentContext() == context; }

void* SxGpuOpenGLESContext::createEglContext()
{
    if (context == nullptr && ! failed)
        failed = ! makeEglContext();

    return context;
}

bool SxGpuOpenGLESContext::makeEglContext()
{
    // Mesa's surfaceless platform needs no display server; elsewhere the default display does.
    if (auto getPlatformDisplay = (PFNEGLGETPLATFORMDISPLAYEXTPROC) eglGetProcAddress ("eglGetPlatformDisplayEXT"))
        display = getPlatformDisplay (EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);

    if (display == EGL_NO_DISPLAY || ! eglInitialize (display, nullptr, nullptr))
    {
        display = eglGetDisplay (EGL_DEFAULT_DISPLAY);

        if (display == EGL_NO_DISPLAY || ! eglInitialize (display, nullptr, nullptr))
            return false;
    }

    const EGLint wanted[] = { EGL_SURFACE_TYPE,
                              EGL_PBUFFER_BIT,
                              EGL_RENDERABLE_TYPE,
                              EGL_OPENGL_ES2_BIT,
                              EGL_SAMPLE_BUFFERS,
                              EGL_DONT_CARE,
                              EGL_RED_SIZE,
                              8,
                              EGL_GREEN_SIZE,
                              8,
                              EGL_BLUE_SIZE,
                              8,
                              EGL_ALPHA_SIZE,
                              8,
                              EGL_NONE };
    const EGLint surfaceSize[] = { EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE };
    const EGLint version[] = { EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE };
    EGLConfig config = nullptr;
    EGLint count = 0;

    if (eglBindAPI (EGL_OPENGL_ES_API) && eglChooseConfig (display, wanted, &config, 1, &count) && count > 0)
    {
        surface = eglCreatePbufferSurface (display, config, surfaceSize);

        if (surface != EGL_NO_SURFACE)
            context = eglCreateContext (display, config, EGL_NO_CONTEXT, version);

        if (context != EGL_NO_CONTEXT && eglMakeCurrent (display, surface, surface, context))
        {
            eglSwapInterval (display, 0);
            return true;
        }
    }

    eglMakeCurrent (display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);

    if (context != EGL_NO_CONTEXT)
        eglDestroyContext (display, context);

    if (surface != EGL_NO_SURFACE)
        eglDestroySurface (display, surface);

    context = surface = nullptr;
    return false;
}

ScopedGLContext::ScopedGLContext()
    : countOnEntry (SxGpuOpenGLESContext::getInstance().nestingCount)
{
    SxGpuOpenGLESContext::getInstance().useContext();
}

ScopedGLContext::~ScopedGLContext()
{
    auto& shared = SxGpuOpenGLESContext::getInstance();
    shared.nestingCount = jmin (shared.nestingCount, countOnEntry + 1);
    shared.releaseContext();
}

int getMaxTextureSize()
{
    constexpr int leastAnywhere = 2048;
    static std::atomic<int> known { 0 };

    if (known == 0)
    {
        const ScopedGLContext scope;
        GLint longest = 0;

        if (scope.isCurrent())
            glGetIntegerv (GL_MAX_TEXTURE_SIZE, &longest);

        if (longest > 0)
            known = jmax (leastAnywhere, (int) longest);
    }

    return jmax (leastAnywhere, known.load());
}
