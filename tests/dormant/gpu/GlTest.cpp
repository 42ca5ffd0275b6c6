#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/chain/SxGpuPixelSource.h"

#include <EGL/egl.h>
#include <GLES2/gl2ext.h>
#include <thread>

namespace
{
StringArray reportedErrors;

void GL_APIENTRY onMessage (GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* text, const void*)
{
    if (type == GL_DEBUG_TYPE_ERROR_KHR)
        reportedErrors.addIfNotAlreadyThere (text);
}

int countNames (GLboolean (*exists) (GLuint), GLuint freshName)
{
    constexpr GLuint beyond = 1000; // some drivers hand out the lowest free name
    int count = 0;

    for (GLuint name = 1; name < freshName + beyond; ++name)
        count += exists (name) ? 1 : 0;

    return count;
}
}

void GlTest::SetUp()
{
    const ScopedGLContext context;
    ASSERT_TRUE (context.isCurrent()) << "no OpenGL ES 2.0: see scripts/install-packages";
    ((PFNGLDEBUGMESSAGECALLBACKKHRPROC) eglGetProcAddress ("glDebugMessageCallbackKHR")) (onMessage, nullptr);
    glEnable (GL_DEBUG_OUTPUT_KHR);
    glEnable (GL_DEBUG_OUTPUT_SYNCHRONOUS_KHR);
    takeGlErrors();
    reportedErrors.clear();
}

void GlTest::TearDown()
{
    EXPECT_FALSE (SxGpuOpenGLESContext::getInstance().isCurrent());
    EXPECT_EQ (takeReportedErrors().joinIntoString ("\n").toStdString(), "");
}

StringArray GlTest::takeReportedErrors() { return std::exchange (reportedErrors, {}); }

GlObjectCounts GlObjectCounts::now()
{
    const ScopedGLContext context;
    GLuint texture = 0, framebuffer = 0, buffer = 0;
    glGenTextures (1, &texture);
    glGenFramebuffers (1, &framebuffer);
    glGenBuffers (1, &buffer);
    const auto program = glCreateProgram(); // shaders have their names from the same stock

    destroyGlTexture (texture);
    destroyGlFramebuffer (framebuffer);
    destroyGlBuffer (buffer);
    glDeleteProgram (program);

    return { countNames (glIsTexture, texture), countNames (glIsFramebuffer, framebuffer),
             countNames (glIsBuffer, buffer), countNames (glIsProgram, program), countNames (glIsShader, program) };
}

void runWithoutGl (const std::function<void()>& work)
{
    const ScopedGLContext heldHere;
    std::thread (work).join();
}

Picture makePicture (int width, int height, const std::function<SxRgbaPixel (int, int)>& pixelAt)
{
    auto picture = makeRef<SxImageRgbaBytes> (width, height);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture->setPixel (pixelAt (x, y), x, y);

    return picture;
}

Mask makeMask (int width, int height, const std::function<int (int, int)>& valueAt)
{
    auto mask = makeRef<SxImageAlphaByte> (width, height);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            mask->getRowPointer (y)[x] = (uint8) valueAt (x, y);

    return mask;
}

Picture flatPicture (int width, int height, SxRgbaPixel colour)
{
    return makePicture (width, height, [colour] (int, int) { return colour; });
}

Picture randomPicture (int width, int height, bool opaque)
{
    Random random (width * 1000 + height);
    return makePicture (width, height,
                        [&] (int, int) { return SxRgbaPixel ((uint32) random.nextInt() | (opaque ? 255u : 0u)); });
}

Picture scenePicture (int width, int height)
{
    Random random (1);

    return makePicture (width, height,
                        [&] (int x, int y)
                        {
                            const bool onRing = (int) (std::hypot (x - width * 0.4, y - height * 0.55) / 9) % 2 == 0;
                            const int grain = random.nextInt (16);
                            return SxRgbaPixel (255, (uint8) (20 + 200 * x / width + grain),
                                                (uint8) ((onRing ? 190 : 60) + grain),
                                                (uint8) (30 + 180 * y / height + grain));
                        });
}

Picture filtered (const Picture& picture, SxGpuTextureSource& filter)
{
    SxGpuPixelSource input;
    input.uploadBytes (picture->pixels, gpuSize (picture->width, picture->height));
    input.addTarget (&filter);
    input.pushFrame();

    auto result = makeRef<SxImageRgbaBytes> (picture->width, picture->height);
    return filter.readBackInto (result.get()) ? result : nullptr;
}

int difference (SxRgbaPixel a, SxRgbaPixel b)
{
    return jmax (std::abs (a.alpha - b.alpha), std::abs (a.red - b.red), std::abs (a.green - b.green),
                 std::abs (a.blue - b.blue));
}

int difference (const Picture& a, const Picture& b, int border)
{
    if (! a || ! b || a->width != b->width || a->height != b->height || jmin (a->width, a->height) <= 2 * border)
        return 256;

    int largest = 0;

    for (int y = border; y < a->height - border; ++y)
        for (int x = border; x < a->width - border; ++x)
            largest = jmax (largest, difference (a->getPixel (x, y), b->getPixel (x, y)));

    return largest;
}

void PrintTo (const SxRgbaPixel& p, std::ostream* out)
{
    *out << "argb (" << +p.alpha << ", " << +p.red << ", " << +p.green << ", " << +p.blue << ")";
}
