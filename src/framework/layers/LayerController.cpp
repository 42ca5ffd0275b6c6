#include "framework/layers/LayerController.h"

#include "framework/core/Resources.h"
#include "framework/layers/LayerControllerDelegate.h"
#include "framework/layers/LayerControllerModel.h"
#include "framework/layers/LayerItem.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/LayerSelectionListener.h"
#include "framework/layers/SubLayer.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SingleClickButton.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
const Colour textColour (Palette::text);
constexpr int dragThreshold = 5;

bool holds (const Layer& parent, const Layer* layer)
{
    return std::any_of (parent.subLayers.begin(), parent.subLayers.end(),
                        [&] (SubLayer* subLayer) { return subLayer == layer || holds (*subLayer, layer); });
}

template <class Type>
bool belongsTo (Component* component)
{
    return dynamic_cast<Type*> (component) != nullptr || component->findParentComponentOfClass<Type>() != nullptr;
}

/** Buttons, sliders and text editors in a row keep their clicks to themselves. */
bool isControl (Component* component)
{
    return belongsTo<Button> (component) || belongsTo<Slider> (component) || belongsTo<TextEditor> (component);
}

LayerItem* rowOf (Component* component)
{
    auto* row = dynamic_cast<LayerItem*> (component);
    return row != nullptr ? row : component->findParentComponentOfClass<LayerItem>();
}
}

/** A press on a row, which becomes a drag once the pointer has moved. */
struct LayerController::RowDrag
{
    Component::SafePointer<LayerItem> row;
    Layer* pressedLayer;
    bool lifted = false;
    int offset = 0; // from the row's top to the pointer
};

LayerController::LayerController() { SxColorComponent::setColour ({ 255, 0x36, 0x36, 0x36 }); }

LayerController::~LayerController()
{
    clearRows();
    popover.reset();
    deleteAllChildren();
}

// Building

static SxImageButton* addBarButton (Component& parent, SxImageButton* button, const String& picture,
                                    const char* tooltip, const char* bounds, Button::Listener* listener)
{
    const Image normal = getInterfaceImage (picture), down = getInterfaceImage (picture + "_down");
    button->setImages (false, true, true, normal, 1.0f, {}, normal, 0.8f, {}, down, 1.0f, {});
    button->setTooltip (tooltip);
    button->addListener (listener);
    parent.addAndMakeVisible (button);
    setRelativeBounds (*button, bounds);
    return button;
}

static void addBar (Component& parent, const char* picture, const char* bounds)
{
    auto* bar = new SxImageComponent();
    bar->setImage (getInterfaceImage (picture), RectanglePlacement::stretchToFit);
    bar->setInterceptsMouseClicks (false, false);
    parent.addAndMakeVisible (bar);
    setRelativeBounds (*bar, bounds);
}

void LayerController::buildContent()
{
    if (scroller != nullptr)
        return;

    addBar (*this, "layer_bar_top", "0, 0, parent.width, 35");
    addBar (*this, "layer_bar_footer", "0, parent.height - 7, parent.width, parent.height");

    auto* title = new SxLabel ("layerControllerTitle", "LAYERS");
    title->setFont (Font (12.0f));
    title->setColour (Label::textColourId, textColour);
    title->setInterceptsMouseClicks (false, false);
    title->setBounds (12, 6, 100, 22);
    addAndMakeVisible (title);

    // The two sheets of the duplicate picture fill their square, the other signs do not.
    addLayerButton = addBarButton (*this, new SxImageButton ("addLayerButton"), "tool_M_add", "Add Layer",
                                   "parent.width - 92, 0, left + 28, top + 35", this);
    duplicateLayerButton = addBarButton (*this, new SxImageButton ("duplicateLayerButton"), "tool_M_layer_duplicate",
                                         "Duplicate Layer", "parent.width - 58, 4, left + 20, top + 27", this);
    removeLayerButton =
        addBarButton (*this, new SingleClickButton<SxImageButton> ("removeLayerButton"), "tool_M_delete",
                      "Delete Layer", "parent.width - 32, 0, left + 28, top + 35", this);

    scroller = new SxScroller ("layerControllerScroller");
    scroller->dragScrollEnabled = false;
    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (8);
    content = new SxComponent();
    scroller->setViewedComponent (content, true);
    addAndMakeVisible (scroller);
    setRelativeBounds (*scroller, "0, 35, parent.width, parent.height - 7");

    updateComponent();
}

