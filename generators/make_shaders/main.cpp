// make_shaders OUT FILE...: writes ShaderTexts.inc and ShaderTexts.cpp. See resources/shaders/README.md.

#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

namespace fs = std::filesystem;

namespace
{
const std::string templateKey = "k7relief24"; // hides nothing secret

const char* const declarationsHead = R"(#pragma once

struct SxGpuShaderTemplate { const char* storedText; };
struct SxGpuShaderFile { const char* name; const char* text; bool isScrambled; };

extern const char sxGpuShaderKey[];
extern const SxGpuShaderFile sxGpuShaderFiles[]; // ends with a null name
)";

using FilesByName = std::map<std::string, fs::path>;

std::string withIncludes (const fs::path& file, const FilesByName& files)
{
    const std::string directive = "#include \"";
    std::ifstream in (file);
    std::string text;

    if (! in)
        throw std::runtime_error ("cannot read " + file.string());

    for (std::string line; std::getline (in, line);)
    {
        if (line.rfind (directive, 0) != 0)
        {
            text += line + "\n";
            continue;
        }

        const auto included = files.find (line.substr (directive.size(), line.rfind ('"') - directive.size()));

        if (included == files.end())
            throw std::runtime_error (file.string() + ": no such file: " + line);

        text += withIncludes (included->second, files);
    }

    return text;
}

std::string scrambled (const std::string& text)
{
    const char* const alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string result;
    unsigned bits = 0;
    int bitCount = 0;

    for (size_t i = 0; i < text.size(); ++i)
    {
        bits = bits << 8 | (unsigned char) (text[i] ^ templateKey[i % templateKey.size()]);

        for (bitCount += 8; bitCount >= 6; bitCount -= 6)
            result += alphabet[(bits >> (bitCount - 6)) & 63];
    }

    if (bitCount > 0)
        result += alphabet[(bits << (6 - bitCount)) & 63];

    return result.append ((4 - result.size() % 4) % 4, '=');
}

/** An unchanged file keeps its date, so that editing a shader does not recompile its users. */
void writeIfChanged (const fs::path& file, const std::string& text)
{
    std::ostringstream old;
    old << std::ifstream (file).rdbuf();

    if (old.str() != text && ! (std::ofstream (file) << text << std::flush))
        throw std::runtime_error ("cannot write " + file.string());
}

void writeTexts (const fs::path& folder, const FilesByName& files)
{
    std::ostringstream declarations, definitions, table;
    declarations << declarationsHead;
    definitions << "#include \"ShaderTexts.inc\"\nconst char sxGpuShaderKey[] = \"" << templateKey << "\";\n";

    for (auto& [name, file] : files)
    {
        const auto symbol = "sxGpu" + file.stem().string() + (file.extension() == ".vert" ? "VertexText" : "Text");
        const auto text = withIncludes (file, files);

        if (file.parent_path().filename() == "templates" && file.extension() == ".frag")
        {
            declarations << "extern const SxGpuShaderTemplate " << symbol << ";\n";
            definitions << "const SxGpuShaderTemplate " << symbol << " { \"" << scrambled (text) << "\" };\n";
            table << "{ \"" << name << "\", " << symbol << ".storedText, true },\n";
        }
        else
        {
            declarations << "extern const char " << symbol << "[];\n";
            definitions << "const char " << symbol << "[] = R\"glsl(" << text << ")glsl\";\n";
            table << "{ \"" << name << "\", " << symbol << ", false },\n";
        }
    }

    definitions << "const SxGpuShaderFile sxGpuShaderFiles[] = {\n"
                << table.str() << "{ nullptr, nullptr, false } };\n";
    writeIfChanged (folder / "ShaderTexts.inc", declarations.str());
    writeIfChanged (folder / "ShaderTexts.cpp", definitions.str());
}
}

int main (int argc, char** argv)
{
    try
    {
        if (argc < 2)
            throw std::runtime_error ("usage: make_shaders OUT FILE...");

        FilesByName files;

        for (int i = 2; i < argc; ++i)
            if (! files.emplace (fs::path (argv[i]).filename().string(), argv[i]).second)
                throw std::runtime_error (std::string ("a second file of this name: ") + argv[i]);

        writeTexts (argv[1], files);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << "make_shaders: " << error.what() << "\n";
        return 1;
    }
}
