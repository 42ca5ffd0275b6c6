#include "dormant/gpu/sprites/SpriteRenderer.h"

#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/maths/Matrices.h"
#include "dormant/gpu/tiles/Tiles.h"
#include "framework/image/Compositing.h"
#include "framework/core/ExpandBounds.h"

namespace
{
constexpr int defaultDabSide = 250;

int getTileEdge() { return jmin (getMaxTextureSize() - 96, gpuTileLimit); }

std::unique_ptr<SxShaderProgram> makeDabProgram (const String& vertexText, const String& fragmentText)
{
    auto program = std::make_unique<SxShaderProgram> (vertexText, fragmentText);
    program->addAttribute ("a_position");
    program->addAttribute ("a_tex_coords");
    return program;
}

template <class Item>
GlBuffer makeBuffer (GLenum kind, const std::vector<Item>& items)
{
    GLuint id = 0;
    glGenBuffers (1, &id);
    glBindBuffer (kind, id);
    glBufferData (kind, (GLsizeiptr) (items.size() * sizeof (Item)), items.data(), GL_STATIC_DRAW);
    glBindBuffer (kind, 0);
    return GlBuffer (id);
}
} // namespace

SpriteRenderer::SpriteRenderer (const SpriteSheetList& sheetsToUse)
    : sheets (sheetsToUse)
{
    SxBrush brush (defaultDabSide, 0.15f, 1);
    brush.rebuildDab();
    const auto disc = makeRef<SxImageRgbaBytes> (defaultDabSide, defaultDabSide);
    fillColourThroughMask (*disc, { 255, 255, 255, 255 }, *brush.dab);

    defaultSheet.setImage (disc, true);
    defaultSheet.addEntry ({ "Brush", { 0, 0, defaultDabSide - 1, defaultDabSide - 1 } }, 0);
}

SpriteRenderer::~SpriteRenderer() = default;

String SpriteRenderer::baseVertexShader() const { return sxGpuDabVertexText; }
String SpriteRenderer::baseFragmentShader() const { return ::fragmentShader (sxGpuPlainDabText); }
String SpriteRenderer::textureColourFragmentShader() { return ::fragmentShader (sxGpuTextureColourDabText); }

bool SpriteRenderer::isDrawnInTiles (const SxImageRgbaBytes& target)
{
    return jmax (target.width, target.height) > getTileEdge();
}

void SpriteRenderer::render (SxImageRgbaBytes& target, const Sprites& sprites, bool doUseGreyScale,
                             const SxImageRgbaBytes* source, bool begin, bool finish, bool erase)
{
    SxRect dirtyRect;

    if (! isDrawnInTiles (target))
        return drawSprites (target, sprites, doUseGreyScale, source, dirtyRect, begin, finish, erase, {});

    const ScopedGLContext context;
    const ScopedValueSetter<bool> tiling (drawingTiles, true);
    const auto* ground = begin ? source : &target;
    const bool groundHoldsFramebufferBytes = ! begin && ! call.doUseGreyScale; // as the call before has left it
    setResolution (target);

    for (auto& tile : tilesOf (target.width, target.height, getTileEdge(), 0))
    {
        const auto& rect = tile.outer;
        const auto part = cutOut (target, rect), partOfGround = ground != nullptr ? cutOut (*ground, rect) : nullptr;

        if (groundHoldsFramebufferBytes)
        {
            partOfGround->convertRgbaToArgbOrder();
            partOfGround->unpremultiply();
        }

        prepareTile (rect);
        drawSprites (*part, sprites, doUseGreyScale, partOfGround.get(), dirtyRect, true, true, erase,
                     { -rect.left, -rect.top });
        pasteRect (&target, (const uint8*) part->pixels, part->width * 4, rect);
    }
}

