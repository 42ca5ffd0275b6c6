#include "studio/editor/controls/LayersPanel.h"

#include "framework/core/Resources.h"
#include "framework/layers/Layer.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/panels/SxScroller.h"
#include "studio/editor/canvas/Canvas.h"
#include "studio/editor/controls/Inspector.h"

namespace
{
enum Operation
{
    addOperation,
    cutOperation,
    engraveOperation
};

constexpr int longestName = 80;

/** A white E in the place that the pictures of the other operations give theirs. */
Image makeEngraveIcon()
{
    Image icon (Image::ARGB, 45, 56, true);
    Graphics g (icon);
    g.setColour (Colours::white);
    g.fillRect (16, 16, 4, 25);
    g.fillRect (16, 16, 15, 4);
    g.fillRect (16, 26, 12, 4);
    g.fillRect (16, 37, 15, 4);
    return icon;
}
} // namespace

/** What the panel lists: an item of the design, or one of the two rows that stand for no item. */
class KelvaneDesignEditor::LayersPanel::Row : public Layer
{
public:
    enum Kind
    {
        sheet,
        item,
        layersAbove
    };

    Row (Kind rowKind, const String& id)
        : kind (rowKind)
        , itemId (id)
    {
        hasOpacitySlider = kind == layersAbove;
    }

    bool isBackgroundLayer() override { return kind != item; }
    bool hidesVisibilityCheckbox() override { return kind == sheet; }

    const Kind kind;
    const String itemId;
};

KelvaneDesignEditor::LayersPanel::LayersPanel (KelvaneDesignEditor& owner)
    : editor (owner)
    , engraveIcon (makeEngraveIcon())
{
    setName ("designLayers");
    model = this;
    delegate = this;
    buildContent();
    addLayerButton->setVisible (false);
    duplicateLayerButton->setTooltip ("Duplicate the selected layer, merge it down, or merge all visible layers");
    removeLayerButton->setTooltip ("Delete the selection, or drop a layer here to delete it");
    scroller->setWantsKeyboardFocus (false); // the arrow keys move the selected items
}

KelvaneDesignEditor::LayersPanel::~LayersPanel() { clearRows(); }

// Rows

void KelvaneDesignEditor::LayersPanel::rebuildRows()
{
    // What the user has just done in a row may still be on its way, so a row stays the same object.
    auto old = std::exchange (rows, {});

    const auto add = [&] (Row::Kind kind, const String& itemId = {})
    {
        const auto found = std::find_if (old.begin(), old.end(),
                                         [&] (const auto& row)
                                         { return row != nullptr && row->kind == kind && row->itemId == itemId; });
        rows.push_back (found != old.end() ? std::move (*found) : std::make_unique<Row> (kind, itemId));
    };

    add (Row::sheet);

    for (const auto& item : editor.design.items)
        add (Row::item, item.id);

    if (editor.aboveImage.isValid())
        add (Row::layersAbove);

    for (auto& row : rows)
        showState (*row);

    updateComponent();
    refreshRows();
    scrollToSelectedRow();
}

void KelvaneDesignEditor::LayersPanel::refreshRows()
{
    bool selectionChanged = false;

    for (auto& row : rows)
    {
        const bool wasSelected = row->selected;
        showState (*row);
        selectionChanged = selectionChanged || row->selected != wasSelected;
    }

    updateControls();
    const bool hasItem = editor.primaryIndex >= 0;
    removeLayerButton->setEnabled (hasItem || editor.selectedBridge >= 0);
    duplicateLayerButton->setEnabled (hasItem || editor.canMergeVisible());

    if (selectionChanged)
        scrollToSelectedRow();
}

void KelvaneDesignEditor::LayersPanel::showState (Row& row)
{
    if (row.kind == Row::layersAbove)
    {
        row.name = editor.design.isCutout ? "Document Layers" : "Layers Above";
        row.visible = editor.showLayersAbove;
        row.opacity = editor.aboveOpacity;
    }
    else if (row.kind == Row::sheet)
    {
        row.name = editor.design.isCutout ? "Cutout" : "Background";
        row.selected = editor.primaryIndex < 0;
    }
    else if (const int index = findItem (&row); index >= 0)
    {
        const auto& item = editor.design.items[(size_t) index];
        row.name = item.name;
        row.visible = item.visible;
        row.selected = editor.isItemSelected (index);
    }
}

std::vector<Layer*> KelvaneDesignEditor::LayersPanel::getLayers()
{
    std::vector<Layer*> layers;

    for (auto& row : rows)
        layers.push_back (row.get());

    return layers;
}

int KelvaneDesignEditor::LayersPanel::findItem (Layer* layer) const
{
    auto* row = dynamic_cast<Row*> (layer);
    return row != nullptr && row->kind == Row::item ? editor.findItem (row->itemId) : -1;
}

bool KelvaneDesignEditor::LayersPanel::isSheet (Layer* layer) const
{
    auto* row = dynamic_cast<Row*> (layer);
    return row != nullptr && row->kind == Row::sheet;
}

