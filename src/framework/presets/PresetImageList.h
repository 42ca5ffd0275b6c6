#pragma once

#include "framework/presets/PresetImageListCallback.h"
#include "framework/widgets/base/GivesWay.h"
#include "framework/widgets/base/SxComponent.h"

class PresetHost;
class PresetImageListButton;
class SidePictures;
class SxImageRgbaBytes;
class SxScroller;

/** The thumbnails of the presets in one folder, favourites first: as a strip that scrolls sideways, as a grid or as a
    column. A long press starts the edit mode, in which presets are deleted or made favourites and the list is the
    window's modal panel. A click beside the marks or Escape ends it. The list is empty until rebuild is called. */
class PresetImageList : public SxComponent, public Button::Listener, public MultiTimer, public GivesWay
{
public:
    PresetImageList (const String& categoryName, bool columnLayout, const PresetHost&);
    ~PresetImageList() override;

    // The folders, or with a name their sub-folders, and what lies in them
    virtual File getPresetFolder (const String& name) const;
    virtual File getLayerPresetFolder (const String& name) const;
    virtual Array<File> listPresetFiles (const String& name) const;
    virtual Array<File> listLayerPresetFiles (const String& name) const;

    /** In the order of the list, without regard to favourites. */
    virtual Array<File> listAllPresetFiles() const;

    bool isLayerPreset (const File&) const;

    /** The picture of the same name beside the preset, once that has been read, else the one inside it. */
    Image readThumbnail (const File& preset) const;

    /** Shown in the place of the thumbnail from now on. */
    virtual void setRenderedPreview (const File& preset, SxImageRgbaBytes* picture);

    /** Lists the folders again and makes all controls anew. */
    virtual void rebuild();

    /** Takes the thumbnails away until the next rebuild and forgets the selection. */
    void resetList();

    /** Frames the chosen preset and scrolls to it. */
    void showSelectedPreset();
    bool hasSelection() const;
    void clearSelection();

    virtual void toggleEditMode();
    bool isEditMode() const { return editMode; }
    void saveFavourites();

    // The grid for cells of that size
    static int gridThumbnailSize (int cell);
    static int gridRowHeight (int cell);
    static int gridColumnCount (int width, int cell);

    void resized() override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseUpAttemptWhenModal() override { leaveEditMode(); }
    bool keyPressed (const KeyPress&) override;
    void giveWay() override { leaveEditMode(); }
    void buttonClicked (Button*) override;
    void timerCallback (int timerId) override;

    // Settings; the first three count from the next rebuild.
    String categoryName;
    bool gridLayout = false;
    int gridCellSize = 128;
    bool deleteOnlyMode = false; // for the next edit mode: it offers no favourites
    PresetImageListCallback* callback = nullptr;

    Array<File> presetFiles; // as last listed; the controls of a preset are named with its index here
    StringArray favourites;  // names without extension
    File selectedPreset;
    bool pressDragged = false; // the present press is no click any more

    // Controls, in the order in which they are shown
    std::unique_ptr<SxScroller> scroller;
    Component* insideComponent = nullptr; // the scroller's; holds all others
    std::vector<PresetImageListButton*> presetButtons;
    std::vector<ImageButton*> deleteButtons, favouriteButtons;
    std::vector<Component*> layerBadges;
    Component* selectionFrame = nullptr;

protected:
    virtual void buildPresetButtons (int index, int x, int y);

    const PresetHost& host;

private:
    void leaveEditMode();
    void showSidePicture (const File&);
    void clearControls();
    void placePresets();
    void placeScroller();
    void addNameLabel (const String& name, Rectangle<int> thumbnail);
    ImageButton* addEditButton (int index, Colour, const String& tooltip, Rectangle<int> bounds);
    void showEditControls (bool animated);
    void fadeTo (Component&, float alpha);

    bool isFavourite (const File&) const;
    File getFileOf (const Component& control) const { return presetFiles[control.getName().getIntValue()]; }
    void choosePreset (Button&);
    void askToDeletePreset (const File&);
    void deletePreset (const File&);
    void toggleFavourite (ImageButton&);

    const bool columnLayout;
    int thumbnailSize = 100;
    std::map<File, Image> renderedPreviews;
    const std::unique_ptr<SidePictures> sidePictures;
    ComponentAnimator animator;
    bool editMode = false;
    bool pressActive = false;      // may still become a long press
    bool editClickPending = false; // the present release has worked an edit control, and does not end the edit mode
    bool favouritesChanged = false;
};
