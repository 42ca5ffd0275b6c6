#include "studio/exportdialog/KelvaneSheetLayerList.h"

#include "framework/core/Resources.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerItem.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
const Colour lineColour (0xff646464);

struct MaterialSwatch : public Component
{
    void paint (Graphics& g) override
    {
        const auto area = getLocalBounds().toFloat().withTrimmedRight (1).withTrimmedBottom (1).translated (0.5f, 0.5f);
        constexpr float corner = 3;
        g.setColour (Colour (0xff333333));
        g.fillRoundedRectangle (area, corner);
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.setFillType (fill.transformed (
            AffineTransform::scale (area.getWidth(), area.getHeight()).translated (area.getX(), area.getY())));
        g.fillRoundedRectangle (area, corner);
        g.setColour (lineColour);
        g.drawRoundedRectangle (area, corner, 1.0f);
    }

    FillType fill;
};

/** The name's ground, whose round ends keep their shape at any width. */
struct NameBackground : public Component
{
    void paint (Graphics& g) override
    {
        if (picture.isNull())
            return;

        const int width = getWidth(), height = getHeight(), cap = height / 2;
        const int pictureWidth = picture.getWidth(), pictureHeight = picture.getHeight(),
                  pictureCap = pictureHeight / 2;
        g.drawImage (picture, 0, 0, cap, height, 0, 0, pictureCap, pictureHeight);
        g.drawImage (picture, cap, 0, width - 2 * cap, height, pictureCap, 0, pictureWidth - 2 * pictureCap,
                     pictureHeight);
        g.drawImage (picture, width - cap, 0, cap, height, pictureWidth - pictureCap, 0, pictureCap, pictureHeight);
    }

    Image picture;
};

struct RoleBadge : public Component
{
    void paint (Graphics& g) override
    {
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.drawImage (picture, getLocalBounds().toFloat(), RectanglePlacement::centred);
    }

    Image picture;
};
}

/** A row of the layer panel without its controls. */
class KelvaneSheetLayerList::Item : public LayerItem
{
public:
    Item (KelvaneSheetLayerList& list, int rowIndex)
        : LayerItem (list.snapshots[(size_t) rowIndex].get())
        , owner (list)
        , row (rowIndex)
    {
        setName (owner.rowName);
        buildContent();
        hideVisibilityCheckbox();
        nameLabel->setMinimumHorizontalScale (1.0f);

        for (auto* child : centreNameItem->getChildren())
            if (auto* picture = dynamic_cast<SxImageComponent*> (child))
                picture->setVisible (false);

        background->picture = getInterfaceImage ("layer_name_bkgnd");
        centreNameItem->addAndMakeVisible (background, 0);
        centreNameItem->setPositioner (nullptr);

        swatch->setName (owner.materialName);
        addAndMakeVisible (swatch);
        badge->setName (owner.rowName + "Role");
        addChildComponent (badge);

        for (auto* child : getChildren())
            child->setInterceptsMouseClicks (false, false);

        setSize (256, getRowHeight());
    }

    void show (int rowIndex, bool isSelected)
    {
        row = rowIndex;
        layer = owner.snapshots[(size_t) row].get();
        layer->setSelected (isSelected);

        const auto& shown = owner.rows[(size_t) row];
        swatch->fill = shown.fill;
        swatch->repaint();
        badge->picture = shown.roleImage;
        badge->setVisible (owner.showRoles && shown.roleImage.isValid());
        badge->repaint();
        setTooltip (shown.tooltip);
        updateComponent();
    }

    void updateComponent() override
    {
        LayerItem::updateComponent();
        nameLabel->setEditable (false, false);
        nameLabel->setWantsKeyboardFocus (false);
    }

    Image getBackgroundImage() override
    {
        // Without the picture's upper edge, which belongs to the row above in the layer panel.
        const auto picture = LayerItem::getBackgroundImage();
        return picture.getClippedImage (picture.getBounds().withTrimmedTop (12));
    }

    void resized() override
    {
        const int badgeColumn = owner.showRoles ? 38 : 0, badgeWidth = owner.showRoles ? 32 : 0;
        const int column = roundToInt (getWidth() * 67 / 512.0), side = jlimit (16, 26, column - 12);
        swatch->setBounds ((column - side) / 2, (getRowHeight() - side) / 2, side, side);
        centreNameItem->setBounds (column + 12, 12, jmax (40, getWidth() - column - 24 - badgeColumn), 20);
        background->setBounds (centreNameItem->getLocalBounds());
        badge->setBounds (getWidth() - 12 - badgeWidth, (getRowHeight() - 24) / 2, badgeWidth, 24);
    }

    void mouseDown (const MouseEvent&) override
    {
        if (! isEnabled() || (owner.canSelectRow != nullptr && ! owner.canSelectRow()))
            return;

        // Without scrolling, or the second click of two meets another sheet.
        owner.listBox.selectRow (row, true);
        owner.listBox.grabKeyboardFocus();
    }

private:
    KelvaneSheetLayerList& owner;
    int row;

    // Children
    MaterialSwatch* swatch = new MaterialSwatch;
    NameBackground* background = new NameBackground;
    RoleBadge* badge = new RoleBadge;
};

KelvaneSheetLayerList::KelvaneSheetLayerList (const String& listName, const String& rowNameToUse,
                                              const String& materialNameToUse, bool showRolesToUse)
    : rowName (rowNameToUse)
    , materialName (materialNameToUse)
    , showRoles (showRolesToUse)
    , listBox (listName, this)
{
    listBox.setRowHeight (rowHeight);
    listBox.setLookAndFeel (&look);
    listBox.setColour (ListBox::backgroundColourId, Colour (0xff292929));
    listBox.setColour (ListBox::outlineColourId, lineColour);
    listBox.setOutlineThickness (1);
    addAndMakeVisible (listBox);
}

KelvaneSheetLayerList::~KelvaneSheetLayerList()
{
    listBox.setModel (nullptr);
    listBox.setLookAndFeel (nullptr);
}

void KelvaneSheetLayerList::setSheets (std::vector<Row> sheets)
{
    rows = std::move (sheets);

    while (snapshots.size() < rows.size())
        snapshots.push_back (std::make_unique<Layer>());

    for (size_t i = 0; i < rows.size(); ++i)
        snapshots[i]->name = rows[i].name;

    listBox.updateContent();
    listBox.repaint();
}

void KelvaneSheetLayerList::selectRow (int row)
{
    if (row < 0)
        listBox.deselectAllRows();
    else
        listBox.selectRow (row);
}

Component* KelvaneSheetLayerList::refreshComponentForRow (int row, bool isSelected, Component* existing)
{
    std::unique_ptr<Component> offered (existing);

    if (! isPositiveAndBelow (row, getNumRows()))
        return nullptr;

    if (dynamic_cast<Item*> (existing) == nullptr)
        offered = std::make_unique<Item> (*this, row);

    static_cast<Item*> (offered.get())->show (row, isSelected);
    return offered.release();
}

void KelvaneSheetLayerList::selectedRowsChanged (int lastRow)
{
    if (onRowSelected != nullptr)
        onRowSelected (lastRow);
}

void KelvaneSheetLayerList::returnKeyPressed (int)
{
    if (onReturnKey != nullptr)
        onReturnKey();
}

void KelvaneSheetLayerList::resized()
{
    listBox.setBounds (getLocalBounds());
    listBox.updateContent(); // rows take the place of a scroll bar that went

    if (getSelectedRow() >= 0)
        listBox.scrollToEnsureRowIsOnscreen (getSelectedRow());
}
