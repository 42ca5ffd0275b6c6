#include "dormant/gpu/gl/ProgramCache.h"

ProgramCache& ProgramCache::getInstance()
{
    static auto* instance = new ProgramCache(); // its programs live as long as the context
    return *instance;
}

std::shared_ptr<SxShaderProgram> ProgramCache::lookup (const String& key) const
{
    const auto found = entries.find (key);
    return found != entries.end() ? found->second.program : nullptr;
}

std::shared_ptr<SxShaderProgram> ProgramCache::acquire (const String& key, const String& vertexSource,
                                                        const String& fragmentSource, bool checkSource)
{
    auto& entry = entries[key];

    if (entry.program == nullptr || ! entry.program->isLinked()
        || (checkSource && (entry.vertexSource != vertexSource || entry.fragmentSource != fragmentSource)))
        entry = { std::make_shared<SxShaderProgram> (vertexSource, fragmentSource), vertexSource, fragmentSource };

    return entry.program;
}

std::shared_ptr<SxShaderProgram> ProgramCache::acquireForQuads (const String& key, const String& vertexSource,
                                                                const String& fragmentSource)
{
    auto program = acquire (key, vertexSource, fragmentSource, true);

    if (! program->isLinked())
    {
        addQuadAttributes (*program);
        program->link();
    }

    return program;
}

void addQuadAttributes (SxShaderProgram& program)
{
    program.addAttribute ("position");
    program.addAttribute ("a_texCoord");
}
