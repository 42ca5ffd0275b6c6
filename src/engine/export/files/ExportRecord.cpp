#include "engine/export/files/ExportRecord.h"

#include "engine/export/files/StagedFolder.h"
#include "framework/core/RegularFile.h"

#include <juce_cryptography/juce_cryptography.h>

namespace
{
constexpr int64 mostBytes = 1 << 20;
constexpr int digestLength = 32;

String digestOf (const File& file) { return MD5 (file).toHexString(); }
}

ExportRecord::ExportRecord (const File& exportFolder)
    : folder (exportFolder)
{
    const auto file = getChildNamed (folder, fileName);

    if (! isRegularFile (file) || file.getSize() > mostBytes)
        return;

    for (const auto& line : StringArray::fromLines (file.loadFileAsString()))
        if (line.length() > digestLength + 1)
            digests[line.substring (digestLength + 1)] = line.substring (0, digestLength);
}

bool ExportRecord::isIn (const File& folder) { return getChildNamed (folder, fileName).existsAsFile(); }

bool ExportRecord::holds (const File& file) const
{
    const auto entry = digests.find (file.getRelativePathFrom (folder));
    return entry != digests.end() && isRegularFile (file) && digestOf (file) == entry->second;
}

std::vector<File> ExportRecord::getFiles() const
{
    std::vector<File> files;

    for (const auto& entry : digests)
        if (const auto file = getChildNamed (folder, entry.first); isRegularFile (file) && file.isAChildOf (folder))
            files.push_back (file); // the record may come from somebody else, with paths that lead out of the folder

    return files;
}

void ExportRecord::add (const String& path, const File& content) { digests[path] = digestOf (content); }

String ExportRecord::getText() const
{
    String text;

    for (const auto& [path, digest] : digests)
        text << digest << " " << path << "\n";

    return text;
}
