#include "engine/design/SvgArtwork.h"
#include "engine/export/files/ProjectSvg.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "studio/app/ExportRecords.h"
#include "studio/sheets/SheetScene.h"
#include "support/DrawSvg.h"

/** Layers on a page of 200 x 150 mm. */
class ExportRecords : public SheetScene
{
public:
    ExportRecords()
    {
        document.widthMM = pageWidthMM = 200;
        document.heightMM = pageHeightMM = 150;
        setCanvas (800, 600);
    }

    KelvaneExportProject collect() const
    {
        std::vector<KelvaneEffect*> sheets;

        for (auto* layer : stack.getLayers())
            if (auto* sheet = dynamic_cast<KelvaneEffect*> (layer))
                sheets.push_back (sheet);

        return collectExportProject (sheets, document, { 800, 600 });
    }

    KelvaneDocument document;
};

TEST_F (ExportRecords, hiddenSheetsKeepTheirNumbersAndTheirFaults)
{
    add (SheetKind::background);
    auto& hidden = addDesign();
    hidden.name = "Sky";
    hidden.buildResult.error = "No room";
    hidden.setVisible (false);
    addDesign (Colours::green).name = "Hills";

    const auto project = collect();
    const auto exported = listExportSheetLayers (project);
    ASSERT_EQ (exported.size(), 1u);
    EXPECT_EQ (std::tuple (exported[0]->name, exported[0]->number), std::tuple (String ("Hills"), 2));
    EXPECT_EQ (exported[0]->material.colour, Colours::green);
    EXPECT_EQ (project.artwork.size(), 1u);
    EXPECT_TRUE (project.background.has_value() && project.buildFailure.isEmpty());

    hidden.setVisible (true);
    EXPECT_EQ (collect().buildFailure, "The design sheet \"Sky\" could not build. Review it in Edit Sheet.");
}

TEST_F (ExportRecords, keepsDrawingsAndPicturesAsTheyLook)
{
    String error;
    auto& drawing = add (SheetKind::clipArt);
    drawing.svgDrawable = loadSvgDrawable (
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" viewBox="10 20 300 200"><defs>
            <linearGradient id="a" gradientUnits="userSpaceOnUse" x1="10" y1="0" x2="300" y2="0">
            <stop offset="0" stop-color="#ff0000"/><stop offset="1" stop-color="#0000ff"/></linearGradient></defs>
            <g transform="translate(20 10) rotate(10)"><rect x="30" y="30" width="200" height="90" fill="url(#a)"/></g>
            <circle cx="240" cy="150" r="50" fill="#00a000" stroke="#000000" stroke-width="12"/>
            <path d="M30 150 L120 130 L100 200" fill="#c00000"/>
            <g style="display:none"><path d="M20 30h250v160h-250z"/></g></svg>)svg",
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
    const auto theirs = drawSvg (buildDocumentSvg (collect(), {}, {}), 102).rescaled (800, 600); // nearly 800 wide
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
