#pragma once

#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/fields/SxPopoverComboBoxCallback.h"

#include <deque>

class Layer;
class LayerCallback;
class LayerControllerDelegate;
class LayerControllerModel;
class LayerItem;
class LayerManager;
class LayerSelectionListener;
class SxImageButton;
class SxPopoverComboBox;
class SxScroller;

/** Lists layers as rows, the top of the stack first, and lets the user select, rename, hide, reorder, duplicate and
    delete them. It edits a layer stack, or hands everything to a model and then keeps no data of its own.

    What the user does in a row comes after the row's own part in it, since most of it rebuilds the rows: at the end of
    the mouse's release, or from a posted call. */
class LayerController : public SxColorComponent,
                        public Button::Listener,
                        public SxControlChangedCallback,
                        public MultiTimer,
                        public SxPopoverComboBoxCallback
{
public:
    LayerController();
    ~LayerController() override;

    /** Builds the panel, once; the four pointers below are set before. */
    void buildContent();

    /** Makes new rows. */
    void updateComponent() override;

    /** A panel whose owner deletes the layers calls this before they go. */
    void clearRows();

    /** Shows the present state in the rows and buttons there are. */
    void updateControls();

    /** Null clears the selection, with add nothing is deselected. */
    void selectLayer (Layer*, bool add);

    // These change flags only; the inspector and the listeners learn it once, from a posted call.
    void setLayerSelected (Layer*, bool selected);
    void selectAllLayers();
    void deselectAllLayers();

    /** Selects the layer and records an undo state; -1 means on top. */
    void addLayer (std::unique_ptr<Layer>, int position = -1);

    /** Deletes a layer above the base and records no undo state. */
    void removeLayer (Layer*);

    void scrollToSelectedRow();
    void scrollToTop();

    void addSelectionListener (LayerSelectionListener*);
    void removeSelectionListener (LayerSelectionListener*);

    /** True for the layers and sub-layers that the panel works on. */
    bool isListed (Layer*) const;

    /** Runs the action from a posted call, if the panel and the layer are still there by then. */
    void performLater (Layer*, std::function<void()> action);

    /** Ends a name that is being typed, and does now what was to be done later. For whoever reads the layers next: a
        click comes before the posted call when both were waiting. */
    void finishEdits();

    /** Called before each thing that was to be done later, so that what is under way elsewhere is a step of its own. It
        may let messages run. */
    std::function<void()> beforePosted;

    LayerManager* layerManager = nullptr;
    LayerCallback* layerCallback = nullptr;
    LayerControllerModel* model = nullptr;
    LayerControllerDelegate* delegate = nullptr;

    // Children, null before buildContent.
    SxImageButton* addLayerButton = nullptr;
    SxImageButton* duplicateLayerButton = nullptr;
    SxImageButton* removeLayerButton = nullptr;
    SxScroller* scroller = nullptr;

    /** Lowest layer first. */
    std::vector<LayerItem*> rowItems;

    void childBoundsChanged (Component*) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void buttonClicked (Button*) override;
    void popoverItemChosen (SxPopoverComboBox*, int index) override;
    void timerCallback (int) override {}

private:
    struct RowDrag;

    std::vector<Layer*> listedLayers() const;
    void layOutRows();
    void post (std::function<void()> action);
    void performPosted();

    void rowClicked (Layer*, bool toggle);
    void toggleLayer (Layer*);
    void selectionChanged();
    void selectionChangedLater();
    void changed (Layer*);

    bool isRemovableLayerSelected() const;
    void removeLayers (const std::vector<Layer*>&);
    void duplicateSelectedLayers();
    void showDuplicateMenu();
    void showAddMenu();

    int findDropIndex (int y) const;
    void showDropPlace (const MouseEvent&);
    void dropRow (const MouseEvent&);
    void endDrag();
    bool isOverRemoveButton (const MouseEvent&) const;

    SxComponent* content = nullptr;
    Component* dropLine = nullptr;
    std::unique_ptr<SxPopoverComboBox> popover;
    std::vector<LayerSelectionListener*> selectionListeners;
    bool selectionCallPending = false;
    std::deque<std::function<void()>> posted;
    bool isPerforming = false; // one of them
    std::unique_ptr<RowDrag> drag;
};
