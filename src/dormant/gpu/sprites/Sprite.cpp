#include "dormant/gpu/sprites/Sprite.h"

#include "dormant/effects/records/StoredRecords.h"
#include "dormant/gpu/maths/Matrices.h"
#include "dormant/gpu/sprites/SpriteRenderer.h"
#include "framework/core/SxTransform.h"

namespace
{
constexpr int firstWithSecondColour = 256, firstWithSheetIndex = 257, firstWithEntryIndex = 258;

/** Hands the stored values of a dab to the visitor, in their order. */
template <class Dab, class Float, class Visitor>
void visitStoredValues (Dab& dab, Float& canvasShare, int version, Visitor visit)
{
    const auto all = [&] (auto&... values) { (visit (values), ...); };
    const auto colour = [&] (auto& c) { all (c.red, c.green, c.blue, c.alpha); };

    all (dab.pivotOffset.x, dab.pivotOffset.y, dab.position.x, dab.position.y, dab.angle);
    all (dab.quadOrigin.x, dab.quadOrigin.y, dab.size.x, dab.size.y);
    colour (dab.colour1);

    if (version >= firstWithSecondColour)
        colour (dab.colour2);

    all (dab.opacity, canvasShare, dab.anchor.x, dab.anchor.y, dab.options.x, dab.options.y, dab.options.z);

    if (version >= firstWithSheetIndex)
        visit (dab.sheetIndex);

    if (version >= firstWithEntryIndex)
        visit (dab.entryIndex);
}

void writeValue (OutputStream& out, float value) { out.writeFloat (value); }
void writeValue (OutputStream& out, int value) { out.writeInt (value); }
void readValue (InputStream& in, float& value) { value = readFloat (in); }
void readValue (InputStream& in, int& value) { value = in.readInt(); }
void readValue (InputStream& in, uint8& value) { value = (uint8) in.readInt(); }

vecmath::Mat4 getModelMatrix (const Sprite& dab, const SxPoint& offset)
{
    using namespace vecmath;
    const auto centre = dab.getRotationCentre();
    Mat4 model, step;
    mat4Translation (&model, dab.position.x + offset.x + centre.x, dab.position.y + offset.y + centre.y, 0);

    if (std::abs (dab.angle) > 1e-5f)
        mat4Multiply (&model, model, *mat4RotationZ (&step, dab.angle));

    return *mat4Multiply (&model, model, *mat4Translation (&step, -centre.x, -centre.y, 0));
}
} // namespace

void Sprite::scale (float factor)
{
    position = position * factor;
    size = size * factor;
}

void Sprite::setSheetEntry (const SpriteSheet& sheet, int entry)
{
    entryIndex = entry;
    texCoords = sheet.getEntryTexCoords (entry);
}

void Sprite::write (OutputStream& out, int) const
{
    visitStoredValues (*this, canvasShare, currentVersion, [&] (auto value) { writeValue (out, value); });
}

void Sprite::read (InputStream& in, int version)
{
    visitStoredValues (*this, canvasShare, version, [&] (auto& value) { readValue (in, value); });
}

SxRect Sprite::getPixelBounds() const
{
    SxTransform quad ({ position.x + (size.x + 1) / 2, position.y + (size.y + 1) / 2 }, angle,
                      { std::trunc (size.x + 1), std::trunc (size.y + 1) });
    quad.updateCorners();
    return quad.getPixelBounds();
}

void Sprite::draw (SpriteRenderer& renderer, SpriteSheetList* sheets, SpriteLocationMap& at, const SxPoint& offset)
{
    if (sheets != nullptr)
        sheets->bindTexture (sheetIndex);

    glUniform1f (at.get ("u_opacity"), opacity);
    glUniform4fv (at.get ("u_color"), 1, toShaderColour (colour1).data());
    glUniform4fv (at.get ("u_color2"), 1, toShaderColour (colour2).data());
    glUniform4fv (at.get ("u_color3"), 1, toShaderColour (colour3).data());
    glUniform3f (at.get ("u_options"), options.x, options.y, options.z);
    glUniformMatrix4fv (at.get ("u_model_matrix"), 1, GL_FALSE, getModelMatrix (*this, offset).data());
    glUniform2f (at.get ("u_pos"), position.x, position.y);

    const auto from = quadOrigin, to = quadOrigin + size;
    const float corners[] = { from.x, from.y, to.x, from.y, to.x, to.y, from.x, to.y };
    static constexpr GLubyte triangles[] = { 0, 1, 2, 2, 3, 0 };
    glVertexAttribPointer ((GLuint) at.get ("a_pos"), 2, GL_FLOAT, GL_FALSE, 0, corners);
    glVertexAttribPointer ((GLuint) at.get ("a_tc"), 2, GL_FLOAT, GL_FALSE, 0, texCoords.data());

    renderer.applySpriteUniforms (this, at);
    glDrawElements (GL_TRIANGLES, 6, GL_UNSIGNED_BYTE, triangles);
    renderer.afterSpriteHook (this, at);
}

void Sprite3Color::write (OutputStream& out, int version) const
{
    Sprite::write (out, version);

    for (auto entry : fadeEntries)
        out.writeInt (entry);
}

void Sprite3Color::read (InputStream& in, int version)
{
    Sprite::read (in, version);

    for (auto& entry : fadeEntries)
        entry = in.readInt();
}
