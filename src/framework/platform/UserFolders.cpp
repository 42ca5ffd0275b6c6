#include "framework/platform/UserFolders.h"

File getUserRuntimeFolder()
{
    const auto path = SystemStats::getEnvironmentVariable ("XDG_RUNTIME_DIR", {});
    const auto folder = File::isAbsolutePath (path) ? File (path) : File();

    return folder.isDirectory() && folder.hasWriteAccess() ? folder : File();
}
