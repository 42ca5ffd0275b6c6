#pragma once

#include "dormant/gpu/gl/SxShaderProgram.h"

/** The programs that filters share, one for each key, so that a text is compiled once. A program that is replaced
    lives on for those who still hold it. For the thread that holds the context. */
class ProgramCache
{
public:
    static ProgramCache& getInstance();

    std::shared_ptr<SxShaderProgram> lookup (const String& key) const;
    void remove (const String& key) { entries.erase (key); }

    /** The program of that key, or a new one, not yet linked, that takes its place: when there is none that works, or,
        with checkSource, when it was made of other texts. */
    std::shared_ptr<SxShaderProgram> acquire (const String& key, const String& vertexSource,
                                              const String& fragmentSource, bool checkSource);

    /** The same, linked and ready for drawQuad. */
    std::shared_ptr<SxShaderProgram> acquireForQuads (const String& key, const String& vertexSource,
                                                      const String& fragmentSource);

private:
    struct Entry
    {
        std::shared_ptr<SxShaderProgram> program;
        String vertexSource, fragmentSource;
    };

    std::map<String, Entry> entries;
};

/** Gives "position" and "a_texCoord" the indices that drawQuad feeds. */
void addQuadAttributes (SxShaderProgram&);
