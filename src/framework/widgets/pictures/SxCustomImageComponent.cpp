#include "framework/widgets/pictures/SxCustomImageComponent.h"

#include "framework/core/Resources.h"
#include "framework/core/SxRect.h"
#include "framework/image/ImageFiles.h"
#include "framework/image/ResampleMode.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/BrowseForImage.h"
#include "framework/widgets/host/PictureFileNames.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxBorderComponent.h"

namespace
{
constexpr int thumbnailSize = 200;
constexpr int reducedSize = 300;

/** The longer side becomes 301 pixels. */
SxRef<SxImageRgbaBytes> reduced (const SxImageRgbaBytes& picture)
{
    auto width = reducedSize, height = (int) ((int64) picture.height * reducedSize / picture.width);

    if (height > reducedSize)
    {
        width = (int) ((int64) picture.width * reducedSize / picture.height);
        height = reducedSize;
    }

    auto copy = makeRef<SxImageRgbaBytes> (picture);
    copy->resize (width + 1, height + 1, ResampleMode::bilinear);
    return copy;
}
}

SxCustomImageComponent::SxCustomImageComponent (const String&, const String& captionText)
    : caption (addCaption (*this, "SxLabelColorPickerLabel", captionText,
                           "parent.width - 50 - 20 - 150, (parent.height / 2) - 5, left + 150, top + 23",
                           Justification::right))
    , thumbnailButton (new SxImageButton ("SxCustomImageComponentButton"))
    , closeButton (new SxImageButton ("SxCustomImageComponentCloseButton"))
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 60");

    thumbnailButton->setTitle (captionText);
    thumbnailButton->addListener (this);
    addAndMakeVisible (thumbnailButton);
    setRelativeBounds (*thumbnailButton, "parent.width - 50 - 5, 10, left + 50, top + 50");
    showThumbnail (getInterfaceImage ("box_big_drag_here"));

    auto cross = getInterfaceImage ("butn_close");
    closeButton->setImages (false, true, true, cross, 1.0f, {}, cross, 1.0f, {}, cross, 1.0f, {});
    closeButton->setTitle ("Remove");
    closeButton->addListener (this);
    addChildComponent (closeButton);
    setRelativeBounds (*closeButton, "0, 0, left + 23, top + 23");

    auto* border = new SxBorderComponent (Colour (Palette::line));
    border->setInterceptsMouseClicks (false, false);
    addAndMakeVisible (border);
    setRelativeBounds (*border, "0, 0, left + parent.width, top + parent.height");
}

SxCustomImageComponent::~SxCustomImageComponent() { deleteAllChildren(); }

void SxCustomImageComponent::showThumbnail (const Image& picture)
{
    setDialogButtonPictures (*thumbnailButton, picture, picture);
}

void SxCustomImageComponent::setImage (SxImageRgbaBytes* picture)
{
    hasImage = picture != nullptr && picture->width > 0 && picture->height > 0;

    if (! hasImage)
    {
        showThumbnail (getInterfaceImage ("box_big_drag_here"));
        return;
    }

    SxImageRgbaBytes thumbnail (*picture);
    thumbnail.resizeToCover ({ 0.0f, 0.0f, thumbnailSize - 1.0f, thumbnailSize - 1.0f }, ResampleMode::areaAverage);
    Image shown;
    thumbnail.toJuceImage (shown);
    showThumbnail (shown);
    closeButton->setVisible (true);
}

void SxCustomImageComponent::setAlphaImage (SxImageAlphaByte* picture)
{
    if (picture == nullptr)
    {
        setImage (nullptr);
        return;
    }

    SxImageRgbaBytes greys (picture->width, picture->height);
    greys.copyFromAlpha (*picture);
    setImage (&greys);
}

void SxCustomImageComponent::setImageFile (const String& path, bool notify)
{
    if (File::isAbsolutePath (path) && File (path).existsAsFile())
        loadImage (path, notify);
    else
        clearImage();
}

void SxCustomImageComponent::loadImage (const String& path, bool notify)
{
    const Component::SafePointer<Component> self (this);
    SxRef<SxImageRgbaBytes> picture;

    for (auto* listener : std::vector<SxCustomImageComponentCallback*> (listeners))
    {
        if (notify && ! listener->wantsCustomImage())
        {
            hasImage = true;
            closeButton->setVisible (true);
            listener->customImageChosen (nullptr, path);
        }
        else
        {
            if (picture == nullptr)
                picture = loadImageFile (path);

            if (picture == nullptr)
                continue;

            setImage (reduced (*picture).get());

            if (notify)
                listener->customImageChosen (picture.get(), File (path).existsAsFile() ? path : String());
        }

        if (self == nullptr)
            return;
    }
}

void SxCustomImageComponent::clearImage()
{
    const Component::SafePointer<Component> self (this);
    setImage (nullptr);
    closeButton->setVisible (false);

    for (auto* listener : std::vector<SxCustomImageComponentCallback*> (listeners))
        if (self != nullptr)
            listener->customImageChosen (nullptr, {});
}

void SxCustomImageComponent::browseForImage()
{
    browseForImageFile (
        [self = Component::SafePointer<SxCustomImageComponent> (this)] (const File& file)
        {
            if (self == nullptr)
                return;

            if (file != File())
            {
                self->loadImage (file.getFullPathName(), true);
                return;
            }

            for (auto* listener : std::vector<SxCustomImageComponentCallback*> (self->listeners))
                listener->customImageCancelled();
        });
}

void SxCustomImageComponent::buttonClicked (Button* button)
{
    if (button != closeButton)
    {
        browseForImage();
        return;
    }

    const Component::SafePointer<Component> self (this);

    for (auto* listener : std::vector<SxCustomImageComponentCallback*> (listeners))
        if (self != nullptr)
            listener->customImageRemoved();

    if (self != nullptr)
        clearImage();
}

bool SxCustomImageComponent::isInterestedInFileDrag (const StringArray& files) { return containsPictureFile (files); }

void SxCustomImageComponent::filesDropped (const StringArray& files, int, int) { loadImage (files[0], true); }
