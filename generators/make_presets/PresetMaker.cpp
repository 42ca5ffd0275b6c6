#include "PresetMaker.h"

#include "Figures.h"
#include "PresetDescription.h"

#include "framework/appframe/files/DocumentContainer.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/SheetHost.h"

namespace
{
constexpr int thumbnailPixels = 300;
constexpr int pagePixels = 2 * thumbnailPixels;

/** A document without a window, in the place of the main component. */
class Page : public AppHost, public SheetHost, public LayerCallback, public LayerManagerCallback
{
public:
    Page()
    {
        setInstance (this);
        layers.callback = this;
        auto base = std::make_unique<StaticImageLayer>();
        base->image = picture.get();
        layers.insertLayer (std::move (base), 0);
    }

    KelvaneEffect& addSheet (SheetKind kind)
    {
        auto newSheet = std::make_unique<KelvaneEffect> (kind);
        auto* const sheet = newSheet.get();
        sheet->layerCallback = this;
        sheet->layerManager = &layers;
        sheet->sourceImageChanged (picture.get());
        layers.insertLayer (std::move (newSheet), -1);
        return *sheet;
    }

    double getPageWidthMM() const override { return pageMM; }
    double getPageHeightMM() const override { return pageMM; }
    SxImageRgbaBytes* getSourceImage() override { return picture.get(); }

    // Nobody edits it.
    void pushUndoState() override {}
    void setActiveTool (SxTool*) override {}
    bool showsInches() const override { return false; }
    SxRef<SxImageRgbaBytes> getUndoImageAsset (const String&) override { return {}; }
    void addUndoImageAsset (const String&, SxRef<SxImageRgbaBytes>) override {}
    void recordSelectionInCurrentState() override {}
    void openDesignEditor (KelvaneEffect*) override {}
    void openCutoutEditor() override {}
    void openVectorizeWizard (KelvaneEffect*) override {}
    CommonBridges getCommonBridgesMode (KelvaneTextSheet*) override { return CommonBridges::noSheets; }
    double getCommonBridgeWidth() override { return 0; }
    bool generateBridgesForAllSheets (int) override { return false; }
    bool resizeBridgesForAllSheets (double) override { return false; }

    const SxRef<SxImageRgbaBytes> picture = makeRef<SxImageRgbaBytes> (pagePixels, pagePixels);
    LayerManager layers;
};

void addSheets (Page& page, const PresetDescription& preset)
{
    auto& board = page.addSheet (SheetKind::background);
    board.design = preset.board;
    board.fillColour = toPixel (preset.board.colour);
    board.dropShadow.shadowDirection = 2;
    board.dropShadow.shadowOpacity = 0.45;

    for (auto& [name, design] : preset.sheets)
    {
        const auto result = design.buildSheet();

        if (! result.isUsable() || result.supports > 0)
            throw std::runtime_error (("sheet '" + name + "' is not one piece. " + result.error).toStdString());

        auto& sheet = page.addSheet (SheetKind::design);
        sheet.applyBuiltDesign (design, result, false);
        sheet.name = name;
    }
}
}

MemoryBlock makePresetFile (const PresetDescription& preset)
{
    Page page;
    addSheets (page, preset);

    DocumentContainer container;
    LayerSaveOptions options;
    options.presetFile = true;
    page.layers.saveToPropertySet (container.properties, options);

    Image picture;
    page.layers.flatten()->toJuceImage (picture);
    container.thumbnail = picture.rescaled (thumbnailPixels, thumbnailPixels, Graphics::highResamplingQuality);

    const TemporaryFile file;
    MemoryBlock data;

    if (! writeContainerFile (file.getFile(), container) || ! file.getFile().loadFileAsData (data))
        throw std::runtime_error ("could not be written");

    return data;
}
