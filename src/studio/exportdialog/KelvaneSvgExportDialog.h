#pragma once

#include "engine/design/KelvaneDocument.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/fields/KelvaneDimensionSlider.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"
#include "studio/exportdialog/ExportLayerPreview.h"
#include "studio/exportdialog/KelvaneSheetLayerList.h"
#include "studio/exportdialog/OptionsDialog.h"

/** Asks what an export is to make. Each change is planned at once, so that the dialog shows only what applies to the
    project style, tells in plain words what will be cut, and pictures the layers. It writes nothing itself.

    In a low window the options scroll, and the list and the picture become smaller. */
class KelvaneSvgExportDialog : public OptionsDialog, private SxControlChangedCallback
{
public:
    using Plan = std::function<KelvaneLightboxPlan (const KelvaneSvgExportOptions&)>;
    using Receiver = std::function<void (const KelvaneSvgExportOptions&)>;

    KelvaneSvgExportDialog (const KelvaneSvgExportOptions&, const KelvaneDocument&, const KelvaneExportSheets&,
                            Plan onPlan, Receiver onExport, std::function<void()> onClose);
    ~KelvaneSvgExportDialog() override;

    /** Plans, and shows what applies to the options. */
    void layoutForStyle();

    void parentSizeChanged() override;
    void parentHierarchyChanged() override;

    /** Opens the picture dialog; set by the owner before layoutForStyle. Without it there is no button for it. */
    Receiver onPictureOptions;

private:
    /** A layer that the export makes. */
    struct LayerRow
    {
        enum Kind
        {
            sheet,
            backdrop,
            backPanel
        };

        Kind kind = sheet;
        int sheetIndex = -1;
        bool boxFront = false, boxBack = false;

        bool operator== (const LayerRow& other) const
        {
            return std::tie (kind, sheetIndex, boxFront, boxBack)
                   == std::tie (other.kind, other.sheetIndex, other.boxFront, other.boxBack);
        }
    };

    struct FlagOption
    {
        SxCheckbox* box;
        bool* value;
    };

    void addLabels();
    void addStyles();
    void addLists();
    void addSliders();
    void addCheckboxes();
    void addButtons();
    void addList (SxComboBox&, Label&, const char* tooltip, int selectedId, std::function<void()> changed);
    void addSlider (KelvaneDimensionSlider&, double& option, Range<double>, double step, const char* tooltip);
    void addCheckbox (SxCheckbox&, bool& option, const char* tooltip);
    void forgetPartsWithoutSheets();

    void controlChanged (Component*) override;
    void accept() override { onExport (options); }
    void cancel() override { onClose(); }

    String describePlan() const;
    void showPossibleChoices();
    void placeOptions();
    void describePictureButton();
    void fitIntoParent();

    bool hasBox() const { return options.style == lightboxStyle && options.box && plan.sheetCount > 0; }
    std::vector<LayerRow> listLayerRows() const;
    KelvaneSheetLayerList::Row describeRow (const LayerRow&) const;
    void updateLayerList();
    void updatePreview();

    KelvaneSvgExportOptions options;
    const KelvaneDocument document;
    const KelvaneExportSheets sheets;
    const Plan onPlan;
    const Receiver onExport;
    const std::function<void()> onClose;
    KelvaneLightboxPlan plan;
    std::vector<LayerRow> layerRows;

    Label title, styleLabel, summary, layersLabel, layerCaption;
    SxComboBox styleBox { "svgExportStyle", 260, false };

    Component optionsPanel; // of everything below the style
    SxScroller optionsView { "svgExportOptions" };
    Label materialSizeLabel, coloursLabel, spacersLabel;
    SxLabelSegmentController engraving { "svgExportEngraving", "Engraving", &options.engraving, true, false };
    SxComboBox materialSizeBox { "svgExportMaterialSize", 260, false };
    SxComboBox coloursBox { "svgExportColors", 260, false };
    SxComboBox spacersBox { "svgExportSpacers", 260, false };
    SxCheckbox boxBox { "svgExportBox", "Include Box", this };
    SxCheckbox lightHoleBox { "svgExportLightHole", "Include Hole for Light", this };
    SxCheckbox backdropBox { "svgExportBackdrop", "Include Backdrop", this };
    SxCheckbox bottomAsBackBox { "svgExportBottomAsBack", "Use Bottom Layer as Box Back (not Background Layer)", this };
    SxCheckbox jigBox { "svgExportJig", "Include Assembly Jig", this };
    SxCheckbox mirrorClingBox { "svgExportMirrorCling", "Mirror for the Inside of a Window", this };
    SxCheckbox knockOutBox { "svgExportKnockOut", "Cut Only What Shows", this };
    SxCheckbox edgeLitBaseBox { "svgExportEdgeLitBase", "Cut a Wooden LED Base", this };
    std::vector<FlagOption> flagOptions;
    KelvaneDimensionSlider materialSlider { "svgExportMaterial", "Material Thickness" };
    KelvaneDimensionSlider lightSpaceSlider { "svgExportLightSpace", "Light Space" };
    KelvaneDimensionSlider materialWidthSlider { "svgExportMaterialWidth", "Material Width" };
    KelvaneDimensionSlider materialHeightSlider { "svgExportMaterialHeight", "Material Height" };
    KelvaneDimensionSlider borderSlider { "svgExportBorder", "Border" };
    KelvaneDimensionSlider baseTabSlider { "svgExportBaseTab", "Base Tab" };
    KelvaneDimensionSlider baseWoodSlider { "svgExportEdgeLitBaseWood", "Base Wood Thickness" };
    SxThreeImageButton boxPictureButton { "svgExportDigitalBox", "Digital Box...", false };

    KelvaneSheetLayerList layerList { "svgExportLayers", "svgExportLayerRow", "svgExportLayerMaterial", true };
    ExportLayerPreview preview;
    SxThreeImageButton exportButton { "svgExportApply", "Export", true };
    SxThreeImageButton cancelButton { "svgExportCancel", "Cancel", false };
};
