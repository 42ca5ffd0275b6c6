#pragma once

#include "framework/layers/LayerController.h"
#include "framework/layers/LayerControllerDelegate.h"
#include "framework/layers/LayerControllerModel.h"
#include "studio/editor/KelvaneDesignEditor.h"

/** The items of the edited design as rows, with the sheet itself at the bottom and the document in front of it on
    top. */
class KelvaneDesignEditor::LayersPanel : public LayerController,
                                         private LayerControllerModel,
                                         private LayerControllerDelegate
{
public:
    explicit LayersPanel (KelvaneDesignEditor&);
    ~LayersPanel() override;

    /** After the list of items changed. */
    void rebuildRows();

    /** After a change of selection, names, operations, visibility or opacity. */
    void refreshRows();

private:
    class Row;

    int findItem (Layer*) const; // -1 for the other rows
    bool isSheet (Layer*) const;
    bool isLayersAbove (Layer*) const;
    void showState (Row&);

    // What the user does in the rows
    std::vector<Layer*> getLayers() override;
    void rowClicked (Layer*, bool toggle) override;
    void selectLayer (Layer*) override;
    void setLayerVisible (Layer*, bool visible) override;
    void renameLayer (Layer*, const String& name) override;
    void moveLayers (const std::vector<Layer*>& newOrder, Layer* moved) override;
    void deleteSelected() override { editor.deleteSelection(); }
    void duplicateSelected() override { editor.duplicateSelection(); }
    StringArray getOperationNames (Layer*) override;
    StringArray getItemOperationNames() override;
    int getOperation (Layer*) override;
    Image getOperationIcon (Layer*) override;
    bool canChangeOperation (Layer*) override;
    void setOperation (Layer*, int operation) override;
    void setLayerOpacity (Layer*, float opacity) override;
    bool isLayerEditable (Layer* layer) override { return ! isLayersAbove (layer); }
    int getExtraRowHeight (Layer* layer) override { return isLayersAbove (layer) ? 10 : 0; }

    // Its buttons and their menus
    Layer* addLayerRequested() override { return nullptr; }
    std::unique_ptr<Layer> createLayer (Layer*) override { return nullptr; }
    void showLayerControls (Layer*) override {}
    void fillAddLayerMenu (SxPopoverComboBox&) override;
    void addLayerMenuItemChosen (int index) override;
    StringArray getLayerActionNames() override { return { "Merge Down", "Merge All" }; }
    bool isLayerActionEnabled (int index) override;
    void performLayerAction (int index) override;

    KelvaneDesignEditor& editor;
    std::vector<std::unique_ptr<Row>> rows; // lowest first
    const Image engraveIcon;
};
