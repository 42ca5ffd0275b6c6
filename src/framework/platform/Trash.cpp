#include "framework/platform/Trash.h"

// The toolkit only uses a trash folder that is there already and forgets where the file came from.

static File getTrashFolder()
{
    const auto data = SystemStats::getEnvironmentVariable ("XDG_DATA_HOME", {});
    const auto parent = File::isAbsolutePath (data)
                            ? File (data)
                            : File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share");
    return parent.getChildFile ("Trash");
}

bool moveToTrash (const File& file)
{
    const auto files = getTrashFolder().getChildFile ("files"), notes = getTrashFolder().getChildFile ("info");

    if (! file.exists() || files.createDirectory().failed() || notes.createDirectory().failed())
        return false;

    const auto target = files.getNonexistentChildFile (file.getFileNameWithoutExtension(), file.getFileExtension());
    const auto note = notes.getChildFile (target.getFileName() + ".trashinfo");
    const auto path = URL::addEscapeChars (file.getFullPathName(), false).replace ("%2F", "/");
    const auto text = "[Trash Info]\nPath=" + path
                      + "\nDeletionDate=" + Time::getCurrentTime().formatted ("%Y-%m-%dT%H:%M:%S") + "\n";

    if (note.replaceWithText (text, false, false, "\n") && file.moveFileTo (target))
        return true;

    note.deleteFile();
    return false;
}
