#pragma once

#include "framework/core/toolkit.h"

/** Which files of a folder an export has written, kept in a hidden file among them. One that was changed or replaced
    since then is the user's, and so is every file of a folder without such a record. */
class ExportRecord
{
public:
    static constexpr const char* fileName = ".kelvane-export";

    explicit ExportRecord (const File& folder);

    static bool isIn (const File& folder);

    /** Whether the file is still as an export wrote it. */
    bool holds (const File&) const;

    /** All that are there, changed ones too. */
    std::vector<File> getFiles() const;
    void clear() { digests.clear(); }

    /** @param path     where the file is to lie, relative to the folder
        @param content  the same file, wherever it is now */
    void add (const String& path, const File& content);

    String getText() const;

private:
    const File folder;
    std::map<String, String> digests; // by relative path
};
