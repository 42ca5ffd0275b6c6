#include "engine/export/files/ExportRecord.h"

#include "engine/export/files/StagedFolder.h"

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

    if (! file.existsAsFile() || file.getSize() > mostBytes)
        return;

    for (const auto& line : StringArray::fromLines (file.loadFileAsString()))
        if (line.length() > digestLength + 1)
            digests[line.substring (digestLength + 1)] = line.substring (0, digestLength);
}

bool ExportRecord::holds (const File& file) const
{
    const auto entry = digests.find (file.getRelativePathFrom (folder));
    return entry != digests.end() && file.existsAsFile() && digestOf (file) == entry->second;
}

void ExportRecord::add (const String& path, const File& content) { digests[path] = digestOf (content); }

String ExportRecord::getText() const
{
    String text;

    for (const auto& [path, digest] : digests)
        text << digest << " " << path << "\n";

    return text;
}
