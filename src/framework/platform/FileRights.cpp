#include "framework/platform/FileRights.h"

#include <sys/stat.h>
#include <unistd.h>

bool mayReplace (const File& file)
{
    struct stat folder = {}, own = {};

    if (! file.hasWriteAccess() || stat (file.getFullPathName().toRawUTF8(), &own) != 0
        || stat (file.getParentDirectory().getFullPathName().toRawUTF8(), &folder) != 0)
        return false;

    // Members of a folder for all may write each other's files there, but often not remove them.
    const auto user = geteuid();
    return (folder.st_mode & S_ISVTX) == 0 || user == 0 || user == own.st_uid || user == folder.st_uid;
}
