#include "framework/platform/ProgramIcon.h"

namespace
{
/** The user's own comes first. */
Array<File> getDataFolders()
{
    const auto read = [] (const char* variable, const char* fallback)
    {
        const auto value = SystemStats::getEnvironmentVariable (variable, {});
        return value.isNotEmpty() ? value : String (fallback);
    };

    auto paths = StringArray::fromTokens (read ("XDG_DATA_DIRS", "/usr/local/share:/usr/share"), ":", {});
    paths.insert (0, read ("XDG_DATA_HOME", "~/.local/share"));
    Array<File> folders;

    for (auto& path : paths)
        if (File::isAbsolutePath (path))
            folders.add (File (path));

    return folders;
}

/** The first one counts: the groups of an entry's actions come later. */
String findValue (const StringArray& lines, const String& key)
{
    for (auto& line : lines)
        if (line.upToFirstOccurrenceOf ("=", false, false).trim() == key)
            return line.fromFirstOccurrenceOf ("=", false, false).trim();

    return {};
}

bool startsProgram (const String& commandLine, const File& program)
{
    const auto command = StringArray::fromTokens (commandLine, " ", "\"")[0].unquoted();

    return File::isAbsolutePath (command) ? File (command).getLinkedTarget() == program.getLinkedTarget()
                                          : command == program.getFileName();
}

File findIcon (const String& name, const Array<File>& dataFolders)
{
    if (File::isAbsolutePath (name))
        return File (name).existsAsFile() ? File (name) : File();

    for (auto& folder : dataFolders)
        for (auto* place : { "icons/hicolor/64x64/apps/", "icons/hicolor/128x128/apps/", "icons/hicolor/256x256/apps/",
                             "icons/hicolor/48x48/apps/", "icons/hicolor/32x32/apps/", "pixmaps/" })
            if (const auto file = folder.getChildFile (place + name + ".png"); file.existsAsFile())
                return file;

    return {};
}
}

File findProgramIconFile (const File& program)
{
    const auto dataFolders = getDataFolders();

    for (auto& folder : dataFolders)
    {
        for (auto& entry : folder.getChildFile ("applications").findChildFiles (File::findFiles, false, "*.desktop"))
        {
            const auto lines = StringArray::fromLines (entry.loadFileAsString());

            if (startsProgram (findValue (lines, "Exec"), program))
                return findIcon (findValue (lines, "Icon"), dataFolders);
        }
    }

    return {};
}
