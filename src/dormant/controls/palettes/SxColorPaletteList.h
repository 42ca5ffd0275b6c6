#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/colour/SxColorPaletteListCallback.h"
#include "framework/widgets/panels/LeaveAtEscape.h"

class SxScroller;

/** The saved palettes as pictures with their names, in a modal panel that slides over the effect controls from the
    right. Create one with new and call showPaletteList; it deletes itself after it has slid out. */
class SxColorPaletteList : public SxComponent, public Button::Listener, public MultiTimer
{
public:
    ~SxColorPaletteList() override;

    /** The callback must live until the panel closes or is deleted. */
    virtual void showPaletteList (SxColorPaletteListCallback*);

    virtual Array<File> findPaletteFiles();
    virtual void loadPalettes();
    virtual std::vector<SxRgbaPixel> readPaletteFile (const File&);

    /** Removes the two files of a listed palette; the list follows a moment later. */
    virtual void deletePalette (int index);
    virtual void refreshAfterDelete();
    virtual void buildPaletteButtons();

    void mouseUpAttemptWhenModal() override { close(); }
    bool keyPressed (const KeyPress& key) override { return leaveAtEscape (*this, key); }
    void buttonClicked (Button*) override;
    void timerCallback (int timerID) override;

    // One of each for every palette with a picture, named with the palette's index.
    std::vector<Button*> pictureButtons, deleteButtons;
    SxScroller* scroller = nullptr;

private:
    struct SavedPalette
    {
        File file;
        std::vector<SxRgbaPixel> colours;
    };

    void addPalette (Component& grid, int index, Rectangle<int> area);
    void slideTo (int x, int milliseconds);
    void close();

    std::vector<SavedPalette> palettes;
    EaseComponentAnimator animator;
    SxComponent* insidePanel = nullptr; /**< child, holds the scroller */
    SxColorPaletteListCallback* callback = nullptr;
    int savedScrollY = 0;
    bool closing = false;
};