void SpriteRenderer::drawSprites (SxImageRgbaBytes& target, const Sprites& sprites, bool doUseGreyScale,
                                  const SxImageRgbaBytes* source, SxRect& dirtyRect, bool begin, bool finish,
                                  bool erase, const SxPoint& offset)
{
    call = { doUseGreyScale, begin, finish, erase, offset, false };
    draw (target, sprites, target.width, target.height, source, dirtyRect);
}

void SpriteRenderer::drawSpritesWithDefaultDab (SxImageRgbaBytes& target, const Sprites& sprites, int width, int height,
                                                bool doUseGreyScale, const SxImageRgbaBytes* source, SxRect& dirtyRect,
                                                bool begin, bool finish, bool erase)
{
    for (auto* sprite : sprites)
        sprite->setSheetEntry (defaultSheet, 0);

    call = { doUseGreyScale, begin, finish, erase, {}, true };
    draw (target, sprites, width, height, source, dirtyRect);
}

SxRect SpriteRenderer::getDirtyRect (const Sprites& sprites, const SxImageRgbaBytes& target)
{
    auto bounds = kUnsetRect;

    for (auto* sprite : sprites)
        expandBounds (bounds, sprite->getPixelBounds());

    return clipRectToImage (bounds, target.width, target.height);
}

void SpriteRenderer::setResolution (const SxImageRgbaBytes& picture)
{
    resolution = { (float) picture.width, (float) picture.height };
    resolutionScale = sizeScale (picture);
}

void SpriteRenderer::draw (SxImageRgbaBytes& target, const Sprites& sprites, int width, int height,
                           const SxImageRgbaBytes* source, SxRect& dirtyRect)
{
    const ScopedGLContext context;
    dirtyRect = getDirtyRect (sprites, target);

    if (! context.isCurrent())
        return;

    takeGlErrors();

    if (! drawingTiles)
        setResolution (target);

    if (program == nullptr)
    {
        program = makeDabProgram (vertexShader(), fragmentShader());
        bindExtraAttributes (program.get());
        program->link();
    }

    // A call that has no sequence to go on with starts one from the target.
    if (! call.begin && (canvasTarget.width != width || canvasTarget.height != height))
    {
        call.begin = true;
        source = &target;
    }

    if (! program->isLinked() || ! bindCanvas (width, height, source))
        return;

    SxGpuUniforms uniforms;
    uniforms.setInteger ("u_do_use_grey_scale", call.doUseGreyScale ? 1 : 0);
    auto locations = beginDabs (*program, uniforms, canvasTarget);
    setupExtraTextures (target, call.begin, locations);
    canvasTarget.bind();
    setBlendMode (call.erase);
    drawDabs (sprites, locations);
    drawFurtherPasses (sprites, locations);

    releaseExtraTextures (call.finish);
    canvasTarget.bind();
    readBack (target, dirtyRect);
    glBindFramebuffer (GL_FRAMEBUFFER, 0);
    vertexBuffer.reset();
    indexBuffer.reset();

    if (call.finish)
        releaseGlResources();
}

bool SpriteRenderer::bindCanvas (int width, int height, const SxImageRgbaBytes* source)
{
    if (call.begin)
        releaseGlResources();

    if (! canvasTarget.ensure (width, height))
        return false;

    if (call.begin && source != nullptr)
        uploadImageToFramebuffer (canvasTarget.framebuffer.get(), *source);

    return true;
}

