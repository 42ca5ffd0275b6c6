#include "ExportScene.h"

#include "engine/design/SvgArtwork.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/ProjectExport.h"
#include "engine/export/files/ProjectSvg.h"
#include "support/FullDisk.h"

// Exported folders, read by other programs.

class Export : public ExportScene
{
public:
    ~Export() override { place.deleteRecursively(); }

    /** What another program measures in the folder's files. */
    var read (const File& folder) const
    {
        ChildProcess reader;
        EXPECT_TRUE (reader.start (StringArray { "python3", SVG_READER, folder.getFullPathName() }));
        const auto text = reader.readAllProcessOutput();
        const auto files = JSON::parse (text);
        EXPECT_TRUE (files.isObject()) << text;
        return files;
    }

    /** What another program draws. */
    Image draw (const String& svg, int dotsPerInch) const
    {
        const auto file = place.getChildFile ("drawing.svg"), png = place.getChildFile ("drawing.png");
        file.replaceWithText (svg);
        ChildProcess renderer;
        EXPECT_TRUE (
            renderer.start (StringArray { "rsvg-convert", "-d", String (dotsPerInch), "-p", String (dotsPerInch), "-o",
                                          png.getFullPathName(), file.getFullPathName() }));
        EXPECT_EQ (renderer.readAllProcessOutput(), "");
        return ImageFileFormat::loadFrom (png);
    }

    static std::map<String, std::string> takeContents (const File& folder)
    {
        std::map<String, std::string> contents;

        for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, true))
        {
            MemoryBlock data;
            file.loadFileAsData (data);
            contents[file.getRelativePathFrom (folder)] = std::string (data.begin(), data.end());
        }

        return contents;
    }

    static KelvaneSvgExportOptions makeBoxOptions()
    {
        KelvaneSvgExportOptions options;
        options.box = options.backdrop = options.jig = true;
        options.spacers = squareSpacers;
        return options;
    }

    /** Three frames, the second with a mark of 20 x 10 mm to engrave on its bar. */
    void addSheets()
    {
        addFrame ("Sky");
        addFrame ("A/B: top?").buildResult.engraving.addRectangle (92, 60, 16, 10);
        addFrame ("Front");
    }

    const File place { File::getSpecialLocation (File::tempDirectory).getNonexistentChildFile ("export", {}) };
    const File folder { place.getChildFile (String (CharPointer_UTF8 ("K\xc3\xa4"
                                                                      "fer, 1 *"))) };
};

constexpr double frameArea = 200 * 150 - 180 * 130 + 20 * 130; // with its bar

TEST_F (Export, cutsWhatWasDesigned)
{
    addSheets();
    place.createDirectory();
    ASSERT_TRUE (exportProject (getProject(), folder, makeBoxOptions()));
    const auto files = read (folder);
    const auto name = folder.getFileName();
    const auto single = "SVG Files/Single Layers/" + name + " Sheet ";

    const auto& whole = files[Identifier ("SVG Files/" + name + ".svg")];
    EXPECT_EQ (whole["width"].toString(), "206mm");
    EXPECT_EQ (whole["viewBox"].toString(), "-3 -3 206 156");
    ASSERT_EQ (whole["shapes"].size(), 4);

    struct Sheet
    {
        String file;
        double width, height, area;
    };

    for (const auto& sheet : { Sheet { single + "1 - Sky.svg", 200, 150, frameArea },
                               { single + "2 - AB top - Engraving.svg", 200, 150, frameArea },
                               { single + "3 - Front.svg", 206, 156, frameArea + 206 * 156 - 200 * 150 } })
    {
        const auto shape = files[Identifier (sheet.file)]["shapes"][0];
        EXPECT_NEAR ((double) shape["width"], sheet.width, 0.002) << sheet.file;
        EXPECT_NEAR ((double) shape["height"], sheet.height, 0.002);
        EXPECT_NEAR ((double) shape["area"], sheet.area, 3);
        EXPECT_EQ ((int) shape["pieces"], 1);
    }

    const auto mark = files[Identifier (single + "2 - AB top - Engraving.svg")]["shapes"][1];
    EXPECT_TRUE (mark["engrave"]);
    EXPECT_EQ (mark["fill"].toString(), "#808080");
    EXPECT_NEAR ((double) mark["area"], 160, 0.01);

    // All that is cut lies on a piece of material, each part closed and in one piece.
    std::map<String, int> parts;

    for (const auto& file : files.getDynamicObject()->getProperties())
    {
        if (! file.name.toString().contains (" of ") && ! file.name.toString().contains ("Assembly Jig.svg"))
            continue;

        EXPECT_EQ (file.value["width"].toString(), "300mm");

        for (const auto& shape : *file.value["shapes"].getArray())
        {
            const Rectangle<double> bounds (shape["x"], shape["y"], shape["width"], shape["height"]);
            EXPECT_TRUE (Rectangle<double> (300, 300).reduced (1.999).contains (bounds)) << shape["id"].toString();
            EXPECT_TRUE (shape["closed"]);
            EXPECT_EQ ((int) shape["pieces"], 1) << shape["id"].toString();
            ++parts[shape["id"].toString().upToFirstOccurrenceOf ("-", false, false)];
        }
    }

    const std::map<String, int> expected {
        { "backdrop", 1 }, { "box", 5 }, { "jig", 13 }, { "sheet", 4 }, { "spacer", 3 }
    }; // one is the mark
    EXPECT_EQ (parts, expected);
    EXPECT_TRUE (files.hasProperty ("Assembly Jig/Assembly Jig - 3D Print (150 mm, 3.1 mm material).stl"));
}

