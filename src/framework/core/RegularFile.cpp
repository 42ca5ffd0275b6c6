#include "framework/core/RegularFile.h"

#include <filesystem>

bool isRegularFile (const File& file)
{
    std::error_code failed;
    return std::filesystem::is_regular_file (file.getFullPathName().toStdString(), failed) && file.getSize() > 0;
}

std::unique_ptr<FileInputStream> openRegularFile (const File& file)
{
    return isRegularFile (file) ? file.createInputStream() : nullptr;
}
