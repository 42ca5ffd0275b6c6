#pragma once

#include "framework/core/SxPlacement.h"
#include "framework/core/toolkit.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class DocumentHost;
class SxCallOutBox;
class SxComponent;
class SxPanelComponent;
class SxPropertySet;

/** A placed item with handles, perhaps a picture and a panel to edit it in. Made on any thread; only the panel, which
    the user opens, touches components. */
class SxFunItem : public SxPlacement, public SxControlChangedCallback
{
public:
    SxFunItem();

    /** As copyFrom. */
    SxFunItem (const SxFunItem&);
    SxFunItem& operator= (const SxFunItem&) = delete;
    ~SxFunItem() override;

    /** Everything but the editing panel. A picture of its own is copied, any other shared. */
    virtual void copyFrom (const SxFunItem&);

    /** A new item of the same class as its constructor leaves it; run copyFrom on it. */
    virtual SxFunItem* clone();

    virtual void createEditPanel();
    virtual SxPoint getDefaultSize();
    virtual void populateEditPanel (SxComponent* inner) {}

    /** Size at which a new item is placed, in pixels of the document. */
    virtual SxPoint getDisplaySize();

    virtual void editPanelButtonClicked (Button*) {}
    virtual void showItemEditor() {}
    virtual void clicked() {}

    /** After a change of the place: new corners, new painting. */
    virtual void refresh();

    virtual void loadFromPropertySet (SxPropertySet&);
    virtual void saveToPropertySet (SxPropertySet&);
    virtual String getTypeName() { return "FunItem"; }
    virtual SxImageRgbaBytes* getDisplayImage() { return picture.get(); }

    /** Calls showItemEditor from a message, unless the item is gone by then. */
    void openEditMenu();

    /** Locks or unlocks the item; the new state. */
    bool toggleFlag();

    void dropEditInterface();

    bool showsEditHandle = false;
    bool showsLockHandle = false;
    bool showsDeleteHandle = true;
    bool showsDuplicateHandle = false;
    bool showsActionHandle = false;
    bool locked = false;
    bool isFreeFormAspect = false;

    /** A picture of its own is copied with the item, any other is shared. */
    SxRef<SxImageRgbaBytes> picture;
    bool ownsPicture = false;
    String pictureFileName;

    DocumentHost* documentView = nullptr;

    bool editPanelHasTitleRow = true;

    // The item owns both.
    SxPanelComponent* editPanel = nullptr;
    SxCallOutBox* callOutBox = nullptr;

private:
    JUCE_DECLARE_WEAK_REFERENCEABLE (SxFunItem)
};
