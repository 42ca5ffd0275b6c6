#include "studio/sheets/KelvaneEffect.h"

#include "engine/design/SvgArtwork.h"
#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/files/OpenFolder.h"
#include "framework/core/Resources.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"
#include "studio/sheets/KelvaneLayerItem.h"
#include "studio/sheets/SheetHost.h"
#include "studio/sheets/SheetInspector.h"

LayerItem* KelvaneEffect::createLayerItem() { return new KelvaneLayerItem (*this); }

void KelvaneEffect::buildEffectUI()
{
    SubLayer::buildEffectUI();

    auto& page = *tabComponents.front();
    const auto icon = getInterfaceImage ("icon_Mtab_adjust"),
               activeIcon = getInterfaceImage ("icon_Mtab_adjust_active");
    page.resetContent (isBackground() ? 0 : 5, isBackground() ? 0 : 3);
    page.setTabButtonImages (icon, activeIcon, activeIcon);
    page.setName ("Artwork");

    inspector = createSheetInspector (*this).release();
    page.addControl (inspector, false);
    page.layoutControls();
}

void KelvaneEffect::refreshInspectorState()
{
    if (inspector != nullptr)
        inspector->updateComponent();
}

void KelvaneEffect::controlChanged (Component* control)
{
    if (control->getName() != "layerEditDesign")
        SubLayer::controlChanged (control);
    else if (auto* host = SheetHost::getInstance())
        host->openDesignEditor (this);
}

// What the inspector does to the sheet

void KelvaneEffect::flip (bool horizontal)
{
    auto* const host = SheetHost::getInstance();

    if ((host != nullptr && ! host->finishEditsBefore (this)) || kind != SheetKind::design || ! buildResult.isUsable())
        return;

    auto flipped = getDesign();
    auto result = buildResult;
    flipped.flip (horizontal, &result);

    // the outline that everything is cut to stays as it is on the page
    if (! flipped.sheetOutline.isEmpty())
    {
        flipped.cutTo (design.sheetOutline);
        const WeakReference<KelvaneEffect> self (this);
        flipped.dropTies (result);
        const auto build = [&] { result = flipped.buildChangedSheet (result.pieces == 1); };

        if (host != nullptr)
            host->runBehindSpinner ("Flipping Sheet", build);
        else
            build();

        if (self == nullptr)
            return; // another project has come meanwhile
    }

    auto made = asMade;

    if (made)
        made->design.flip (horizontal, &made->build);

    applyBuiltDesign (flipped, result, true);
    asMade = std::move (made);
    markChanged (true, true);
}

void KelvaneEffect::chooseShape (int number)
{
    shape = jlimit (1, 8, number);
    outline = makeShapePath (shape);
    dropArtwork();
    refreshInspectorState();
    markChanged (true, true);
}

void KelvaneEffect::importSvg()
{
    AppDialogs::get().chooseFile ("Import SVG Artwork", getOpenFolder (File::userDocumentsDirectory), "*.svg", false,
                                  [sheet = WeakReference<KelvaneEffect> (this)] (const File& file)
                                  {
                                      if (sheet != nullptr && file != File())
                                          sheet->applySvgImportChoice (file);
                                  });
}

void KelvaneEffect::applySvgImportChoice (const File& file)
{
    rememberOpenFolder (file);

    String error ("Choose an SVG smaller than 2 MB.");
    const auto text = readSvgFile (file);
    auto drawing = file.getSize() <= maxSvgBytes ? loadSvgDrawable (text, error) : nullptr;

    if (drawing == nullptr)
        return AppDialogs::warn ("Import SVG", error);

    const auto bounds = drawing->bounds;
    dropArtwork();
    svgText = text;
    svgDrawable = std::move (drawing);
    sheetItem.scale.y = sheetItem.scale.x * bounds.getHeight() / bounds.getWidth();
    sheetItem.updateCorners();
    refreshInspectorState();
    markChanged (true, true);
}
