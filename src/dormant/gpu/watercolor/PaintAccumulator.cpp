#include "dormant/gpu/watercolor/PaintAccumulator.h"

PaintAccumulator::PaintAccumulator (const SxGpuTile& tileToPaint, const std::array<float, 4>& startColour)
    : tile (tileToPaint)
{
    takeGlErrors(); // from here on an error spoils the tile

    for (int i = 0; i < 2; ++i)
        createClearedRenderTarget (framebuffers[i], textures[i], (float) tile.width, (float) tile.height);

    drawInto (framebuffers[last].get(), tile.width, tile.height);
    clearFramebuffer (startColour);
}

void PaintAccumulator::draw (const SxShaderProgram& program, SxGpuUniforms& uniforms)
{
    last = 1 - last;
    drawInto (framebuffers[last].get(), tile.width, tile.height);
    uniforms.setFloats ("tileSize", { (float) tile.width, (float) tile.height });
    uniforms.setFloats ("tileOrigin", { tile.place.origin.x, tile.place.origin.y });
    uniforms.applyTo (program);
    drawQuad();
    glFinish();
}

bool PaintAccumulator::pasteInto (SxImageRgbaBytes& image) const
{
    SxImageRgbaBytes result (tile.width, tile.height);
    drawInto (framebuffers[last].get(), tile.width, tile.height);

    if (! readFramebuffer (tile.width, tile.height, result.pixels))
        return false;

    pasteTileInner (&image, (const uint8*) result.pixels, result.getLineStride(), tile.outer, tile.margins);
    return true;
}