TEST_F (Export, isDrawnTheSameByAnotherProgram)
{
    addSheets();
    auto project = getProject();
    place.createDirectory();
    KelvaneSvgExportOptions options;
    options.engraving = cutMarks;
    const auto picture = draw (buildDocumentSvg (project, options, project.sheets[1]->artworkId), 254);
    ASSERT_EQ (picture.getBounds(), Rectangle<int> (2000, 1500)); // ten pixels to the millimetre
    const Image::BitmapData pixels (picture, Image::BitmapData::readOnly);
    double covered = 0;

    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            covered += pixels.getPixelColour (x, y).getFloatAlpha();

    EXPECT_NEAR (covered / 100, frameArea - 160, 3);

    project.document.displayUnit = 1;
    EXPECT_TRUE (buildDocumentSvg (project, {}).contains ("width=\"7.8740157in\" height=\"5.9055118in\""));
}

TEST_F (Export, keepsDrawingsAndPicturesAsTheyLook)
{
    place.createDirectory();
    String error;
    auto& drawing = add (SheetKind::clipArt);
    drawing.svgDrawable = loadSvgDrawable (
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" viewBox="10 20 300 200"><defs>
            <linearGradient id="a" gradientUnits="userSpaceOnUse" x1="10" y1="0" x2="300" y2="0">
            <stop offset="0" stop-color="#ff0000"/><stop offset="1" stop-color="#0000ff"/></linearGradient></defs>
            <g transform="translate(20 10) rotate(10)"><rect x="30" y="30" width="200" height="90" fill="url(#a)"/></g>
            <circle cx="240" cy="150" r="50" fill="#00a000" stroke="#000000" stroke-width="12"/></svg>)svg",
        error);
    ASSERT_NE (drawing.svgDrawable, nullptr) << error;
    drawing.sheetItem.orientation = 0.3;
    drawing.sheetItem.updateCorners();

    auto& photo = add (SheetKind::clipArt);
    photo.sourcePicture = makeRef<SxImageRgbaBytes> (40, 30);
    photo.sourcePicture->fill ({ 255, 250, 120, 0 });
    photo.sheetItem.center = { 650, 450 };
    photo.sheetItem.scale = { 200, 150 };
    photo.sheetItem.updateCorners();

    SxImageRgbaBytes expected (800, 600);

    for (auto* sheet : { &drawing, &photo })
        sheet->drawSheetInto (expected, SxRect (0, 0, 800, 600), 1);

    Image ours;
    expected.toJuceImage (ours);
    const auto theirs = draw (buildDocumentSvg (getProject(), {}), 102).rescaled (800, 600); // nearly 800 wide
    double difference = 0, covered = 0;

    for (int y = 0; y < 600; y += 3)
        for (int x = 0; x < 800; x += 3)
        {
            const auto a = ours.getPixelAt (x, y).overlaidWith ({}), b = theirs.getPixelAt (x, y);
            const auto alpha = a.getFloatAlpha();
            covered += alpha;
            difference += std::abs (alpha - b.getFloatAlpha())
                          + std::abs (a.getFloatRed() * alpha - b.getFloatRed() * b.getFloatAlpha())
                          + std::abs (a.getFloatBlue() * alpha - b.getFloatBlue() * b.getFloatAlpha());
        }

    EXPECT_GT (covered, 5000);
    EXPECT_LT (difference / covered, 0.03);
}

