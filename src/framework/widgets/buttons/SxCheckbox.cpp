#include "framework/widgets/buttons/SxCheckbox.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/fields/Caption.h"

static const Colour accent (0xFF51C4D4);

Image tintCheckboxImage (const Image& picture, bool checked)
{
    if (picture.isNull())
        return {};

    auto result = picture.createCopy().convertedToFormat (Image::ARGB);

    if (! checked)
    {
        Graphics g (result);
        g.setColour (accent);
        g.drawRoundedRectangle (result.getBounds().reduced (1).toFloat(), 2.0f, 2.0f);
        return result;
    }

    Image::BitmapData pixels (result, Image::BitmapData::readWrite);

    for (int y = 0; y < pixels.height; ++y)
    {
        for (int x = 0; x < pixels.width; ++x)
        {
            const auto colour = pixels.getPixelColour (x, y);
            const auto whiteness = jlimit (0.0f, 1.0f, (colour.getBrightness() - 0.2f) / 0.8f);
            pixels.setPixelColour (x, y,
                                   accent.interpolatedWith (Colours::white, whiteness).withAlpha (colour.getAlpha()));
        }
    }

    return result;
}

SxCheckbox::SxCheckbox (const String& name, const String& caption, SxControlChangedCallback* owner)
    : SxComponent (name)
    , uncheckedImage (tintCheckboxImage (getInterfaceImage ("check_box_square_inactive"), false))
    , checkedImage (tintCheckboxImage (getInterfaceImage ("check_box_square_active"), true))
    , checkboxOwner (owner)
{
    setBounds (0, 0, 190, 31);

    boxButton = new SxCheckboxImageButton (name);
    addAndMakeVisible (boxButton);
    setRelativeBounds (*boxButton, "0,0, parent.width, parent.height");
    boxButton->addListener (this);
    boxButton->setTitle (caption);
    setChecked (false);

    // the caption's middle lies beside the middle of the box
    captionLabel = addCaption (*this, "SxPanelComponentTitleLabel", caption,
                               "parent.height * 0.65 + 6, (parent.height/2-1) - (parent.height - 5)/2 , "
                               "parent.width, parent.height",
                               Justification::centredLeft);
    captionLabel->setFont (Font (11.0f));
    captionLabel->setColour (Label::textColourId, Colour (0xFFF0F0F0));

    boxButton->toFront (false);
}

SxCheckbox::~SxCheckbox() { deleteAllChildren(); }

bool SxCheckbox::isChecked() const { return checkedImage.isValid() && boxButton->getNormalImage() == checkedImage; }

void SxCheckbox::setChecked (bool shouldBeChecked)
{
    const auto& shown = shouldBeChecked ? checkedImage : uncheckedImage;
    const auto& other = shouldBeChecked ? uncheckedImage : checkedImage;
    boxButton->setImages (false, true, true, shown, 1.0f, {}, shown, 1.0f, {}, other, 1.0f, {});
}

void SxCheckbox::sizeToCaption()
{
    const Font font (jmin (0.6f * (float) getHeight(), 15.0f));
    setSize (font.getStringWidth (captionLabel->getText()) + jmin (getHeight(), 24) + 8, getHeight());
}

void SxCheckbox::buttonClicked (Button*)
{
    setChecked (! isChecked());

    if (checkboxOwner != nullptr)
        checkboxOwner->controlChanged (this);
}
