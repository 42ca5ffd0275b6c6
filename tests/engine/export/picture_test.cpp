#include "ExportScene.h"

#include "engine/export/pictures/ProductPicture.h"
#include "engine/export/texts/ProductTexts.h"
#include "support/DrawSvg.h"

// The pictures and prints in an exported folder.

class ExportedPictures : public ExportScene
{
public:
    /** "591 945 300": pixels and dots to the inch, as another program reads them. */
    String identify (const File& picture) const
    {
        const auto file = place.getChildFile ("print.png"); // without signs that it would read as a pattern
        EXPECT_TRUE (picture.copyFileTo (file));
        ChildProcess reader;
        reader.start (StringArray { "identify", "-units", "PixelsPerInch", "-format", "%w %h %[fx:round(resolution.x)]",
                                    file.getFullPathName() });
        return reader.readAllProcessOutput();
    }

    static KelvaneSvgExportOptions inStyle (ProjectStyle style)
    {
        KelvaneSvgExportOptions options;
        options.style = style;
        options.box = options.backdrop = options.edgeLitBase = options.mirrorCling = true;
        return options;
    }

    /** 100 x 80 mm, off the middle and unlike its mirror image. */
    void addTriangularCutout()
    {
        Path triangle;
        triangle.addTriangle (20, 30, 120, 110, 20, 110);
        addBoard (triangle);
    }
};

TEST_F (ExportedPictures, everyStyleWritesThoseThatItsInstructionsName)
{
    addBoard();
    addFrame ("Hills");
    addFrame ("Trees");
    pictures.size = 64;

    // One after the other into the same folder: none is left from the style before.
    for (const auto& [style, expected] :
         { std::pair (lightboxStyle, "Assembled.png, Digital Box.jpg, Pieces - Backdrop.jpg, Pieces - Box.jpg, Pieces "
                                     "- Layers.jpg, Preview.png"),
           { papercutStyle, "Photo.jpg, Pieces - Layers.jpg, Preview.png" },
           { stickerStyle, "Photo.jpg, Preview.png, Print.png" },
           { edgeLitSignStyle, "Photo.jpg, Preview.png" },
           { magnetStyle, "Photo.jpg, Preview.png, Print.png" },
           { windowClingStyle, "Photo.jpg, Preview.png, Print.png" },
           { imageTransferStyle, "Photo.jpg, Preview.png, Sublimation Print.png" } })
    {
        ASSERT_TRUE (exportWith (inStyle (style)));
        StringArray written;

        for (const auto& file : folder.findChildFiles (File::findFiles, false, "*.png;*.jpg"))
        {
            const auto ending = file.getFileName().substring (folder.getFileName().length() + 1);
            const auto picture = ImageFileFormat::loadFrom (file);
            written.add (ending);
            EXPECT_EQ (jmax (picture.getWidth(), picture.getHeight()) == pictures.size, ! ending.contains ("Pr"))
                << ending;
        }

        written.sort (false);
        EXPECT_EQ (written.joinIntoString (", "), expected);

        for (const auto& quoted : StringArray::fromTokens (readInstructions(), "\"", ""))
            EXPECT_TRUE (! (quoted.endsWith (".png") || quoted.endsWith (".jpg"))
                         || folder.getChildFile (quoted).exists())
                << quoted;
    }

    pictures.document = {};
    EXPECT_FALSE (exportWith ({}));
}

TEST_F (ExportedPictures, aPrintHasItsSizeAndAWhiteBorder)
{
    ASSERT_TRUE (exportWith (inStyle (windowClingStyle)));
    EXPECT_EQ (identify (getExported (" Print.png")), "2434 1843 300"); // 206 x 156 mm

    const auto print = ImageFileFormat::loadFrom (getExported (" Print.png"));
    EXPECT_EQ (print.getPixelAt (0, 0).getAlpha(), 0) << "the border has round corners";
    EXPECT_EQ (print.getPixelAt (1217, 10), Colours::white);
    EXPECT_EQ (print.getPixelAt (600, 900), Colours::blue) << "mirrored";
    EXPECT_EQ (print.getPixelAt (1800, 900), Colours::red);
}

TEST_F (ExportedPictures, theCutLineLiesOnThePrint)
{
    addTriangularCutout();

    for (const auto style : { stickerStyle, windowClingStyle })
    {
        ASSERT_TRUE (exportWith (inStyle (style)));
        const auto print = ImageFileFormat::loadFrom (getExported (" Print.png"));
        const auto cutFile = folder.getChildFile ("SVG Files").getChildFile (folder.getFileName() + " Cut Line.svg");
        const auto cut = drawSvg (cutFile.loadFileAsString(), 300);
        ASSERT_EQ (cut.getBounds(), print.getBounds());
        int apart = 0;

        for (int y = 0; y < cut.getHeight(); y += 2)
            for (int x = 0; x < cut.getWidth(); x += 2)
                apart += std::abs (cut.getPixelAt (x, y).getAlpha() - print.getPixelAt (x, y).getAlpha()) == 255;

        EXPECT_EQ (apart, 0) << "nowhere a whole pixel";
        EXPECT_EQ (print.getPixelAt (60, 200).isOpaque(), style == stickerStyle);
    }
}

TEST_F (ExportedPictures, aSublimationPrintIsAsLargeAsItsInstructionsSay)
{
    addTriangularCutout();
    addFrame ("Hills");
    ASSERT_TRUE (exportWith (inStyle (imageTransferStyle)));
    EXPECT_EQ (identify (getExported (" Sublimation Print.png")), "1182 945 300");

    for (auto* size : { "300 DPI, 100.0 mm x 80.0 mm", "100% scale (3.94 in wide)", "size it to 7.87 in wide" })
        EXPECT_TRUE (readInstructions().contains (size)) << size;

    const auto summary =
        describeProductStyle (project.document, collectExportSheets (project), inStyle (imageTransferStyle), 1);
    EXPECT_TRUE (summary.contains ("sublimation print, 100.0 mm x 80.0 mm")) << summary;
}

TEST_F (ExportedPictures, aPrintedPieceIsPhotographedInItsOwnSetting)
{
    addFrame ("Hills");
    const auto sceneOf = [this] (ProjectStyle style)
    { return buildPrintedScene (planProductPicture (project, inStyle (style), {}, 64), pictures.document); };

    for (const auto& [style, thickness, surface, mode, onWood] :
         { std::tuple (stickerStyle, 0.2, slabSurface, printedPieceScene, false),
           { magnetStyle, 2.5, tableSurface, printedPieceScene, true },
           { windowClingStyle, 0.2, glassSurface, printedPieceScene, false },
           { imageTransferStyle, 1.2, tableSurface, transferBlankScene, true } })
    {
        const auto scene = sceneOf (style);
        EXPECT_EQ (std::tuple (scene.thicknessMM, scene.surfaceKind, scene.sceneMode, scene.surfaceTexture.isValid()),
                   std::tuple (thickness, surface, mode, onWood));
        EXPECT_EQ ((uint32) scene.seed, 1996192677u);
    }

    EXPECT_EQ (sceneOf (imageTransferStyle).surfaceColour, Colour (0xff253b2a)) << "blank 7, darkened";
    EXPECT_EQ (sceneOf (windowClingStyle).pieces.at (0).fill.image.getPixelAt (600, 900), Colours::red)
        << "not mirrored";
}
