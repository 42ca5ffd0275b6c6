#include "studio/sheets/KelvaneLayerItem.h"

#include "framework/core/Resources.h"
#include "framework/layers/LayerController.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "studio/sheets/KelvaneEffect.h"

KelvaneLayerItem::KelvaneLayerItem (KelvaneEffect& sheetToShow)
    : LayerItem (&sheetToShow)
    , sheet (sheetToShow)
{
}

void KelvaneLayerItem::buildContent()
{
    LayerItem::buildContent();

    if (editButton != nullptr)
        return;

    const auto normal = getInterfaceImage ("layer_design_edit.png");
    const auto active = getInterfaceImage ("layer_design_edit_active.png");
    editButton = new SxImageButton ("layerEditDesign");
    editButton->setImages (false, true, true, normal, 1.0f, {}, active, 1.0f, {}, active, 1.0f, {});
    editButton->setTooltip ("Open Sheet Editor");
    editButton->addListener (this);
    addAndMakeVisible (editButton);
    setRelativeBounds (*editButton, "52, 11, left + 20, top + 20");
    updateComponent();
}

void KelvaneLayerItem::updateComponent()
{
    LayerItem::updateComponent();

    if (editButton != nullptr)
        editButton->setVisible (sheet.kind == SheetKind::design && (panel == nullptr || panel->model == nullptr));
}
