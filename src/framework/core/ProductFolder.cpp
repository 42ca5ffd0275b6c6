#include "framework/core/ProductFolder.h"

namespace
{
CriticalSection lock;

File& folder()
{
    static File file =
        File::getSpecialLocation (File::userApplicationDataDirectory).getChildFile ("Tamso Kelvane Studio");
    return file;
}
} // namespace

File getProductFolder()
{
    const ScopedLock scope (lock);
    return folder();
}

void setProductFolder (const File& newFolder)
{
    const ScopedLock scope (lock);
    folder() = newFolder;
}