std::vector<Layer*> LayerController::listedLayers() const
{
    if (model != nullptr)
        return model->getLayers();

    if (layerManager == nullptr || layerManager->getLayers().empty())
        return {};

    const auto& layers = layerManager->getLayers();
    return { layers.begin() + 1, layers.end() };
}

bool LayerController::isListed (Layer* layer) const
{
    const auto layers = listedLayers();
    return std::any_of (layers.begin(), layers.end(),
                        [&] (Layer* listed) { return listed == layer || holds (*listed, layer); });
}

void LayerController::clearRows()
{
    endDrag();

    for (auto* row : std::exchange (rowItems, {}))
        std::unique_ptr<LayerItem> (row).reset();
}

void LayerController::updateComponent()
{
    if (content == nullptr)
        return;

    clearRows();

    for (auto* layer : listedLayers())
    {
        auto* row = layer->createLayerItem();
        row->panel = this;
        row->buildContent();
        row->addMouseListener (this, true);
        content->addAndMakeVisible (row);
        rowItems.push_back (row);
    }

    layOutRows();
    updateControls();
}

void LayerController::layOutRows()
{
    int height = 0;

    for (auto* row : rowItems)
        height += row->getFullHeight();

    content->setSize (scroller->getWidth() - (height > scroller->getHeight() ? 8 : 0), height);

    for (auto* row : rowItems)
    {
        height -= row->getFullHeight();
        row->setBounds (0, height, content->getWidth(), row->getFullHeight());
    }
}

// The scroller takes its new size after resized().
void LayerController::childBoundsChanged (Component* child)
{
    if (child == scroller && content != nullptr)
        layOutRows();
}

void LayerController::updateControls()
{
    for (auto* row : rowItems)
        row->updateComponent();

    if (scroller == nullptr)
        return;

    const bool canRemove = isRemovableLayerSelected();
    bool canDuplicate = canRemove;

    if (delegate != nullptr)
        for (int i = 0; i < delegate->getLayerActionNames().size(); ++i)
            canDuplicate = canDuplicate || delegate->isLayerActionEnabled (i);

    auto* host = AppHost::getInstance();
    const int maximum = host != nullptr ? host->getMaximumLayerCount() : -1;

    removeLayerButton->setEnabled (canRemove);
    duplicateLayerButton->setEnabled (canDuplicate);
    addLayerButton->setEnabled (maximum == -1 || maximum > (int) listedLayers().size());
}

bool LayerController::isRemovableLayerSelected() const
{
    const auto layers = listedLayers();
    return std::any_of (layers.begin(), layers.end(),
                        [] (Layer* layer) { return layer->isSelected() && ! layer->isBackgroundLayer(); });
}

// Posted calls

void LayerController::post (std::function<void()> action)
{
    posted.push_back (std::move (action));
    MessageManager::callAsync (
        [panel = SafePointer<LayerController> (this)]
        {
            if (panel != nullptr)
                panel->performPosted();
        });
}

/** One after the other, however long each takes and whatever it lets run meanwhile. */
void LayerController::performPosted()
{
    const SafePointer<LayerController> self (this);

    while (self != nullptr && ! posted.empty() && ! isPerforming)
    {
        isPerforming = true;
        const ScopeGuard done { [&]
                                {
                                    if (self != nullptr)
                                        self->isPerforming = false;
                                } };

        if (beforePosted != nullptr)
            beforePosted();

        const auto action = std::move (posted.front());
        posted.pop_front();
        action();
    }
}

void LayerController::finishEdits()
{
    if (auto* label = dynamic_cast<Label*> (getCurrentlyModalComponent()); label != nullptr && isParentOf (label))
        label->hideEditor (false);

    performPosted();
}

void LayerController::performLater (Layer* layer, std::function<void()> action)
{
    post (
        [this, layer, action = std::move (action)]
        {
            if (isListed (layer))
                action();
        });
}

// Selection

void LayerController::selectLayer (Layer* layer, bool add)
{
    if (layerManager == nullptr || (layer != nullptr && ! isListed (layer)))
        return;

    const auto selection = [this]
    {
        auto selected = layerManager->getSelectedSubLayers();
        const auto layers = layerManager->getSelectedLayers();
        selected.insert (selected.end(), layers.begin(), layers.end());
        return selected;
    };

    const auto before = selection();
    layerManager->selectLayer (layer, ! add);
    updateControls();

    if (selection() != before)
        selectionChanged();
}