TEST_F (Export, drawsThePartsOfOneKindSideBySide)
{
    addSheets();
    place.createDirectory();
    const auto options = makeBoxOptions();
    const auto write = [this] (const char* name, const String& svg)
    { place.getChildFile (name).replaceWithText (svg); };
    write ("walls.svg", buildBoxWallsSvg (getProject(), options));
    write ("spacers.svg", buildSpacersSvg (getProject(), options));
    write ("backdrop.svg", buildBackdropSvg (getProject(), options));
    write ("jig.svg", buildJigSvg (getProject(), options));
    EXPECT_TRUE (writeDocumentSvgFile (getProject(), place.getChildFile ("sheets.svg")));
    const auto files = read (place);

    const auto jigSide = String (4 * 97 - 5); // four columns, 5 mm apart
    for (const auto& [name, width, height] : { std::tuple ("walls.svg", String (206), String (4 * 43 - 5)),
                                               { "spacers.svg", "405", "305" },
                                               { "backdrop.svg", "200", "150" },
                                               { "jig.svg", jigSide, jigSide },
                                               { "sheets.svg", "200", "150" } })
    {
        EXPECT_EQ (files[Identifier (name)]["width"].toString(), width + "mm") << name;
        EXPECT_EQ (files[Identifier (name)]["height"].toString(), height + "mm") << name;
    }

    EXPECT_EQ (buildJigSvg (getProject(), {}), "");
}

TEST_F (Export, replacesOnlyItsOwnFiles)
{
    addSheets();
    const auto svgFiles = folder.getChildFile ("SVG Files");
    const auto other = svgFiles.getChildFile (folder.getFileName().replace ("*", "x") + " Parts 1 of 1.svg");
    const auto old = svgFiles.getChildFile (folder.getFileName() + " Parts 9 of 9.svg");
    ASSERT_TRUE (other.create().wasOk() && old.create().wasOk());
    ASSERT_TRUE (exportProject (getProject(), folder, makeBoxOptions()));
    EXPECT_TRUE (other.exists());
    EXPECT_FALSE (old.exists());
    EXPECT_TRUE (folder.getChildFile ("Assembly Jig").exists());

    ASSERT_TRUE (exportProject (getProject(), folder, {}));
    EXPECT_FALSE (folder.getChildFile ("Assembly Jig").exists());
    EXPECT_TRUE (svgFiles.findChildFiles (File::findFiles, false, "*Parts*").size() == 1);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 3) << "cut files, picture, instructions";
}

TEST_F (Export, leavesEverythingAsItWasWhenItFails)
{
    addSheets();
    place.createDirectory();

    {
        const FullDisk disk (1000);
        EXPECT_FALSE (exportProject (getProject(), folder, makeBoxOptions()));
    }

    EXPECT_FALSE (folder.exists());
    ASSERT_TRUE (exportProject (getProject(), folder, makeBoxOptions()));

    // The last file cannot take its place, when all others have taken theirs.
    const auto model = folder.getChildFile ("Assembly Jig").findChildFiles (File::findFiles, false, "*.stl")[0];
    model.deleteFile();
    model.getChildFile ("mine").create();
    const auto before = takeContents (folder);
    getProject().sheets[0]->name = "Night";

    EXPECT_FALSE (exportProject (getProject(), folder, makeBoxOptions()));
    EXPECT_TRUE (takeContents (folder) == before);

    {
        const FullDisk disk (100000); // enough for the drawings, not for the model
        EXPECT_FALSE (exportProject (getProject(), folder, makeBoxOptions()));
    }

    EXPECT_TRUE (takeContents (folder) == before);

    getProject().sheets[0]->buildResult.error = "No room";
    EXPECT_FALSE (exportProject (getProject(), folder, makeBoxOptions()));
    EXPECT_TRUE (takeContents (folder) == before);
}

