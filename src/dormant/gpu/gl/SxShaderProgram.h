#pragma once

#include "dormant/gpu/gl/GlHandle.h"

/** A vertex and a fragment shader, compiled when it is made and linked once. A text that does not compile shows only
    in the result of link and in the logs. The caller holds the context. */
class SxShaderProgram
{
public:
    SxShaderProgram (const String& vertexSource, const String& fragmentSource);
    virtual ~SxShaderProgram();

    /** Gives the name the next attribute index, from the next link on. */
    void addAttribute (const String& name);

    int attributeIndex (const String& name) const { return attributeNames.indexOf (name); }
    GLint uniformIndex (const String& name) const { return glGetUniformLocation (program.get(), name.toRawUTF8()); }

    bool link();
    bool isLinked() const { return linked; }
    void use() const { glUseProgram (program.get()); }

    String programLog() const;
    String vertexShaderLog() const;
    String fragmentShaderLog() const;

private:
    StringArray attributeNames;
    GlProgram program;
    GlShader vertexShader, fragmentShader; // until it is linked
    bool linked = false;
};

/** The source as desktop OpenGL takes it. */
String withoutPrecisionQualifiers (String source);