void LayerController::selectionChanged()
{
    selectionCallPending = false;

    if (layerManager == nullptr)
        return;

    const auto layers = layerManager->getSelectedLayers();
    const auto subLayers = layerManager->getSelectedSubLayers();
    const auto& shown = layers.empty() ? subLayers : layers;

    if (delegate != nullptr)
        delegate->showLayerControls (shown.size() == 1 ? shown.front() : nullptr);

    for (auto* listener : std::vector<LayerSelectionListener*> (selectionListeners))
        listener->layerRowSelected (layerManager->getSelectedLayer());
}

void LayerController::selectionChangedLater()
{
    updateControls();

    if (! std::exchange (selectionCallPending, true))
        post (
            [this]
            {
                if (selectionCallPending)
                    selectionChanged();
            });
}

void LayerController::setLayerSelected (Layer* layer, bool selected)
{
    if (layerManager == nullptr || ! isListed (layer) || layer->isSelected() == selected)
        return;

    layer->setSelected (selected);
    selectionChangedLater();
}

void LayerController::selectAllLayers()
{
    if (layerManager == nullptr)
        return;

    for (auto* layer : listedLayers())
        layer->setSelected (true);

    selectionChangedLater();
}

void LayerController::deselectAllLayers()
{
    if (layerManager == nullptr)
        return;

    for (auto* layer : layerManager->getSelectedSubLayers())
        layer->setSelected (false);

    for (auto* layer : layerManager->getSelectedLayers())
        layer->setSelected (false);

    selectionChangedLater();
}

void LayerController::toggleLayer (Layer* layer)
{
    if (! layer->isSelected())
    {
        selectLayer (layer, true);
        return;
    }

    layer->setSelected (false);
    updateControls();
    selectionChanged();
}

void LayerController::rowClicked (Layer* layer, bool toggle)
{
    if (model != nullptr)
        model->rowClicked (layer, toggle);
    else if (toggle && layer->parentLayer == nullptr)
        toggleLayer (layer);
    else
        selectLayer (layer, false);
}

void LayerController::addSelectionListener (LayerSelectionListener* listener)
{
    removeSelectionListener (listener);
    selectionListeners.push_back (listener);
}

void LayerController::removeSelectionListener (LayerSelectionListener* listener)
{
    selectionListeners.erase (std::remove (selectionListeners.begin(), selectionListeners.end(), listener),
                              selectionListeners.end());
}

// Adding and removing

void LayerController::changed (Layer* layer)
{
    if (layerCallback != nullptr)
        layerCallback->pushUndoState();

    if (layerManager->callback != nullptr)
        layerManager->callback->layersChanged (layer, nullptr);
}

void LayerController::addLayer (std::unique_ptr<Layer> newLayer, int position)
{
    if (newLayer == nullptr || layerManager == nullptr)
        return;

    auto* const layer = newLayer.get();

    if (layer->layerCallback == nullptr)
        layer->layerCallback = layerCallback;

    layerManager->insertLayer (std::move (newLayer), position);
    updateComponent();
    selectLayer (layer, false);
    changed (layer);
}

void LayerController::removeLayer (Layer* layer)
{
    if (layerManager == nullptr || layerManager->indexOf (layer) < 1)
        return;

    const auto subLayers = layerManager->getSelectedSubLayers();
    const bool holdsSelected =
        std::any_of (subLayers.begin(), subLayers.end(), [&] (Layer* selected) { return holds (*layer, selected); });

    if (delegate != nullptr && (layer->isSelected() || holdsSelected))
        delegate->showLayerControls (nullptr);

    clearRows();
    layerManager->removeLayer (layer);
    updateComponent();
}

void LayerController::removeLayers (const std::vector<Layer*>& layers)
{
    int lowest = -1;

    for (auto* layer : layers)
    {
        if (layer->isBackgroundLayer())
            continue;

        const int index = layerManager->indexOf (layer);
        lowest = lowest < 0 ? index : jmin (lowest, index);
        removeLayer (layer);
    }

    if (lowest < 0)
        return;

    const auto left = listedLayers();
    auto* next = left.empty() ? nullptr : left[(size_t) jlimit (0, (int) left.size() - 1, lowest - 2)];
    selectLayer (next, false);
    changed (next);
}

