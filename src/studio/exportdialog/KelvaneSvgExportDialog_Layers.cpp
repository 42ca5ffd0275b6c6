#include "engine/export/parts/BoxParts.h"
#include "framework/core/Resources.h"
#include "studio/exportdialog/KelvaneSvgExportDialog.h"
#include "studio/exportdialog/LightboxSummary.h"

// The layers that an export makes, as a list, and the selected one as a picture.

namespace
{
const Colour backPanelColour (0xffad824e);

/** What becomes of a sheet's engraving. */
int getEngravingMode (const KelvaneSvgExportOptions& options)
{
    switch (options.style)
    {
        case lightboxStyle: return options.engraving;
        case papercutStyle:
        case imageTransferStyle: return cutMarks;
        case edgeLitSignStyle:
        case stickerStyle:
        case magnetStyle:
        case windowClingStyle: break;
    }

    return engraveMarks;
}
}

std::vector<KelvaneSvgExportDialog::LayerRow> KelvaneSvgExportDialog::listLayerRows() const
{
    std::vector<LayerRow> rows;

    for (int i = 0; i < (int) sheets.sheets.size(); ++i)
        rows.push_back ({ LayerRow::sheet, i });

    if (plan.backdrop)
        rows.push_back ({ LayerRow::backdrop });

    if (hasBox())
    {
        if (! plan.bottomAsBack)
            rows.push_back ({ LayerRow::backPanel });

        rows.front().boxFront = true;
        rows.back().boxBack = true;
    }

    return rows;
}

KelvaneSheetLayerList::Row KelvaneSvgExportDialog::describeRow (const LayerRow& row) const
{
    const auto toUnitSquare = AffineTransform::scale ((float) (1 / jmax (1.0, sheets.pageWidthMM)),
                                                      (float) (1 / jmax (1.0, sheets.pageHeightMM)));
    KelvaneSheetLayerList::Row shown;

    if (row.kind == LayerRow::sheet)
    {
        const auto& sheet = sheets.sheets[(size_t) row.sheetIndex];
        shown.name = sheet.name;
        shown.fill = sheet.fill.transformed (toUnitSquare);

        if (row.boxFront)
            shown.tooltip = "Box front: this sheet grows by the material thickness on every side to cover the walls.";
        else if (row.boxBack)
            shown.tooltip = "Box back: this sheet closes the box in place of a back panel, growing by the material "
                            "thickness on every side.";
    }
    else if (row.kind == LayerRow::backdrop)
    {
        shown.name = "Backdrop";
        shown.fill = sheets.backgroundFill.transformed (toUnitSquare);
        shown.tooltip = row.boxBack ? "Box back: the backdrop closes the box in place of a back panel, at the box's "
                                      "outside size."
                                    : "The backdrop sits behind the bottom sheet, lit from the light space behind it.";
    }
    else
    {
        shown.name = "Back Panel";
        shown.fill = backPanelColour;
        shown.tooltip = "Box back: a separate panel cut with the box walls. It closes the box behind the stack.";
    }

    if (row.boxFront || row.boxBack)
        shown.roleImage = getInterfaceImage (row.boxFront ? "layer_box_front" : "layer_box_back");

    return shown;
}

void KelvaneSvgExportDialog::updateLayerList()
{
    if (auto rows = listLayerRows(); rows != layerRows)
    {
        const int selected = layerList.getSelectedRow(), count = (int) rows.size();
        layerRows = std::move (rows);

        std::vector<KelvaneSheetLayerList::Row> shown;

        for (auto& row : layerRows)
            shown.push_back (describeRow (row));

        layerList.setSheets (std::move (shown));

        if (selected >= count)
            layerList.selectRow (count - 1);
    }

    updatePreview();
}

void KelvaneSvgExportDialog::updatePreview()
{
    const int selected = layerList.getSelectedRow();
    ExportLayerPreview::Content content;

    if (! isPositiveAndBelow (selected, (int) layerRows.size()))
    {
        content.message =
            layerRows.empty() ? "Add a visible Design sheet to see its layers here." : "Select a layer to preview it.";
        layerCaption.setText ({}, dontSendNotification);
        return preview.show (std::move (content));
    }

    const auto& row = layerRows[(size_t) selected];
    const auto thickness = options.getThicknessMM();
    const auto grown = row.boxFront || row.boxBack ? 2 * thickness : 0.0;
    const auto panel = Rectangle<double> (sheets.pageWidthMM, sheets.pageHeightMM).expanded (thickness).toFloat();
    content.pageWidthMM = jmax (1.0, sheets.pageWidthMM);
    content.pageHeightMM = jmax (1.0, sheets.pageHeightMM);
    content.marginMM = hasBox() ? thickness : 0.0;

    if (row.kind == LayerRow::sheet)
    {
        const auto& sheet = sheets.sheets[(size_t) row.sheetIndex];
        const auto engravingMode = getEngravingMode (options);
        content.fill = sheet.fill;
        content.outline = sheet.outline;

        if (engravingMode == cutMarks)
            content.cutouts = sheet.engraving;
        else if (engravingMode == engraveMarks)
            content.engraving = sheet.engraving;
    }
    else
    {
        content.fill = row.kind == LayerRow::backdrop ? sheets.backgroundFill : backPanelColour;
        content.outline = sheets.backgroundOutline;
    }

    if (grown > 0)
    {
        content.boxRing.setUsingNonZeroWinding (false);
        content.boxRing.addRectangle (panel);
        content.boxRing.addPath (sheets.backgroundOuter);
        content.pageShape = sheets.backgroundOuter;
    }

    if (row.boxBack && plan.lightHole)
        content.cutouts.addPath (buildCordHole (plan, thickness),
                                 AffineTransform::translation ((float) -thickness, (float) -thickness));

    const auto role = row.boxFront ? " - box front" : row.boxBack ? " - box back" : "";
    const auto size =
        grown > 0 ? Point (sheets.pageWidthMM + grown, sheets.pageHeightMM + grown) : sheets.getPieceSizeMM();
    layerCaption.setText (describeRow (row).name + role + "\n" + formatSize (document, size.x, size.y),
                          dontSendNotification);
    preview.show (std::move (content));
}
