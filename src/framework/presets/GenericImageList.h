#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/host/CategoryImageList.h"
#include "framework/widgets/host/GenericImageListCallback.h"

class SxCallOutBox;
class SxCheckbox;
class SxImageButton;
class SxPanelComponent;
class SxScroller;

/** A grid of pictures of which the user chooses one. It shows itself in one of three ways:
    - as a grid that fills the component;
    - with popOut as a button with the chosen picture, which slides in a panel with the grid from the window's right
      edge;
    - with popOut and modal as such a button that opens the grid in a call-out box.

    The pictures are a group of the content pack, a table of an ImageStore, or encoded pictures in the owner's memory.
    Construct it, assign the settings and the callback, choose the source, then call refreshItems or setColumnCount. */
class GenericImageList : public CategoryImageList
{
public:
    /** @param fullWindow   the panel covers the whole window
        @param modalBounds  expressions for the size of a call-out's content; empty for the whole window
        @param framed       the grid in the component gets a frame, a title and a Close button */
    GenericImageList (bool fullWindow, bool modal, const String& modalBounds, bool framed);
    ~GenericImageList() override;

    virtual bool isOpen() { return opened; }
    virtual void togglePopOut();

    virtual void refreshItems();
    virtual void reloadItems();
    virtual void clearItems() { clearItemButtons(); }

    /** A group of the content pack or, with a store, one of its tables. Lists the names and shows nothing yet. */
    virtual void setItemSource (const String& newSource, const String& newStoreName);
    virtual void setColumnCount (int);

    // Show an item as chosen and tell nobody. Of several items with the same name the last one is taken; for an unknown
    // name the first item, or none when they come from a store.
    virtual void selectItemByName (const String&);
    virtual void selectItem (int index);

    virtual void close() { closeAnimated(); }
    virtual void closeAnimated();

    virtual Image getItemImage (int index);
    virtual void buildItemButtons (bool skipItems);
    virtual void clearItemButtons();

    /** Takes the panel or call-out away without moving it; for owners that may delete the list next. */
    void closeImageListPopup();

    /** The JPEG files in and below a folder that lies beside the program. */
    static Array<File> findFolderPictures (const String& folderName);

    // Settings, assigned before the first build
    bool showSelectionFrame = true;
    bool showNumbers = true;
    bool insetButtons = false; // 4 pixels inside their shadow
    bool popOut = false;
    bool fullWindow, modal, framed;
    bool showShadows = true;
    bool hoverPreview = false;
    bool rebuildOnOpen = false; // saves memory: the grid exists only while it is open
    String modalBounds;
    String title { "null" };

    // Items; the owner fills in what no source lists.
    StringArray itemNames;
    const void* const* itemData = nullptr;
    const int* itemSizes = nullptr;
    int itemCount = 0;
    String source, storeName;

    int selectedIndex = 0; // -1 for none
    int itemSize = 100;    // pixels, set by every build
    bool opened = false;
    int columnCount = 0;
    int rowCount = 0; // with one column: a strip of so many rows that scrolls sideways
    bool horizontal = false;

    GenericImageListCallback* callback = nullptr;
    std::function<void (Button*)> cancelHandler; // of a framed list's Close button

    // Parts of the list; null while they do not exist.
    SxScroller* scroller = nullptr;
    std::vector<SxImageButton*> itemButtons; // in the order of the items, named with their index
    Component::SafePointer<SxComponent> panel;
    SxImageButton* cancelButton = nullptr;
    ImageComponent* selectionFrame = nullptr;
    SxImageButton* listButton = nullptr; // named "ImageButtonClosed" or "ImageButtonOpened"
    SxCheckbox* autoCloseCheckbox = nullptr;
    Component::SafePointer<SxCallOutBox> callOutBox;
    std::unique_ptr<SxPanelComponent> modalContainer;

    Point<int> savedViewPosition;
    EaseComponentAnimator animator;

    void mouseDown (const MouseEvent&) override {}
    void mouseDrag (const MouseEvent&) override {}
    void mouseUp (const MouseEvent&) override {}
    void paint (Graphics&) override {}

    void buttonClicked (Button*) override;
    void timerCallback (int timerId) override;
    void changeListenerCallback (ChangeBroadcaster*) override { handleAsyncUpdate(); }
    void handleAsyncUpdate() override;
    void controlChanged (Component*) override;
    using CategoryImageList::keyPressed;
    bool keyPressed (const KeyPress&, Component*) override;

protected:
    static constexpr auto closedName = "ImageButtonClosed", openedName = "ImageButtonOpened",
                          cancelName = "ImageListCancel";

    void createScroller();
    void addListButton();
    void buildModalContainer (const String& heading);
    void addNumber (Component& item, int index) const;
    void addSelectionFrame (Component& grid, Rectangle<int> itemArea);
    void openPopOut();
    void chooseItem (Button&);

    /** Tells the callback once the panel has slid out. */
    void reportAfterClosing();

    bool panelIsModal = false;

private:
    void listItems();
    void buildListButton();
    void buildPanel();
    void buildFrame();
    void addCloseControls (Component& parent);
    void buildGrid (bool skipItems);
    void addItem (Component& grid, int index, Point<int> position);
    void moveSelectionFrame (Point<int> itemPosition);
    void showOnListButton (int index);
    void removePanel();
    Rectangle<int> getParkedBounds() const;
    int getOverhang() const { return fullWindow ? 0 : 50; }
};
