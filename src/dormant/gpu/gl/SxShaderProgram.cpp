#include "dormant/gpu/gl/SxShaderProgram.h"

namespace
{
GlShader compile (GLenum type, const String& source)
{
    const auto text = useDesktopOpenGL ? withoutPrecisionQualifiers (source) : source;
    const auto* characters = text.toRawUTF8();

    GlShader shader (glCreateShader (type));
    glShaderSource (shader.get(), 1, &characters, nullptr);
    glCompileShader (shader.get());
    return shader;
}

String readLog (GLuint object, decltype (&glGetShaderiv) getNumber, decltype (&glGetShaderInfoLog) getLog)
{
    GLint length = 0;

    if (object != 0)
        getNumber (object, GL_INFO_LOG_LENGTH, &length);

    if (length <= 0)
        return {};

    std::vector<char> log ((size_t) length + 1);
    getLog (object, length, nullptr, log.data());
    return String::fromUTF8 (log.data());
}
}

SxShaderProgram::SxShaderProgram (const String& vertexSource, const String& fragmentSource)
    : program (glCreateProgram())
    , vertexShader (compile (GL_VERTEX_SHADER, vertexSource))
    , fragmentShader (compile (GL_FRAGMENT_SHADER, fragmentSource))
{
    glAttachShader (program.get(), vertexShader.get());
    glAttachShader (program.get(), fragmentShader.get());
}

SxShaderProgram::~SxShaderProgram()
{
    const ScopedGLContext context;
    glUseProgram (0); // GL keeps a program for as long as it is in use
}

void SxShaderProgram::addAttribute (const String& name)
{
    if (attributeNames.addIfNotAlreadyThere (name))
        glBindAttribLocation (program.get(), (GLuint) attributeNames.size() - 1, name.toRawUTF8());
}

bool SxShaderProgram::link()
{
    GLint status = 0;
    glLinkProgram (program.get());
    glGetProgramiv (program.get(), GL_LINK_STATUS, &status);
    linked = status != 0;

    if (linked)
    {
        vertexShader.reset();
        fragmentShader.reset();
    }

    return linked;
}

String SxShaderProgram::programLog() const { return readLog (program.get(), glGetProgramiv, glGetProgramInfoLog); }

String SxShaderProgram::vertexShaderLog() const
{
    return readLog (vertexShader.get(), glGetShaderiv, glGetShaderInfoLog);
}

String SxShaderProgram::fragmentShaderLog() const
{
    return readLog (fragmentShader.get(), glGetShaderiv, glGetShaderInfoLog);
}

String withoutPrecisionQualifiers (String source)
{
    for (auto* qualifier : { "precision highp float;", "precision highp int;", "highp ", "mediump ", "lowp " })
        source = source.replace (qualifier, "");

    return source;
}
