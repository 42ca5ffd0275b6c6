#include "studio/editor/usershapes/ShapeFile.h"

#include "engine/design/SvgArtwork.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"
#include "framework/core/RegularFile.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/PictureHeader.h"
#include "studio/editor/shelf/ShapeThumbnail.h"
#include "studio/editor/usershapes/PictureShape.h"
#include "studio/vectorpanel/ArtworkFiles.h"
#include "studio/vectorpanel/OutlineDetail.h"

namespace
{
constexpr int64 maxFileBytes = 16 * 1024 * 1024;
constexpr int maxSide = 8192;
constexpr int64 maxPixels = 16 * 1024 * 1024;

const char* const unavailable = "The file is empty or unavailable.";
const char* const tooLarge = "Larger than 16 MB. Export a smaller image.";

using Error = std::runtime_error;

void readDrawing (const MemoryBlock& data, UserShapeEntry& shape, const CancelCallback& cancelled)
{
    if ((int64) data.getSize() > maxSvgBytes)
        throw Error ("Choose an SVG smaller than 2 MB.");

    if (! loadSvgOutline (decodeSvgText (data), shape.outline, shape.engrave, shape.error, cancelled))
        throw Error (shape.error.toStdString());

    // As round as it is drawn, unless that takes more points than a shape may have.
    int points = 0, contours = 0;

    if (! countPathPoints ({ shape.outline, shape.engrave }, points, contours, cancelled) || points <= mostShapePoints)
        return;

    auto bounds = shape.outline.getBounds();

    if (! shape.engrave.isEmpty())
        bounds = bounds.getUnion (shape.engrave.getBounds());

    const auto tolerance = 0.00025 * jmax (bounds.getWidth(), bounds.getHeight());

    for (auto* path : { &shape.outline, &shape.engrave })
        if (! path->isEmpty())
            *path = simplifyPolygonPath (*path, tolerance);
}

void readPicture (const MemoryBlock& data, UserShapeEntry& shape, const CancelCallback& cancelled)
{
    int width = 0, height = 0;

    if (! isKnownPictureFormat (data))
        throw Error (otherPictureFormat);

    if (! readImageHeaderSize (data, width, height))
        throw Error ("Damaged or unrecognized image header.");

    if (width <= 0 || height <= 0 || width > maxSide || height > maxSide || (int64) width * height > maxPixels)
        throw Error ("Image exceeds 8192 pixels per side or 16 megapixels. Resize it first.");

    throwIfCancelled (cancelled);

    MemoryInputStream stream (data, false);
    const auto picture = decodeImage (stream);

    // It may have been turned upright.
    if ((int64) picture.getWidth() * picture.getHeight() != (int64) width * height)
        throw Error ("The image is damaged or cannot be decoded.");

    traceShapeOfPicture (picture, shape, cancelled);
}

/** What both kinds have in common: limits and the thumbnail. */
void checkShapeComplexity (UserShapeEntry& shape, const CancelCallback& cancelled)
{
    int points = 0, contours = 0;

    if (! countPathPoints ({ shape.outline, shape.engrave }, points, contours, cancelled))
        throw Cancelled();

    if (points > mostShapePoints || contours > mostShapeContours)
        throw Error ("Shape is too complex (over 60,000 outline points or 4,096 contours). Simplify it first.");

    if (shape.outline.getBounds().isEmpty())
        throw Error ("No usable outline found.");

    shape.thumbnail = makeShapeThumbnail (shape.outline, shape.engrave);
}
} // namespace

bool readShapeBytes (const File& file, MemoryBlock& data, String& error)
{
    if (! file.hasFileExtension (artworkFiles.extensions))
        error = artworkFiles.unsupported;
    else if (! isRegularFile (file))
        error = unavailable;
    else if (file.getSize() > maxFileBytes)
        error = tooLarge;
    else if (FileInputStream stream (file); stream.openedOk())
        stream.readIntoMemoryBlock (data, maxFileBytes + 1); // it may have grown meanwhile
    else
        error = "The file cannot be read. Check its permissions.";

    return error.isEmpty();
}

UserShapeEntry decodeShapeData (const File& file, const MemoryBlock& data, const CancelCallback& cancelled)
{
    UserShapeEntry shape;

    try
    {
        if (! file.hasFileExtension (artworkFiles.extensions))
            throw Error (artworkFiles.unsupported);

        if (data.isEmpty())
            throw Error (unavailable);

        if ((int64) data.getSize() > maxFileBytes)
            throw Error (tooLarge);

        if (file.hasFileExtension ("svg"))
            readDrawing (data, shape, cancelled);
        else
            readPicture (data, shape, cancelled);

        checkShapeComplexity (shape, cancelled);
    }
    catch (const Cancelled&)
    {
        shape = {};
        shape.error = "Cancelled.";
        shape.unread = true;
    }
    catch (const std::exception& problem)
    {
        shape = {};
        shape.error = describeFailure (problem);
    }

    shape.file = file;
    return shape;
}

UserShapeEntry readShapeFile (const File& file, const CancelCallback& cancelled)
{
    MemoryBlock data;
    UserShapeEntry shape;

    if (readShapeBytes (file, data, shape.error))
        return decodeShapeData (file, data, cancelled);

    shape.file = file;
    shape.unread = true;
    return shape;
}