void LayerController::duplicateSelectedLayers()
{
    std::vector<Layer*> copies;

    for (auto* layer : layerManager->getSelectedLayers())
    {
        if (layer->isBackgroundLayer())
            continue;

        auto copy = layer->createInstance();
        copy->layerCallback = layer->layerCallback != nullptr ? layer->layerCallback : layerCallback;
        copy->layerManager = layerManager;
        copy->copySettingsFrom (*layer);
        copies.push_back (copy.get());
        layerManager->insertLayer (std::move (copy), layerManager->indexOf (layer) + 1);
    }

    if (copies.empty())
        return;

    updateComponent();
    selectLayer (copies.front(), false);

    for (auto* copy : copies)
        selectLayer (copy, true);

    changed (copies.back());
}

// Buttons and their menus

void LayerController::buttonClicked (Button* button)
{
    if (button == addLayerButton)
        showAddMenu();
    else if (button == duplicateLayerButton)
        showDuplicateMenu();
    else if (button == removeLayerButton)
        post (
            [this]
            {
                if (model != nullptr)
                    model->deleteSelected();
                else if (layerManager != nullptr)
                    removeLayers (layerManager->getSelectedLayers());
            });
}

void LayerController::showDuplicateMenu()
{
    popover = std::make_unique<SxPopoverComboBox> ("duplicateLayerPopoverBox", 160, 300, true);
    popover->addItem ("Duplicate Layer", 14.0f, textColour);
    popover->setItemEnabled ("Duplicate Layer", isRemovableLayerSelected());

    if (delegate != nullptr)
    {
        const auto actions = delegate->getLayerActionNames();

        for (int i = 0; i < actions.size(); ++i)
        {
            popover->addItem (actions[i], 14.0f, textColour);
            popover->setItemEnabled (actions[i], delegate->isLayerActionEnabled (i));
        }
    }

    popover->callback = this;
    popover->showPopover (duplicateLayerButton);
}

void LayerController::showAddMenu()
{
    if (delegate == nullptr)
        return;

    popover = std::make_unique<SxPopoverComboBox> ("addLayerButtonComboBox", 160, 300, true);
    delegate->fillAddLayerMenu (*popover);
    popover->callback = this;
    popover->showPopover (addLayerButton);
}

void LayerController::popoverItemChosen (SxPopoverComboBox* menu, int index)
{
    const bool isAddMenu = menu->getName() == "addLayerButtonComboBox";

    post (
        [this, isAddMenu, index]
        {
            if (isAddMenu)
                delegate->addLayerMenuItemChosen (index);
            else if (index > 0)
                delegate->performLayerAction (index - 1);
            else if (model != nullptr)
                model->duplicateSelected();
            else if (layerManager != nullptr)
                duplicateSelectedLayers();
        });
}

// Scrolling

void LayerController::scrollToSelectedRow()
{
    const auto row =
        std::find_if (rowItems.rbegin(), rowItems.rend(), [] (LayerItem* item) { return item->layer->isSelected(); });

    if (scroller == nullptr || row == rowItems.rend())
        return;

    const auto shown = scroller->getViewArea();
    const int top = (*row)->getY(), bottom = (*row)->getBottom();

    if (top < shown.getY())
        scroller->setViewPosition (0, top);
    else if (bottom > shown.getBottom())
        scroller->setViewPosition (0, jmin (top, bottom - shown.getHeight())); // of a long group the group's own row
}

void LayerController::scrollToTop()
{
    if (scroller != nullptr)
        scroller->setViewPosition (0, 0);
}

// Clicks and drags; the panel hears the mouse events of all its rows

void LayerController::mouseDown (const MouseEvent& event)
{
    endDrag();
    auto* row = rowOf (event.originalComponent);

    if (row == nullptr || isControl (event.originalComponent))
        return;

    drag = std::make_unique<RowDrag>();
    drag->row = row;
    drag->pressedLayer = row->getLayerOf (event.originalComponent);
    drag->offset = event.getEventRelativeTo (row).y;
}