bool KelvaneDesignEditor::LayersPanel::isLayersAbove (Layer* layer) const
{
    auto* row = dynamic_cast<Row*> (layer);
    return row != nullptr && row->kind == Row::layersAbove;
}

// What the user does in the rows

void KelvaneDesignEditor::LayersPanel::rowClicked (Layer* layer, bool toggle)
{
    if (! isLayersAbove (layer))
        editor.clickItem (findItem (layer), toggle);
}

void KelvaneDesignEditor::LayersPanel::selectLayer (Layer* layer) { rowClicked (layer, false); }

void KelvaneDesignEditor::LayersPanel::setLayerVisible (Layer* layer, bool visible)
{
    if (isLayersAbove (layer))
        editor.setShowLayersAbove (visible);
    else
        editor.setItemVisible (findItem (layer), visible);
}

void KelvaneDesignEditor::LayersPanel::renameLayer (Layer* layer, const String& name)
{
    const int index = findItem (layer);

    if (index < 0)
        return;

    editor.pushHistory();
    editor.design.items[(size_t) index].name = name.substring (0, longestName);
    editor.pushHistory();
    editor.refreshSupportsControls();

    // The sheet stays as it is, but what the worker is loading would come with the old name.
    if (editor.load)
        editor.scheduleBuild (false, AutomaticBridges::keep);
}

void KelvaneDesignEditor::LayersPanel::moveLayers (const std::vector<Layer*>& newOrder, Layer* moved)
{
    // The items may have changed since the row was dropped.
    const auto layers = getLayers();
    const int from = findItem (moved);

    if (from < 0 || editor.layersChanged
        || ! std::is_permutation (newOrder.begin(), newOrder.end(), layers.begin(), layers.end()))
        return;

    const auto place = std::find (newOrder.begin(), newOrder.end(), moved);
    editor.moveItem (from, (int) std::count_if (newOrder.begin(), place,
                                                [] (Layer* layer) { return ! layer->isBackgroundLayer(); }));
}

// Operations: what an item does to the sheet, and what the sheet is made from

StringArray KelvaneDesignEditor::LayersPanel::getItemOperationNames()
{
    return editor.design.isCutout ? StringArray ("Add", "Cut") : StringArray ("Add", "Cut", "Engrave");
}

StringArray KelvaneDesignEditor::LayersPanel::getOperationNames (Layer* layer)
{
    if (isLayersAbove (layer))
        return {};

    return isSheet (layer) ? StringArray ("Full Fill", "Frame") : getItemOperationNames();
}

int KelvaneDesignEditor::LayersPanel::getOperation (Layer* layer)
{
    const int index = findItem (layer);

    if (index < 0)
        return editor.design.fullSheet ? addOperation : cutOperation;

    const auto& item = editor.design.items[(size_t) index];
    const int operation = item.engraveLayer ? engraveOperation : item.subtract ? cutOperation : addOperation;
    return jmin (operation, getItemOperationNames().size() - 1);
}

Image KelvaneDesignEditor::LayersPanel::getOperationIcon (Layer* layer)
{
    const int operation = getOperation (layer);

    if (operation == engraveOperation)
        return engraveIcon;

    return getInterfaceImage (operation == cutOperation ? "tool_M_delete_lessSpace" : "tool_M_add_lessSpace");
}

bool KelvaneDesignEditor::LayersPanel::canChangeOperation (Layer* layer)
{
    const int index = findItem (layer);
    return isSheet (layer) || (index >= 0 && ! editor.design.items[(size_t) index].isPlaceholder());
}

void KelvaneDesignEditor::LayersPanel::setOperation (Layer* layer, int operation)
{
    if (isSheet (layer))
        editor.setFullSheet (operation == addOperation);
    else
        editor.setItemOperation (findItem (layer), operation);
}

void KelvaneDesignEditor::LayersPanel::setLayerOpacity (Layer* layer, float opacity)
{
    if (isLayersAbove (layer))
        editor.setAboveOpacity (opacity);
}

// Menus

void KelvaneDesignEditor::LayersPanel::fillAddLayerMenu (SxPopoverComboBox& menu)
{
    for (auto* name : { "Text", "Shape", "Clip Art", "Bezier (placeholder)", "Image (placeholder)" })
        menu.addItem (name, 14.0f, Colour (250, 250, 250));
}

void KelvaneDesignEditor::LayersPanel::addLayerMenuItemChosen (int index)
{
    if (isPositiveAndBelow (index, (int) KelvaneDesignItem::imagePlaceholder))
        editor.addItem (index + 1);
}

bool KelvaneDesignEditor::LayersPanel::isLayerActionEnabled (int index)
{
    return index == 0 ? editor.canMergeDown() : editor.canMergeVisible();
}

void KelvaneDesignEditor::LayersPanel::performLayerAction (int index)
{
    if (index == 0)
        editor.mergeDown();
    else if (index == 1)
        editor.mergeVisible();
}
