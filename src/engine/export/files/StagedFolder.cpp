#include "engine/export/files/StagedFolder.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/ImageEncoder.h"

#include <filesystem>

File getChildNamed (const File& folder, const String& nameOrPath)
{
    return File (folder.getFullPathName() + File::getSeparatorString() + nameOrPath);
}

StagedFolder::StagedFolder (const File& folder)
    : target (folder)
    , staging (getChildNamed (folder, ".export-" + Uuid().toString().substring (0, 8)))
    , isNew (! folder.exists())
{
    failed = staging.createDirectory().failed();
}

StagedFolder::~StagedFolder()
{
    staging.deleteRecursively();

    if (isNew && ! published)
        target.deleteFile(); // only when it is empty
}

bool StagedFolder::write (const String& path, const std::function<bool (OutputStream&)>& writer)
{
    const auto file = getChildNamed (staging, path);

    if (failed || file.getParentDirectory().createDirectory().failed() || ! replaceFile (file, writer))
    {
        failed = true;
        return false;
    }

    paths.add (path);
    return true;
}

bool StagedFolder::write (const String& path, const void* data, size_t size)
{
    return write (path, [=] (OutputStream& out) { return out.write (data, size); });
}

bool StagedFolder::writeTextFile (const String& path, const String& text)
{
    const auto lines = text.replace ("\r\n", "\n").replace ("\n", "\r\n");
    failed = failed || text.isEmpty();
    return write (path, lines.toRawUTF8(), lines.getNumBytesAsUTF8());
}

bool StagedFolder::writeImageFile (const String& path, const Image& picture)
{
    return picture.isNull()
           || write (path, [&] (OutputStream& out)
                     { return path.endsWith (".jpg") ? encodeJpeg (picture, out, 0.92f) : encodePng (picture, out); });
}

bool StagedFolder::publish (const std::vector<File>& earlierFiles)
{
    if (failed)
        return false;

    for (const auto& file : earlierFiles)
        moveAside (file); // one that cannot be moved stays

    published = std::all_of (paths.begin(), paths.end(), [this] (const String& path) { return putIntoPlace (path); });

    if (! published)
    {
        const auto done = std::exchange (moves, {});
        std::for_each (done.rbegin(), done.rend(), [this] (const Move& step) { move (step.to, step.from); });
    }

    return published;
}

bool StagedFolder::move (const File& from, const File& to)
{
    std::error_code error;
    std::filesystem::rename (from.getFullPathName().toStdString(), to.getFullPathName().toStdString(), error);

    if (error)
        return false;

    moves.push_back ({ from, to });
    return true;
}

bool StagedFolder::moveAside (const File& file)
{
    return ! file.existsAsFile() || move (file, getChildNamed (staging, "earlier-" + String (moves.size())));
}

bool StagedFolder::putIntoPlace (const String& path)
{
    const auto file = getChildNamed (target, path);
    return file.getParentDirectory().createDirectory().wasOk() && ! file.isDirectory()
           && (! file.existsAsFile() || file.hasWriteAccess()) && moveAside (file)
           && move (getChildNamed (staging, path), file);
}
