#include "dormant/gpu/gl/SxGpuUniforms.h"

#include "dormant/gpu/gl/GlCalls.h"

void SxGpuUniforms::setTexture (const String& sampler, int unit, GLuint texture)
{
    setInteger (sampler, unit);
    texturesByUnit[unit] = texture;
}

void SxGpuUniforms::applyTo (const SxShaderProgram& program) const
{
    program.use();

    for (auto& [name, value] : integers)
        glUniform1i (program.uniformIndex (name), value);

    for (auto& [name, values] : floats)
    {
        const auto location = program.uniformIndex (name);

        switch (values.size())
        {
            case 1: glUniform1f (location, values[0]); break;
            case 2: glUniform2fv (location, 1, values.data()); break;
            case 3: glUniform3fv (location, 1, values.data()); break;
            case 4: glUniform4fv (location, 1, values.data()); break;
            case 9: glUniformMatrix3fv (location, 1, GL_FALSE, values.data()); break;
            default: jassertfalse;
        }
    }

    for (auto& [unit, texture] : texturesByUnit)
        bindTexture (unit, texture);
}
