#pragma once

#include "engine/export/plan/ExportSheets.h"
#include "studio/sheets/SheetScene.h"

/** A project of 200 x 150 mm for exports. */
class ExportScene : public SheetScene
{
public:
    ExportScene()
    {
        pageWidthMM = 200;
        pageHeightMM = 150;
        setCanvas (800, 600);
    }

    /** A sheet over the whole page: a frame of 10 mm with a bar from top to bottom. */
    KelvaneEffect& addFrame (const String& name)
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

        auto& sheet = add (SheetKind::design);
        sheet.applyBuiltDesign (design, design.buildSheet(), false);
        sheet.name = name;
        EXPECT_TRUE (sheet.buildResult.isUsable()) << sheet.buildResult.error;
        return sheet;
    }

    KelvaneExportProject getProject() const
    {
        KelvaneExportProject project;
        project.document.widthMM = pageWidthMM;
        project.document.heightMM = pageHeightMM;
        project.canvasPixels = { canvas->width, canvas->height };
        project.renderFullSize = [size = project.canvasPixels] (const auto& job)
        {
            // Red to the left, blue to the right
            Image picture (Image::ARGB, size.x, size.y, true, SoftwareImageType());
            Graphics g (picture);
            g.fillAll (Colours::red);
            g.setColour (Colours::blue);
            g.fillRect (picture.getBounds().removeFromRight (size.x / 2));
            return job (picture);
        };

        for (auto* layer : stack.getLayers())
            if (auto* sheet = dynamic_cast<KelvaneEffect*> (layer))
                project.sheets.push_back (sheet);

        return project;
    }
};
