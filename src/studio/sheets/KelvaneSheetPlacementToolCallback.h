#pragma once

#include "framework/core/SxPlacement.h"

class DocumentHost;
class KelvaneSheetPlacementTool;
class SxFunItem;

/** Owns the items that a sheet-item placement tool works on, and learns what the user does with them. */
class KelvaneSheetPlacementToolCallback
{
public:
    virtual ~KelvaneSheetPlacementToolCallback() = default;

    /** An item was moved, scaled, turned or added. previous is its place at the press, bounds what has to be drawn
        again. final is false while the user drags. */
    virtual void itemTransformed (KelvaneSheetPlacementTool*, SxFunItem*, SxPlacement previous, const SxRect& bounds,
                                  bool final)
    {
    }

    /** In drawing order. The tool reorders the list and adds copies of items to it, which belong to its owner. */
    virtual std::vector<SxFunItem*>& getItems (KelvaneSheetPlacementTool*) = 0;

    virtual void deleteItem (SxFunItem*) {}

    /** Null when nothing is selected any more. */
    virtual void selectionChanged (KelvaneSheetPlacementTool*, SxFunItem*) {}

    virtual void itemAction (SxFunItem*) {}

    /** Whether the document is drawn anew at every step of a drag; else only the view is painted. */
    virtual bool rendersWhileDragging() { return true; }

    /** After everything else over the picture. */
    virtual void paintItemDecoration (KelvaneSheetPlacementTool*, Graphics&, DocumentHost&) {}
};
