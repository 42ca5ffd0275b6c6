#pragma once

#include "engine/export/files/ExportRecord.h"

/** Files that appear in a folder all together or not at all. They are written to a hidden folder inside it; only when
    all of them are whole does `publish` move them to their places. Otherwise the folder stays as it was, and one that
    did not exist is gone again. What is written after that takes its place at once.

    Only what an earlier export wrote is taken away or replaced. Where the user has a file of a name that is needed, it
    gets another one. */
class StagedFolder
{
public:
    explicit StagedFolder (const File& folder);
    ~StagedFolder();

    // Paths are relative to the folder, with "/" between names. Each call returns false when the file could not be
    // written whole; publishing, if it is still to come, then fails too. Any thread, one at a time.
    bool write (const String& path, const std::function<bool (OutputStream&)>&);
    bool write (const String& path, const void* data, size_t size);

    /** UTF-8 with CR LF at the end of each line. An empty text is a failure: whoever made it has given up. */
    bool writeTextFile (const String& path, const String& text);

    /** As JPEG or PNG, by the name. A null image writes no file and is no failure. */
    bool writeImageFile (const String& path, const Image&);

    /** Takes away what an earlier export has written of these files, and puts the new ones into place. */
    bool publish (const std::vector<File>& earlierFiles);

    /** The user's files that had to make room: old and new names. */
    const std::map<String, String>& getRenamedFiles() const { return renamed; }

    /** The names of the files that have stayed though they look like an earlier export's. Each is told once. */
    StringArray getStrayFiles() const;

    /** Whether there is anything in the folder but what an export keeps there for itself. */
    static bool isInUse (const File& folder);

private:
    struct Move
    {
        File from, to;
    };

    bool move (const File& from, const File& to);
    bool moveAside (const File&);
    bool makeRoomFor (const File&);
    bool putIntoPlace (const String& path);
    bool putRecordIntoPlace();
    void removeLeftovers() const;

    const File target, staging;
    const bool isNew; // the folder did not exist
    const Time begin = Time::getCurrentTime();
    const ExportRecord earlier; // of what was there before
    ExportRecord record;
    std::map<String, String> renamed;
    std::vector<File> strays;
    bool failed = false, published = false;
    StringArray paths;
    std::vector<Move> moves; // to be undone when one fails

    JUCE_DECLARE_NON_COPYABLE (StagedFolder)
};

/** A file or folder by its exact name; the toolkit takes "~" and "~/..." for the home folder. */
File getChildNamed (const File& folder, const String& nameOrPath);
