#pragma once

#include "dormant/gpu/gl/SxShaderProgram.h"

/** Values for a program's uniforms, by name. Programs are shared, so their users keep their own values and send them
    before each draw. A name that the program lacks has no effect. */
class SxGpuUniforms
{
public:
    void setInteger (const String& name, int value) { integers[name] = value; }
    void setFloat (const String& name, float value) { floats[name] = { value }; }

    /** Two to four values for a vector, nine for a matrix, column by column. */
    void setFloats (const String& name, std::vector<float> values) { floats[name] = std::move (values); }

    /** The texture is bound to that unit with every sending. */
    void setTexture (const String& sampler, int unit, GLuint texture);

    /** Makes the program current and sends everything. */
    void applyTo (const SxShaderProgram&) const;

private:
    std::map<String, int> integers;
    std::map<String, std::vector<float>> floats;
    std::map<int, GLuint> texturesByUnit;
};
