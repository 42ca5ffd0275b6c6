#include "studio/editor/usershapes/UserShapeLoader.h"

#include "framework/core/ReplaceFile.h"
#include "studio/editor/usershapes/ShapeFile.h"

namespace
{
/** A free name in the folder. A file that began with a dot would never be listed, and file systems limit names. */
File findFreeFile (const File& folder, const File& source)
{
    constexpr size_t mostBytes = 200;
    auto name = source.getFileNameWithoutExtension().trimCharactersAtStart (".");

    while (name.getNumBytesAsUTF8() > mostBytes)
        name = name.dropLastCharacters (1);

    return folder.getNonexistentChildFile (name.isEmpty() ? "Shape" : name, source.getFileExtension(), true);
}
} // namespace

UserShapeLoader::UserShapeLoader (const File& libraryFolder)
    : Thread ("User shape library")
    , folder (libraryFolder)
{
    requestScan();
    startThread (Priority::low);
}

UserShapeLoader::~UserShapeLoader()
{
    signalThreadShouldExit();
    notify();
    waitForThreadToExit (-1);
}

void UserShapeLoader::requestScan()
{
    const ScopedLock sl (lock);

    if (waiting == nullptr)
        waiting = std::make_unique<Request>(); // an import looks through the folder, too

    notify();
}

void UserShapeLoader::requestImport (const File& file, MemoryBlock content)
{
    const ScopedLock sl (lock);
    waiting = std::make_unique<Request> (Request { file, std::move (content) });
    notify();
}

std::unique_ptr<UserShapeLoadResult> UserShapeLoader::takeResult()
{
    const ScopedLock sl (lock);
    notify();
    return std::move (result);
}

std::unique_ptr<UserShapeLoader::Request> UserShapeLoader::takeRequest()
{
    const ScopedLock sl (lock);
    return result == nullptr ? std::move (waiting) : nullptr;
}

void UserShapeLoader::run()
{
    while (! threadShouldExit())
    {
        const auto request = takeRequest();

        if (request == nullptr)
        {
            wait (-1);
            continue;
        }

        auto loaded = std::make_unique<UserShapeLoadResult>();
        loaded->importRequested = request->file != File();

        if (loaded->importRequested)
            if (const auto error = importShape (*request, loaded->importedName); error.isNotEmpty())
                loaded->importError = request->file.getFileName() + ": " + error;

        loaded->library = openUserShapesFolder (folder, cache, [this] { return threadShouldExit(); });

        if (threadShouldExit())
            return;

        const ScopedLock sl (lock);
        result = std::move (loaded);
    }
}

/** Returns what went wrong. The file is copied as it is. */
String UserShapeLoader::importShape (const Request& request, String& importedName)
{
    const CancelCallback cancelled = [this] { return threadShouldExit(); };
    auto content = request.content;
    String error;

    if (content.isEmpty() && ! readShapeBytes (request.file, content, error))
        return error;

    if (const auto shape = decodeShapeData (request.file, content, cancelled); ! shape.isUsable())
        return shape.error;

    if (openUserShapesFolder (folder, cache, cancelled).numFiles >= maximumUserShapes)
        return "The library already contains 256 files. Remove unused files before importing another shape.";

    if (! folder.createDirectory())
        return "The selected User Shapes folder is not writable.";

    const auto target = findFreeFile (folder, request.file);

    if (! replaceFile (target, content.getData(), content.getSize()))
        return "Could not save the shape. Check folder permissions and free disk space.";

    importedName = target.getFileName();
    return {};
}
