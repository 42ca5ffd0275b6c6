#pragma once

#include "dormant/gpu/sprites/Framebuffers.h"
#include "dormant/gpu/sprites/Sprite.h"
#include "dormant/gpu/sprites/SpriteSheetList.h"

/** Draws dabs into a picture with OpenGL. Subclasses bring their own shaders, textures and passes through the hooks.

    Calls form a sequence that draws into one framebuffer. It starts with `begin`, from the source or from nothing, and
    ends with `finish`. With `doUseGreyScale` a dab is its colour, as far as its picture covers; a call then gives back
    the dabs' rectangle, premultiplied, and the last one the whole picture, straight. Without it a dab is its picture's
    red as a grey, and every call gives back the framebuffer's own bytes. Where GL fails, the target stays as it is. */
class SpriteRenderer
{
public:
    explicit SpriteRenderer (const SpriteSheetList&);
    virtual ~SpriteRenderer();

    /** Draws in tiles when the target is too large for a texture; each is a whole sequence then. */
    virtual void render (SxImageRgbaBytes& target, const Sprites&, bool doUseGreyScale, const SxImageRgbaBytes* source,
                         bool begin, bool finish, bool erase);

    /** @param dirtyRect  receives what getDirtyRect answers
        @param offset     is added to every dab's position */
    virtual void drawSprites (SxImageRgbaBytes& target, const Sprites&, bool doUseGreyScale,
                              const SxImageRgbaBytes* source, SxRect& dirtyRect, bool begin, bool finish, bool erase,
                              const SxPoint& offset);

    /** Every dab gets the renderer's own soft disc, and is drawn into a framebuffer of that size. */
    virtual void drawSpritesWithDefaultDab (SxImageRgbaBytes& target, const Sprites&, int width, int height,
                                            bool doUseGreyScale, const SxImageRgbaBytes* source, SxRect& dirtyRect,
                                            bool begin, bool finish, bool erase);

    /** The pixels of the target around the dabs, or kUnsetRect. */
    static SxRect getDirtyRect (const Sprites&, const SxImageRgbaBytes& target);

    /** Ends the sequence; the programs stay. */
    virtual void releaseGlResources();

    /** The sheet of the soft disc. */
    virtual SpriteSheet* spriteSheet() { return &defaultSheet; }

    virtual void setFirstFlag (bool flag) { firstFlag = flag; }
    virtual void setSecondFlag (bool flag) { secondFlag = flag; }

    // The caller of these holds the context.
    virtual void setBlendMode (bool erase);
    void setMultiplyBlendMode (bool erase);
    virtual void createQuadBuffers (const std::vector<QuadVertex>&, const std::vector<int>& indices);

    // Shaders; the program is made of them at the first call.
    virtual String baseVertexShader() const;
    virtual String baseFragmentShader() const;
    virtual String vertexShader() const { return baseVertexShader(); }
    virtual String fragmentShader() const { return baseFragmentShader(); }
    static String textureColourFragmentShader();

    // Around each dab, in whichever pass draws it.
    virtual void applySpriteUniforms (Sprite*, SpriteLocationMap&) {}
    virtual void afterSpriteHook (Sprite*, SpriteLocationMap&) {}

    bool firstFlag = false, secondFlag = false; // their owner's business

protected:
    /** What the latest drawing call was given. */
    struct Call
    {
        bool doUseGreyScale = true, begin = true, finish = true, erase = false;
        SxPoint offset;
        bool usesDefaultDab = false;
    };

    virtual void bindExtraAttributes (SxShaderProgram*) {}

    /** Before the dabs of a call; the program is current. */
    virtual void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) {}
    virtual void releaseExtraTextures (bool finish) {}

    /** After the dabs of a call, for targets of a subclass's own. What the dabs were drawn with is still there. */
    virtual void drawFurtherPasses (const Sprites&, SpriteLocationMap&) {}

    /** Hands the result of a call to the target, before a finished sequence ends. */
    virtual void readBack (SxImageRgbaBytes& target, SxRect dirtyRect);

    /** Before each tile of a picture that is drawn in tiles. */
    virtual void prepareTile (const SxRect& tile) {}

    /** Dabs that name something which is not there are left out. */
    virtual bool canDraw (const Sprite&) const;

    /** Draws the dabs once more, with a program and into a target of a subclass's own, blended as the caller has set.
        The program is made at the first call; false when it does not link. */
    bool drawPass (std::unique_ptr<SxShaderProgram>&, const String& fragmentText, SxGpuUniforms, const Sprites&,
                   const FramebufferTarget&);

    /** Draws the dabs of this call into the bound framebuffer, with the current program. */
    void drawDabs (const Sprites&, SpriteLocationMap&);

    static bool isDrawnInTiles (const SxImageRgbaBytes& target);

    std::unique_ptr<SxShaderProgram> program;
    SpriteSheetList sheets;
    FramebufferTarget canvasTarget; // of the sequence
    Call call;
    SxPoint resolution;        // of the whole picture, also while a tile is drawn
    float resolutionScale = 1; // its longer side / 1024
    bool drawingTiles = false, inSubPass = false;

private:
    void setResolution (const SxImageRgbaBytes&);
    void draw (SxImageRgbaBytes& target, const Sprites&, int width, int height, const SxImageRgbaBytes* source,
               SxRect& dirtyRect);
    bool bindCanvas (int width, int height, const SxImageRgbaBytes* source);
    SpriteLocationMap beginDabs (const SxShaderProgram&, SxGpuUniforms, const FramebufferTarget&);

    SpriteSheet defaultSheet;
    GlTexture defaultTexture;
    GlBuffer vertexBuffer, indexBuffer;
};
