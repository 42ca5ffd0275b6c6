#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/PictureHeader.h"
#include "studio/editor/shelf/StampThumbnails.h"
#include "studio/editor/usershapes/ShapeFile.h"
#include "studio/editor/usershapes/UserShapeLoader.h"
#include "support/TestPack.h"
#include "framework/widgets/Stage.h"

#include <gtest/gtest.h>

namespace
{
struct ShapeFiles : public testing::Test
{
    ShapeFiles() { folder.createDirectory(); }
    ~ShapeFiles() override { folder.deleteRecursively(); }

    File write (const String& name, const MemoryBlock& data) const
    {
        const auto file = folder.getChildFile (name);
        file.getParentDirectory().createDirectory();
        file.replaceWithData (data.getData(), data.getSize());
        return file;
    }

    File write (const String& name, const String& text) const { return write (name, toBlock (text)); }

    const File folder = File::createTempFile ("shapes");
};

const String star = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 40 20'><path d='M0 0H40V20H0Z'/></svg>";

/** 100 x 100 with a box of 40 x 20 at (30, 40). */
Image drawBox (Colour ground, Colour box)
{
    auto picture = plainImage (100, 100, ground);
    Graphics (picture).fillCheckerBoard ({ 30, 40, 40, 20 }, 40, 20, box, box);
    return picture;
}

Image drawTexture()
{
    auto picture = plainImage (400, 400, Colours::white);
    Graphics (picture).fillCheckerBoard (picture.getBounds().toFloat(), 1, 1, Colours::black, Colours::white);
    return picture;
}

template <size_t size>
std::string bytes (const char (&text)[size])
{
    return { text, size - 1 };
}

/** The start of a PNG file that declares that size. */
MemoryBlock pngHeader (int width, int height)
{
    MemoryOutputStream png;
    png.write ("\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16);
    png.writeIntBigEndian (width);
    png.writeIntBigEndian (height);
    return png.getMemoryBlock();
}

void expectBounds (const Path& path, Rectangle<float> expected)
{
    const auto bounds = path.getBounds();
    EXPECT_TRUE (expected.expanded (1.5f).contains (bounds) && bounds.expanded (1.5f).contains (expected))
        << bounds.toString();
}
} // namespace

TEST_F (ShapeFiles, unusableFilesSayWhy)
{
    auto truncated = toPng (drawBox (Colours::white, Colours::black));
    truncated.setSize (truncated.getSize() / 2);

    String comb = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 200 100'><path d='";

    for (int i = 0; i < 4100; ++i)
        comb << "M" << i % 100 * 2 << " " << i / 100 * 2 << "h1v1h-1z";

    const struct
    {
        const char* name;
        MemoryBlock data;
        const char* error;
    } cases[] = {
        { "notes.txt", MemoryBlock (5, true), "Unsupported format. Use SVG, PNG, JPEG or GIF." },
        { "empty.svg", {}, "The file is empty or unavailable." },
        { "huge.png", MemoryBlock (16 * 1024 * 1024 + 1, true), "Larger than 16 MB. Export a smaller image." },
        { "long.svg", MemoryBlock (2 * 1024 * 1024 + 1, true), "Choose an SVG smaller than 2 MB." },
        { "webp.jpg", MemoryBlock ("RIFF....WEBP", 12),
          "Whatever its name, this is no PNG, JPEG or GIF picture. Save it as JPEG first." },
        { "torn.jpg", MemoryBlock ("\xff\xd8 no header", 12), "Damaged or unrecognized image header." },
        { "wide.png", pngHeader (9000, 100), "Image exceeds 8192 pixels per side or 16 megapixels. Resize it first." },
        { "half.png", truncated, "The image is damaged or cannot be decoded." },
        { "grey.png", toPng (plainImage (50, 50, Colours::grey)),
          "No distinct shape found. Use a contrasting or transparent background." },
        { "weave.png", toPng (drawTexture()),
          "Too much fine detail. Simplify the graphic or remove texture before importing." },
        { "comb.svg", toBlock (comb + "'/></svg>"),
          "Shape is too complex (over 60,000 outline points or 4,096 contours). Simplify it first." },
        { "cut.svg", toBlock (star.substring (0, 60)), "This file is not a valid SVG." },
    };

    for (const auto& test : cases)
    {
        const auto shape = readShapeFile (write (test.name, test.data));
        EXPECT_EQ (shape.error, test.error) << test.name;
        EXPECT_TRUE (shape.outline.isEmpty()) << test.name;
    }

    EXPECT_EQ (readShapeFile (folder.getChildFile ("gone.svg")).error, "The file is empty or unavailable.");
    EXPECT_EQ (
        readShapeFile (write ("box.png", toPng (drawBox (Colours::white, Colours::black))), [] { return true; }).error,
        "Cancelled.");
}

TEST_F (ShapeFiles, roundDrawingsStayRoundUnlessTheyHaveTooManyPoints)
{
    const String begin = "<svg xmlns='http://www.w3.org/2000/svg'><path d='", disc = "a9 9 0 0 1 18 0a9 9 0 0 1-18 0z";
    const auto alone = readShapeFile (write ("disc.svg", begin + "M0 9" + disc + "'/></svg>"));
    EXPECT_NEAR (sheetPathsArea (alone.outline) / (MathConstants<double>::pi * 81), 1, 0.0001);

    auto many = begin;

    for (int i = 0; i < 1600; ++i)
        many << "M" << i % 40 * 20 << " " << i / 40 * 20 << disc;

    EXPECT_EQ (readShapeFile (write ("many.svg", many + "'/></svg>")).error, "");
}

TEST_F (ShapeFiles, theShapeOfAPictureIsFoundOnAnyGround)
{
    const struct
    {
        Colour ground, box;
        bool hadColour;
    } cases[] = { { Colours::white, Colours::black, false },
                  { Colours::black, Colours::white, false },
                  { Colours::transparentBlack, Colours::white, false },
                  { Colours::white, Colours::darkred, true } };

    for (const auto& test : cases)
    {
        const auto shape = readShapeFile (write ("box.png", toPng (drawBox (test.ground, test.box))));
        ASSERT_TRUE (shape.isUsable()) << shape.error;
        expectBounds (shape.outline, { 30, 40, 40, 20 });
        EXPECT_TRUE (shape.engrave.isEmpty());
        EXPECT_EQ (shape.hadColour, test.hadColour);
        EXPECT_EQ (shape.thumbnail.getPixelAt (100, 100), Colours::white);
        EXPECT_EQ (shape.thumbnail.getPixelAt (100, 20), Colours::black);
    }
}

TEST_F (ShapeFiles, photographsStandUpright)
{
    auto picture = drawBox (Colours::white, Colours::black);
    MemoryOutputStream jpeg;
    JPEGImageFormat().writeImageToStream (picture, jpeg);

    // Taken with the camera on its side.
    const auto exif = bytes ("\xff\xe1\0\x22"
                             "Exif\0\0MM\0\x2a\0\0\0\x08\0\1\x01\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0");
    auto photo = jpeg.getMemoryBlock();
    photo.insert (exif.data(), exif.size(), 2);

    expectBounds (readShapeFile (write ("photo.jpg", photo)).outline, { 40, 30, 20, 40 });
}

TEST_F (ShapeFiles, drawingsMayBeInAnyEncoding)
{
    const std::string start ("<svg xmlns='http://www.w3.org/2000/svg'><title>"),
        end ("</title><rect width='40' height='20'/></svg>");
    const auto marked = "\xef\xbb\xbf" + start + "\xc3\xa4" + end, latin = start + "\xe4" + end;
    MemoryOutputStream utf16;
    utf16.writeText (start + end, true, true, nullptr);

    for (auto& data : { utf16.getMemoryBlock(), MemoryBlock (marked.data(), marked.size()),
                        MemoryBlock (latin.data(), latin.size()) })
    {
        const auto shape = readShapeFile (write ("a.svg", data));
        EXPECT_EQ (shape.error, "");
        expectBounds (shape.outline, { 0, 0, 40, 20 });
    }
}

TEST_F (ShapeFiles, flatGreyIsEngraved)
{
    auto picture = drawBox (Colours::white, Colours::black);
    Graphics (picture).fillCheckerBoard ({ 50, 40, 20, 20 }, 20, 20, Colour (0xff808080), Colour (0xff808080));
    const auto fromPicture = readShapeFile (write ("a.png", toPng (picture)));
    expectBounds (fromPicture.outline, { 30, 40, 40, 20 });
    EXPECT_TRUE (fromPicture.engrave.contains (60, 50));
    EXPECT_FALSE (fromPicture.engrave.contains (40, 50));

    const auto fromDrawing = readShapeFile (
        write ("a.svg", "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 40 20'><rect width='20' height='20'/>"
                        "<rect x='20' width='20' height='20' fill='#808080'/></svg>"));
    expectBounds (fromDrawing.outline, { 0, 0, 40, 20 });
    expectBounds (fromDrawing.engrave, { 20, 0, 20, 20 });
}

TEST (ShapeFile, sizesStandInTheHeaders)
{
    // A GIF with a colour table and a comment before its picture, a JPEG with another segment and a fill byte.
    const auto gif = bytes ("GIF89a\x64\0\x64\0\x80\0\0"
                            "abcdef!\xff\x03"
                            "abc\x02"
                            "de\0,\0\0\0\0\x07\0\x05\0\0");
    const auto jpeg = bytes ("\xff\xd8\xff\xe0\0\x04"
                             "ab\xff\xff\xc2\0\x08\x08\0\x05\0\x07\x03");

    for (const auto& file : { gif, jpeg })
    {
        int width = 0, height = 0;
        EXPECT_TRUE (readImageHeaderSize ({ file.data(), file.size() }, width, height));
        EXPECT_EQ (width, 7);
        EXPECT_EQ (height, 5);

        for (size_t length = 0; length < file.size(); ++length)
            EXPECT_FALSE (readImageHeaderSize ({ file.data(), length }, width, height)) << length;
    }
}

TEST_F (ShapeFiles, theFolderIsReadWithItsFolders)
{
    write ("b.svg", star);
    write ("sub/A.svg", star);
    write (".hidden.svg", star);
    write ("readme.txt", String ("hello"));
    write ("1/2/3/4/5/6/7/8/deep.svg", star);
    write ("1/2/3/4/5/6/7/8/9/deeper.svg", star);
    folder.getChildFile ("b.svg").createSymbolicLink (folder.getChildFile ("link.svg"), true);

    UserShapeCache cache;
    const auto scan = openUserShapesFolder (folder, cache);
    StringArray names;

    for (const auto& shape : scan.entries)
        names.add (shape.name);

    EXPECT_EQ (names.joinIntoString (" "), "1/2/3/4/5/6/7/8/deep.svg b.svg sub/A.svg");
    auto issues = scan.issues;
    issues.sort (false);
    EXPECT_EQ (issues.joinIntoString ("|"), "1/2/3/4/5/6/7/8/9: Folders deeper than eight levels are skipped.|"
                                            "readme.txt: Unsupported format. Use SVG, PNG, JPEG or GIF.");

    EXPECT_EQ (openUserShapesFolder (folder, cache).signature, scan.signature);
    folder.getChildFile ("b.svg").setLastModificationTime (Time (2020, 1, 1, 0, 0));
    EXPECT_NE (openUserShapesFolder (folder, cache).signature, scan.signature);
}

TEST_F (ShapeFiles, aShapeWhoseReadingWasCancelledIsReadAgain)
{
    write ("box.png", toPng (drawBox (Colours::white, Colours::black)));
    UserShapeCache cache;
    int numQuestions = 0;

    EXPECT_TRUE (openUserShapesFolder (folder, cache, [&] { return ++numQuestions > 1; }).entries.empty());
    EXPECT_EQ (openUserShapesFolder (folder, cache).entries.size(), 1u);
}

TEST_F (ShapeFiles, importsAreCopiedUnderFreeNames)
{
    const auto source = write ("outside/star.svg", star);
    UserShapeLoader loader (folder.getChildFile ("library"));
    std::unique_ptr<UserShapeLoadResult> result;

    const auto import = [&] (const File& file, const String& content = {})
    {
        loader.requestImport (file, toBlock (content));
        return waitUntil (
            [&]
            {
                result = loader.takeResult();
                return result != nullptr && result->importRequested;
            });
    };

    ASSERT_TRUE (import (source));
    EXPECT_EQ (result->importedName, "star.svg");
    ASSERT_TRUE (import (source));
    EXPECT_EQ (result->importedName, "star(2).svg");
    ASSERT_TRUE (import (File ("/nowhere/.made here.svg"), star));
    EXPECT_EQ (result->importedName, "made here.svg");
    EXPECT_EQ (result->library.entries.size(), 3u);
    ASSERT_TRUE (import (File ("/nowhere/~.~moon.svg"), star));
    EXPECT_EQ (result->importedName, "moon.svg");
    EXPECT_EQ (loader.folder.getChildFile ("star(2).svg").loadFileAsString(), star);

    ASSERT_TRUE (import (write ("bad.svg", String ("<svg"))));
    EXPECT_EQ (result->importError, "bad.svg: This file is not a valid SVG.");

    for (int i = 0; i < 254; ++i)
        loader.folder.getChildFile (String (i) + ".txt").create();

    ASSERT_TRUE (import (source));
    EXPECT_EQ (result->importError, "star.svg: The library already contains 256 files. Remove unused files before "
                                    "importing another shape.");
    EXPECT_TRUE (result->library.issues.contains ("Library limit reached: 256 files and 2,048 folder entries. Remove "
                                                  "unused files or split the library."));
}

TEST_F (ShapeFiles, stampsThatArePicturesAreShownAsTheyAre)
{
    const auto thumbnail = makeStampThumbnail ("Animals", "cat", toPng (plainImage (16, 16, Colours::red)), folder);
    EXPECT_EQ (thumbnail.getPixelAt (100, 100), Colours::red);
    EXPECT_TRUE (makeStampThumbnail ("Animals", "cat", toBlock ("no picture"), folder).isNull());
}

TEST_F (ShapeFiles, stampPicturesAreKeptAndRedrawnWhenTheyDoNotFit)
{
    const auto draw = [&] { return makeStampThumbnail ("Animals", "star", toBlock (star), folder); };
    EXPECT_EQ (draw().getPixelAt (100, 100), Colours::white);

    const auto files = folder.findChildFiles (File::findFiles, false);
    ASSERT_EQ (files.size(), 1);
    const auto replace = [&] (const Image& picture)
    {
        const auto png = toPng (picture);
        files[0].replaceWithData (png.getData(), png.getSize());
    };

    replace (plainImage (200, 200, Colours::red));
    EXPECT_EQ (draw().getPixelAt (100, 100), Colours::red);
    replace (plainImage (100, 100, Colours::red));
    EXPECT_EQ (draw().getPixelAt (100, 100), Colours::white);
    EXPECT_EQ (decodeImage (files[0]).getWidth(), 200);

    EXPECT_TRUE (makeStampThumbnail ("Animals", "cut", toBlock (star.substring (0, 60)), folder).isNull());
}
