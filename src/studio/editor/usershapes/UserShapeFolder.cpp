#include "studio/editor/usershapes/UserShapeFolder.h"

#include "studio/editor/usershapes/ShapeFile.h"

namespace
{
constexpr int maximumFolderEntries = 2048, maximumDepth = 8;

class Walk
{
public:
    Walk (const File& rootFolder, const UserShapeCache& lastCache, const CancelCallback& cancelCallback)
        : root (rootFolder)
        , known (lastCache)
        , cancelled (cancelCallback)
    {
    }

    /** False ends the walk everywhere. */
    bool scanUserShapeFolder (const File& folder, int depth)
    {
        for (const auto& entry : RangedDirectoryIterator (folder, false, "*", File::findFilesAndDirectories))
        {
            if (cancelled && cancelled())
                return false;

            if (++numEntries > maximumFolderEntries)
                return ! (limitHit = true);

            const auto file = entry.getFile();

            if (entry.isHidden() || file.isSymbolicLink())
                continue;

            const auto name = file.getRelativePathFrom (root).replaceCharacter ('\\', '/');

            if (! entry.isDirectory())
            {
                if (++scan.numFiles > maximumUserShapes)
                    return ! (limitHit = true);

                addFile (entry, name);
            }
            else if (depth >= maximumDepth)
            {
                scan.issues.add (name + ": Folders deeper than eight levels are skipped.");
            }
            else
            {
                scan.signature << "D:" << name << "\n";

                if (! scanUserShapeFolder (file, depth + 1))
                    return false;
            }
        }

        return true;
    }

    UserShapeScan scan;
    UserShapeCache cache;
    bool limitHit = false;

private:
    void addFile (const DirectoryEntry& entry, const String& name)
    {
        const auto key = entry.getFile().getFullPathName() + ":" + String (entry.getFileSize()) + ":"
                         + String (entry.getModificationTime().toMilliseconds());
        scan.signature << key << "\n";

        const auto cached = known.find (key);
        auto shape = cached != known.end() ? cached->second : readShapeFile (entry.getFile(), cancelled);
        shape.name = name;

        if (! shape.unread)
            cache[key] = shape;

        if (shape.isUsable())
            scan.entries.push_back (std::move (shape));
        else
            scan.issues.add (name + ": " + shape.error);
    }

    const File& root;
    const UserShapeCache& known;
    const CancelCallback& cancelled;
    int numEntries = 0;
};
} // namespace

UserShapeScan openUserShapesFolder (const File& root, UserShapeCache& cache, const CancelCallback& cancelled)
{
    Walk walk (root, cache, cancelled);
    auto& scan = walk.scan;

    if (root.createDirectory().wasOk())
        walk.scanUserShapeFolder (root, 0);
    else
        scan.issues.add ("Cannot create or access User Shapes: " + root.getFullPathName());

    if (walk.limitHit)
        scan.issues.add ("Library limit reached: 256 files and 2,048 folder entries. Remove unused files or split the "
                         "library.");

    std::sort (scan.entries.begin(), scan.entries.end(),
               [] (auto& a, auto& b) { return a.name.compareIgnoreCase (b.name) < 0; });
    scan.signature << scan.issues.joinIntoString ("\n");
    cache = std::move (walk.cache);
    return std::move (scan);
}
