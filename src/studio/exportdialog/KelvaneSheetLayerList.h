#pragma once

#include "framework/widgets/looks/SxScrollerLookAndFeel.h"

class Layer;

/** A read-only list of sheets in the look of the layer panel: material, name and, where the owner wants it, a badge
   that tells what the sheet is for. The owner keeps the selection. */
class KelvaneSheetLayerList : public Component, private ListBoxModel
{
public:
    struct Row
    {
        String name;
        FillType fill; // the material; its transform maps the whole page onto the unit square
        Image roleImage;
        String tooltip;
    };

    KelvaneSheetLayerList (const String& listName, const String& rowName, const String& materialName, bool showRoles);
    ~KelvaneSheetLayerList() override;

    void setSheets (std::vector<Row>);

    int getSelectedRow() const { return listBox.getSelectedRow(); }

    /** Scrolls to the row; -1 selects none. */
    void selectRow (int row);

    std::function<bool()> canSelectRow;      // asked before a click selects; may be empty
    std::function<void (int)> onRowSelected; // -1 when the selection was cleared
    std::function<void()> onReturnKey;

    static constexpr int rowHeight = 42;

    void resized() override;

private:
    class Item;

    int getNumRows() override { return (int) rows.size(); }
    void paintListBoxItem (int, Graphics&, int, int, bool) override {}
    Component* refreshComponentForRow (int row, bool isSelected, Component* existing) override;
    void selectedRowsChanged (int lastRow) override;
    void returnKeyPressed (int lastRow) override;

    const String rowName, materialName;
    const bool showRoles;
    std::vector<Row> rows;
    std::vector<std::unique_ptr<Layer>> snapshots; // what the rows show; never fewer, since rows of the box keep theirs
    SxScrollerLookAndFeel look;
    ListBox listBox;
};
