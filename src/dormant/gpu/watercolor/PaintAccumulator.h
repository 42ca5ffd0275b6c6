#pragma once

#include "dormant/gpu/gl/SxGpuUniforms.h"
#include "dormant/gpu/tiles/Tiles.h"

/** A tile that many programs draw on in turn, each reading what the last has left. The caller holds the context. */
class PaintAccumulator
{
public:
    /** The colour is in the order of a picture's bytes. */
    PaintAccumulator (const SxGpuTile&, const std::array<float, 4>& startColour);

    /** What has been drawn so far; the next draw replaces it by another texture. */
    GLuint getTexture() const { return textures[last].get(); }

    /** Tells the program where the tile lies, as Tile.glsl wants it. */
    void draw (const SxShaderProgram&, SxGpuUniforms&);

    /** Writes the tile's inner part; false, with the picture untouched, when GL has failed. */
    bool pasteInto (SxImageRgbaBytes&) const;

private:
    const SxGpuTile tile;
    GlTexture textures[2];
    GlFramebuffer framebuffers[2];
    int last = 0;
};
