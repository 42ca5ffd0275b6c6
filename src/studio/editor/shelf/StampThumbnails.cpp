#include "studio/editor/shelf/StampThumbnails.h"

#include "engine/design/SvgArtwork.h"
#include "framework/core/Attempt.h"
#include "framework/core/ProductFolder.h"
#include "framework/core/ReplaceFile.h"
#include "framework/image/BinaryPack.h"
#include "framework/image/ImageDecoder.h"
#include "studio/editor/shelf/ShapeThumbnail.h"

#include <juce_cryptography/juce_cryptography.h>

static StampThumbnailResult serve (const StampThumbnailJob& job, const CancelCallback&)
{
    MemoryBlock data;
    appendBinaryPackData (job.category, job.entry, data);
    return { job, makeStampThumbnail (job.category, job.entry, data,
                                      getProductFolder().getChildFile ("ThumbnailCache/Shapes-v2")) };
}

StampThumbnails::StampThumbnails()
    : worker ("Stamp thumbnails", serve)
{
}

// Drawing

static Image drawStamp (const MemoryBlock& data)
{
    if (looksLikeSvg (data))
    {
        Path outline, engrave;
        String error;
        const bool isShape =
            loadSvgOutlineAndEngrave (decodeSvgText (data), outline, engrave, error) && ! outline.getBounds().isEmpty();
        return isShape ? makeShapeThumbnail (outline, engrave) : Image();
    }

    MemoryInputStream stream (data, false);
    const auto picture = decodeImage (stream);

    if (picture.isNull())
        return {};

    Image thumbnail (Image::RGB, shapeThumbnailSize, shapeThumbnailSize, true);
    Graphics g (thumbnail);
    g.setImageResamplingQuality (Graphics::highResamplingQuality);
    g.drawImage (picture, thumbnail.getBounds().toFloat());
    return thumbnail;
}

Image makeStampThumbnail (const String& category, const String& entry, const MemoryBlock& data, const File& cacheFolder)
{
    if (data.isEmpty())
        return {};

    // The content is part of the name: a new edition of the shape gets a new picture.
    const auto file = cacheFolder.getChildFile (MD5 ((category + "/" + entry).toUTF8()).toHexString() + "-"
                                                + MD5 (data).toHexString() + ".png");

    if (const auto kept = decodeImage (file);
        kept.getWidth() == shapeThumbnailSize && kept.getHeight() == shapeThumbnailSize)
        return kept;

    Image thumbnail;
    attempt ("A shape of the shelf has no picture", [&] { thumbnail = drawStamp (data); });

    if (thumbnail.isValid() && cacheFolder.createDirectory().wasOk())
        replaceFile (file,
                     [&] (OutputStream& stream) { return PNGImageFormat().writeImageToStream (thumbnail, stream); });

    return thumbnail;
}