SpriteLocationMap SpriteRenderer::beginDabs (const SxShaderProgram& current, SxGpuUniforms uniforms,
                                             const FramebufferTarget& target)
{
    if (call.usesDefaultDab)
        defaultSheet.textureId = uploadOnce (defaultTexture, defaultSheet.image.get());
    else
        sheets.createTextures (false);

    const auto width = (float) target.width, height = (float) target.height;
    uniforms.setTexture ("u_brushTexture", SpriteSheetList::textureUnit, defaultTexture.get());
    uniforms.setFloats ("u_resolution", { width, height });
    uniforms.setFloats ("u_origin", { -call.offset.x, -call.offset.y });
    uniforms.applyTo (current);

    vecmath::Mat4 projection;
    vecmath::mat4OrthographicProjection (&projection, 0, width, 0, height, -1, 1);
    glUniformMatrix4fv (current.uniformIndex ("u_projection_mat"), 1, GL_FALSE, projection.data());

    SpriteLocationMap locations;
    locations["a_pos"] = current.attributeIndex ("a_position");
    locations["a_tc"] = current.attributeIndex ("a_tex_coords");
    locations["u_model_matrix"] = current.uniformIndex ("u_model_mat");

    for (auto* name : { "u_brushTexture", "u_color", "u_color2", "u_color3", "u_opacity", "u_pos", "u_options",
                        "u_canvasTextureStrength" })
        locations[name] = current.uniformIndex (name);

    return locations;
}

void SpriteRenderer::drawDabs (const Sprites& sprites, SpriteLocationMap& locations)
{
    const ScopedAttributeArray positions ((GLuint) locations.get ("a_pos"), nullptr);
    const ScopedAttributeArray coordinates ((GLuint) locations.get ("a_tc"), nullptr);

    for (auto* sprite : sprites)
        if (canDraw (*sprite))
            sprite->draw (*this, call.usesDefaultDab ? nullptr : &sheets, locations, call.offset);

    glDisable (GL_BLEND);
}

bool SpriteRenderer::canDraw (const Sprite& sprite) const
{
    return call.usesDefaultDab || sheets.hasEntry (sprite.sheetIndex, sprite.entryIndex);
}

bool SpriteRenderer::drawPass (std::unique_ptr<SxShaderProgram>& passProgram, const String& fragmentText,
                               SxGpuUniforms uniforms, const Sprites& sprites, const FramebufferTarget& target)
{
    if (passProgram == nullptr || ! passProgram->isLinked())
    {
        passProgram = makeDabProgram (baseVertexShader(), fragmentText);
        passProgram->link();
    }

    if (passProgram->isLinked())
    {
        const ScopedValueSetter<bool> subPass (inSubPass, true);
        auto locations = beginDabs (*passProgram, std::move (uniforms), target);
        target.bind();
        glEnable (GL_BLEND);
        drawDabs (sprites, locations);
        glBindFramebuffer (GL_FRAMEBUFFER, 0);
    }

    return passProgram->isLinked();
}

void SpriteRenderer::readBack (SxImageRgbaBytes& target, SxRect dirtyRect)
{
    if (call.doUseGreyScale && call.finish)
        return readTextureToImage (canvasTarget.texture.get(), target);

    auto area = call.doUseGreyScale ? dirtyRect : wholeRect (target.width, target.height);
    readFramebufferRect (clipRectToImage (area, canvasTarget.width, canvasTarget.height), target,
                         call.doUseGreyScale ? ChannelOrder::asInRaster : ChannelOrder::asInFramebuffer);
}

void SpriteRenderer::releaseGlResources()
{
    vertexBuffer.reset();
    indexBuffer.reset();
    sheets.deleteTextures();
    defaultTexture.reset();
    defaultSheet.textureId = 0;
    canvasTarget.release();
}

void SpriteRenderer::setBlendMode (bool erase)
{
    glEnable (GL_BLEND);

    if (erase)
        glBlendFunc (GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    else
        glBlendFuncSeparate (GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_ONE);
}

void SpriteRenderer::setMultiplyBlendMode (bool erase)
{
    glEnable (GL_BLEND);
    glBlendFunc (erase ? GL_ZERO : GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
}

void SpriteRenderer::createQuadBuffers (const std::vector<QuadVertex>& vertices, const std::vector<int>& indices)
{
    vertexBuffer = makeBuffer (GL_ARRAY_BUFFER, vertices);
    indexBuffer = makeBuffer (GL_ELEMENT_ARRAY_BUFFER, indices);
}
