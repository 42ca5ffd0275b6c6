#pragma once

#include "framework/presets/HoverPreview.h"
#include "framework/widgets/buttons/SingleClickButton.h"
#include "framework/widgets/buttons/SxScaleToFillImageButton.h"

class PresetImageList;

/** The thumbnail of one preset, named with its index in the list. Its picture is read when it is first seen, so a long
    list is there at once. */
class PresetImageListButton : public SingleClickButton<SxScaleToFillImageButton>
{
public:
    PresetImageListButton (const String& name, PresetImageList& owner, const File& presetFile);

    /** Large enough for the hover preview; null for a file without one. */
    Image getPicture();

    /** A rendering on the present picture, in the place of the stored thumbnail. */
    void showRenderedPicture (const Image&);

    /** The one beside the preset has been read. */
    void readPictureAgain();

    void paintButton (Graphics&, bool over, bool down) override;
    void mouseEnter (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;

    const File presetFile;

private:
    void showPicture (const Image&, bool isRendered);

    PresetImageList& owner;
    Image renderedPicture;
    bool hasPicture = false;
    bool justClicked = false; // and the pointer has not left since
    HoverPreview preview;
};