TEST_F (Export, instructionsNameEveryFileAndNoOther)
{
    addSheets();
    place.createDirectory();

    for (int mix = 0; mix < 64; mix += 5)
    {
        KelvaneSvgExportOptions options;
        options.box = (mix & 1) != 0;
        options.backdrop = (mix & 2) != 0;
        options.bottomAsBack = (mix & 4) != 0;
        options.jig = (mix & 8) != 0;
        options.spacers = mix >> 4;
        options.engraving = mix % 3;
        ASSERT_TRUE (exportProject (getProject(), folder, options));

        StringArray named, written;
        const auto text = folder.getChildFile (folder.getFileName() + " Assembly Instructions.txt").loadFileAsString();

        for (const auto& quoted : StringArray::fromTokens (text, "\"", ""))
            if (quoted.endsWith (".svg") || quoted.endsWith (".stl"))
                named.addIfNotAlreadyThere (quoted.fromLastOccurrenceOf ("/", false, false));

        for (const auto& file : folder.findChildFiles (File::findFiles, true, "*.s*"))
            written.add (file.getFileName());

        named.sort (false);
        written.sort (false);
        EXPECT_EQ (named.joinIntoString ("\n"), written.joinIntoString ("\n")) << "mix " << mix;
        EXPECT_EQ (text.contains ("BUILD IT"), options.box || options.jig || options.spacers > 0);
    }
}

TEST_F (Export, makesEveryKindOfPiece)
{
    addSheets();
    place.createDirectory();

    struct Case
    {
        int style;
        const char* ending;
        int shapes; // of the file with that ending
        double width, height;
    };

    const double sideBySide = 3 * 200 + 2 * 5;

    for (const auto& c : { Case { edgeLitSignStyle, " Panels.svg", 6, sideBySide, 158 },
                           { edgeLitSignStyle, " LED Base.svg", 6, 2 * 164.4 + 5, 45.2 + 5 + 11 + 5 + 11 },
                           { papercutStyle, " Papercut.svg", 3, 200, 150 },
                           { stickerStyle, " Cut Line.svg", 1, 206, 156 },
                           { windowClingStyle, " Cut Line.svg", 1, 206, 156 },
                           { imageTransferStyle, " Iron-on Layers.svg", 1, 200, 150 } })
    {
        KelvaneSvgExportOptions options;
        options.style = c.style;
        options.edgeLitBase = options.mirrorCling = true;
        ASSERT_TRUE (exportProject (getProject(), folder, options)) << c.ending;
        const auto files = read (folder);
        const auto& file = files[Identifier ("SVG Files/" + folder.getFileName() + c.ending)];
        EXPECT_EQ (file["shapes"].size(), c.shapes) << c.ending;
        EXPECT_NEAR (file["width"].toString().getDoubleValue(), c.width, 0.01) << c.ending;
        EXPECT_NEAR (file["height"].toString().getDoubleValue(), c.height, 0.01) << c.ending;
        EXPECT_TRUE (files.hasProperty (folder.getFileName() + " Assembly Instructions.txt"));
    }

    for (auto* sheet : getProject().sheets)
        sheet->setVisible (false);

    KelvaneSvgExportOptions options;
    options.style = imageTransferStyle;
    EXPECT_FALSE (exportProject (getProject(), folder, options)) << "nothing to cut";
}

TEST_F (Export, printsAtItsSizeWithAWhiteBorder)
{
    place.createDirectory();
    KelvaneSvgExportOptions options;
    options.style = windowClingStyle;
    options.mirrorCling = true;
    ASSERT_TRUE (exportProject (getProject(), folder, options));
    const auto file = place.getChildFile ("print.png");
    ASSERT_TRUE (folder.getChildFile (folder.getFileName() + " Print.png").copyFileTo (file));

    ChildProcess reader;
    ASSERT_TRUE (reader.start (StringArray { "identify", "-units", "PixelsPerInch", "-format",
                                             "%w %h %[fx:round(resolution.x)]", file.getFullPathName() }));
    EXPECT_EQ (reader.readAllProcessOutput(), "2434 1843 300"); // 206 x 156 mm

    const auto print = ImageFileFormat::loadFrom (file);
    EXPECT_EQ (print.getPixelAt (0, 0).getAlpha(), 0) << "the border has round corners";
    EXPECT_EQ (print.getPixelAt (1217, 10), Colours::white);
    EXPECT_EQ (print.getPixelAt (600, 900), Colours::blue) << "mirrored";
    EXPECT_EQ (print.getPixelAt (1800, 900), Colours::red);
}
