#include "framework/presets/ImageListButton.h"

#include "framework/widgets/colour/ColorComponent.h"

void ImageListButton::mouseEnter (const MouseEvent& event)
{
    SxImageButton::mouseEnter (event);

    auto content = std::make_unique<ColorComponent>();
    content->colour = Colour (52, 52, 52);
    content->setName ("hoverOverComponent");
    content->setSize (HoverPreview::side, HoverPreview::side);

    auto* view = new ImageComponent();
    view->setImage (getNormalImage(), RectanglePlacement::stretchToFit);
    view->setBounds (content->getLocalBounds());
    content->addAndMakeVisible (view);
    preview.show (*this, std::move (content));
}

void ImageListButton::mouseExit (const MouseEvent& event)
{
    preview.close();
    SxImageButton::mouseExit (event);
}

void ImageListButton::mouseUp (const MouseEvent& event)
{
    preview.close();
    SingleClickButton::mouseUp (event);
}