void LayerController::mouseDrag (const MouseEvent& event)
{
    if (drag == nullptr || drag->row == nullptr)
        return;

    auto* layer = drag->row->layer;
    const bool mayMove = drag->pressedLayer == layer && ! layer->isBackgroundLayer();

    if (mayMove && event.getDistanceFromDragStart() > dragThreshold)
        drag->lifted = true;

    if (drag->lifted)
        showDropPlace (event);
}

/** Comes after what the row itself does with the release. The next press may be waiting already, and would be heard
    before any posted call: it has to find done what was done here. */
void LayerController::mouseUp (const MouseEvent& event)
{
    if (drag != nullptr && drag->lifted)
        dropRow (event);
    else if (drag != nullptr && event.getDistanceFromDragStart() <= dragThreshold)
        performLater (drag->pressedLayer, [this, layer = drag->pressedLayer,
                                           toggle = event.mods.isShiftDown() || event.mods.isCtrlDown()
                                                    || event.mods.isCommandDown()] { rowClicked (layer, toggle); });

    endDrag();
    performPosted();
}

bool LayerController::isOverRemoveButton (const MouseEvent& event) const
{
    return removeLayerButton->getLocalBounds().contains (event.getEventRelativeTo (removeLayerButton).getPosition());
}

/** The row's index afterwards, lowest first, for a pointer at that height of the list. */
int LayerController::findDropIndex (int y) const
{
    int index = 0;

    for (auto* row : rowItems)
        if (row != drag->row && y < row->getBounds().getCentreY())
            ++index;

    const bool hasBackground = ! rowItems.empty() && rowItems.front()->layer->isBackgroundLayer();
    return jmax (hasBackground ? 1 : 0, index);
}

void LayerController::showDropPlace (const MouseEvent& event)
{
    const bool overButton = isOverRemoveButton (event);
    removeLayerButton->setState (overButton ? Button::buttonDown : Button::buttonNormal);
    drag->row->setAlpha (0.5f);

    if (dropLine == nullptr)
    {
        auto* line = new SxColorComponent();
        line->setColour (toPixel (Palette::accent));
        line->setInterceptsMouseClicks (false, false);
        content->addChildComponent (line);
        dropLine = line;
    }

    // Between the rows that will lie above and below.
    int y = content->getHeight();
    int remaining = findDropIndex (event.getEventRelativeTo (content).y);

    for (auto* row : rowItems)
    {
        if (remaining == 0)
            break;

        y = row->getY();
        remaining -= row != drag->row ? 1 : 0;
    }

    dropLine->setBounds (0, jlimit (0, content->getHeight() - 2, y - 1), content->getWidth(), 2);
    dropLine->setVisible (! overButton);
    dropLine->toFront (false);
}

void LayerController::dropRow (const MouseEvent& event)
{
    if (drag->row == nullptr)
        return;

    Layer* const layer = drag->row->layer;

    if (isOverRemoveButton (event))
    {
        performLater (layer,
                      [this, layer]
                      {
                          if (model != nullptr)
                          {
                              model->selectLayer (layer);
                              model->deleteSelected();
                          }
                          else
                          {
                              removeLayers ({ layer });
                          }
                      });
        return;
    }

    auto order = listedLayers();
    const auto place = std::find (order.begin(), order.end(), layer);
    const int from = (int) (place - order.begin()), to = findDropIndex (event.getEventRelativeTo (content).y);

    if (place == order.end() || from == to)
        return;

    order.erase (place);
    order.insert (order.begin() + to, layer);

    performLater (layer,
                  [this, layer, order]
                  {
                      if (model != nullptr)
                      {
                          model->moveLayers (order, layer);
                          return;
                      }

                      // Some may have been deleted since the row was dropped.
                      const auto below = std::count_if (order.begin(), std::find (order.begin(), order.end(), layer),
                                                        [this] (Layer* other) { return isListed (other); });
                      layerManager->moveLayer (layerManager->indexOf (layer), (int) below + 1);
                      updateComponent();
                      changed (layer);
                  });
}

void LayerController::endDrag()
{
    if (drag != nullptr && drag->row != nullptr)
        drag->row->setAlpha (1.0f);

    if (drag != nullptr && drag->lifted)
        removeLayerButton->setState (Button::buttonNormal);

    drag.reset();
    std::unique_ptr<Component> (std::exchange (dropLine, nullptr)).reset();
}
