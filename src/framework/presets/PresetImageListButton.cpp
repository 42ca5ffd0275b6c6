#include "framework/presets/PresetImageListButton.h"

#include "framework/presets/PresetImageButtonHoverOverComponent.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/SidePictures.h"
#include "framework/widgets/looks/Palette.h"

PresetImageListButton::PresetImageListButton (const String& name, PresetImageList& list, const File& file)
    : SingleClickButton (name)
    , presetFile (file)
    , owner (list)
{
    setTitle (file.getFileNameWithoutExtension());
    setMouseClickGrabsKeyboardFocus (false); // else the return key would apply the preset again
}

Image PresetImageListButton::getPicture()
{
    return renderedPicture.isValid() ? renderedPicture : owner.readThumbnail (presetFile);
}

void PresetImageListButton::showRenderedPicture (const Image& picture)
{
    renderedPicture = picture;
    showPicture (picture, true);
}

void PresetImageListButton::readPictureAgain()
{
    hasPicture = false;
    repaint();
}

void PresetImageListButton::showPicture (const Image& fullPicture, bool isRendered)
{
    const auto side = jmax (1, roundToInt ((float) getWidth() * getApproximateScaleFactorForComponent (this)));
    const auto picture = halvedTowards (side, fullPicture);
    hasPicture = true;
    setImages (false, true, ! isRendered, picture, isRendered ? 1.0f : 0.9f, {}, picture, 1.0f, {}, picture, 1.0f, {});
}

void PresetImageListButton::paintButton (Graphics& g, bool over, bool down)
{
    if (! hasPicture)
        showPicture (getPicture(), false);

    g.fillAll (Colour (Palette::well));
    SxScaleToFillImageButton::paintButton (g, over, down);
}

void PresetImageListButton::mouseEnter (const MouseEvent& event)
{
    SxScaleToFillImageButton::mouseEnter (event);

    // The pointer enters anew when the spinner of a click goes; the preview would hide what the click has brought.
    if (! justClicked)
        preview.show (*this, std::make_unique<PresetImageButtonHoverOverComponent> ("hoverOverComponent", *this));
}

void PresetImageListButton::mouseExit (const MouseEvent& event)
{
    justClicked = justClicked && getLocalBounds().contains (event.getPosition());
    preview.close();
    SxScaleToFillImageButton::mouseExit (event);
}

void PresetImageListButton::mouseDrag (const MouseEvent&)
{
    if (owner.pressDragged)
        preview.close();
}

void PresetImageListButton::mouseUp (const MouseEvent& event)
{
    justClicked = ! owner.pressDragged;
    preview.close();

    if (owner.pressDragged)
        setState (buttonNormal);
    else
        SingleClickButton::mouseUp (event);
}
