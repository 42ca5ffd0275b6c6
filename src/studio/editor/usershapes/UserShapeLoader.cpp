#include "studio/editor/usershapes/UserShapeLoader.h"

#include "framework/core/ReplaceFile.h"
#include "studio/editor/usershapes/ShapeFile.h"

namespace
{
/** A free name in the folder. A file that began with a dot would never be listed, a shell takes a "~" for a
    home folder, and file systems limit names. */
File findFreeFile (const File& folder, const File& source)
{
    constexpr size_t mostBytes = 200;
    auto name = source.getFileNameWithoutExtension().trimCharactersAtStart (".~");

    while (name.getNumBytesAsUTF8() > mostBytes)
        name = name.dropLastCharacters (1);

    return folder.getNonexistentChildFile (name.isEmpty() ? "Shape" : name, source.getFileExtension(), true);
}
} // namespace

UserShapeLoader::UserShapeLoader (const File& libraryFolder)
    : folder (libraryFolder)
    , worker ("User shape library", [this] (auto& request, auto& cancelled) { return serve (request, cancelled); })
{
    requestRescan();
}

void UserShapeLoader::requestRescan()
{
    if (! waiting)
        waiting = Request(); // an import looks through the folder, too

    postWaiting();
}

void UserShapeLoader::requestImport (const File& file, MemoryBlock content)
{
    waiting = Request { file, std::move (content) };
    postWaiting();
}

std::unique_ptr<UserShapeLoadResult> UserShapeLoader::takeResult()
{
    auto result = worker.takeResult();
    postWaiting();
    return result;
}

void UserShapeLoader::postWaiting()
{
    if (waiting && ! worker.isBusy())
        worker.post (*std::exchange (waiting, std::nullopt));
}

UserShapeLoadResult UserShapeLoader::serve (const Request& request, const CancelCallback& cancelled)
{
    UserShapeLoadResult loaded;
    loaded.importRequested = request.file != File();

    if (loaded.importRequested)
        if (const auto error = importShape (request, loaded.importedName, cancelled); error.isNotEmpty())
            loaded.importError = request.file.getFileName() + ": " + error;

    loaded.library = openUserShapesFolder (folder, cache, cancelled);
    return loaded;
}

/** Returns what went wrong. The file is copied as it is. */
String UserShapeLoader::importShape (const Request& request, String& importedName, const CancelCallback& cancelled)
{
    auto content = request.content;
    String error;

    if (content.isEmpty() && ! readShapeBytes (request.file, content, error))
        return error;

    if (const auto shape = decodeShapeData (request.file, content, cancelled); ! shape.isUsable())
        return shape.error;

    if (openUserShapesFolder (folder, cache, cancelled).numFiles >= maximumUserShapes)
        return libraryIsFullMessage;

    if (! folder.createDirectory())
        return "The selected User Shapes folder is not writable.";

    const auto target = findFreeFile (folder, request.file);

    if (! replaceFile (target, content.getData(), content.getSize()))
        return "Could not save the shape. Check folder permissions and free disk space.";

    importedName = target.getFileName();
    return {};
}
