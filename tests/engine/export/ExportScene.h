#pragma once

#include "engine/design/KelvaneDesign.h"
#include "engine/export/ProjectExport.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "support/TestWoods.h"

#include <gtest/gtest.h>

/** A project of 200 x 150 mm for exports, and a place for their folders. */
class ExportScene : public testing::Test
{
public:
    ExportScene()
    {
        project.document.widthMM = 200;
        project.document.heightMM = 150;
        project.canvasPixels = { 800, 600 };

        // Red to the left, blue to the right
        pictures.document = Image (Image::ARGB, 800, 600, true, SoftwareImageType());
        pictures.document.clear ({ 0, 0, 400, 600 }, Colours::red);
        pictures.document.clear ({ 400, 0, 400, 600 }, Colours::blue);
        pictures.size = 0; // no photographs
        place.createDirectory();
    }

    ~ExportScene() override { place.deleteRecursively(); }

    /** A sheet over the whole page: a frame of 10 mm with a bar from top to bottom. Valid until the next is added. */
    KelvaneProjectSheet& addFrame (const String& name)
    {
        KelvaneDesign design;
        design.widthMM = 200;
        design.heightMM = 150;
        design.fullSheet = false;
        auto& borders = design.textSheet;
        borders.borderLeftMM = borders.borderTopMM = borders.borderRightMM = borders.borderBottomMM = 10;

        auto bar = makeDesignItem (KelvaneDesignItem::shapeItem, 200, 150);
        bar.setShape (1);
        bar.placement.scale = { 0.1f, 1.0f };
        bar.placement.updateCorners();
        design.items.push_back (bar);

        auto& sheet = project.sheets.emplace_back (KelvaneProjectSheet::fromBuild (design, design.buildSheet()));
        sheet.name = name;
        sheet.number = (int) project.sheets.size();

        KelvaneExportArtwork artwork { String (sheet.number), name, 1, AffineTransform::scale (800, 600) };
        artwork.sheetNumber = sheet.number;
        project.artwork.push_back (artwork);
        return sheet;
    }

    void addBoard (const Path& cutout = {})
    {
        project.background = { "Board", { Colours::tan, Colours::tan }, cutout };
    }

    KelvaneLightboxPlan planFor (const KelvaneSvgExportOptions& options) const
    {
        return planLightbox (project, options);
    }

    bool exportWith (const KelvaneSvgExportOptions& options) const
    {
        return exportProject (project, folder, options, pictures).isComplete();
    }

    /** The file of the export whose name goes on like that after the project's. */
    File getExported (const String& ending) const { return folder.getChildFile (folder.getFileName() + ending); }
    String readInstructions() const { return getExported (" Assembly Instructions.txt").loadFileAsString(); }

    const TestWoods woods;
    KelvaneExportProject project;
    KelvaneExportPictures pictures;
    const File place { File::createTempFile ("export") };
    const File folder { place.getChildFile (String (CharPointer_UTF8 ("K\xc3\xa4"
                                                                      "fer, 1 *"))) };
};
