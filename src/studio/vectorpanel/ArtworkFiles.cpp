#include "studio/vectorpanel/ArtworkFiles.h"

#include "framework/core/RegularFile.h"

String explainUnusableDrop (const StringArray& files, const ArtworkKind& kind)
{
    if (files.size() != 1)
        return "Drop one file at a time.";

    // What comes from a browser or a phone can be an address instead.
    if (! File::isAbsolutePath (files[0]) || openRegularFile (File (files[0])) == nullptr)
        return "The file is empty or unavailable.";

    return File (files[0]).hasFileExtension (kind.extensions) ? "" : kind.unsupported;
}
