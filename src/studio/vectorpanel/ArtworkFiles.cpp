#include "studio/vectorpanel/ArtworkFiles.h"

#include "framework/core/RegularFile.h"
#include "framework/image/ImageDecoder.h"

String explainUnusableDrop (const StringArray& files, const ArtworkKind& kind)
{
    if (files.size() != 1)
        return "Drop one file at a time.";

    // What comes from a browser or a phone can be an address instead.
    const auto stream = File::isAbsolutePath (files[0]) ? openRegularFile (File (files[0])) : nullptr;

    if (stream == nullptr)
        return "The file is empty or unavailable.";

    if (! stream->getFile().hasFileExtension (kind.extensions))
        return kind.unsupported;

    MemoryBlock start;
    stream->readIntoMemoryBlock (start, 8);
    return stream->getFile().hasFileExtension ("svg") || isKnownPictureFormat (start) ? "" : otherPictureFormat;
}
