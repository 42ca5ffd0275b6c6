#include "framework/widgets/buttons/SxScaleToFillImageButton.h"

#include "framework/widgets/host/PictureFileNames.h"

SxScaleToFillImageButton::SxScaleToFillImageButton (const String& name)
    : SxImageButton (name)
{
}

bool SxScaleToFillImageButton::isInterestedInFileDrag (const StringArray& files)
{
    return acceptsImageDrops && containsPictureFile (files);
}

void SxScaleToFillImageButton::filesDropped (const StringArray& files, int, int)
{
    if (dropListener != nullptr && ! files.isEmpty())
        dropListener->imageFileDropped (files[0]);
}

Rectangle<int> SxScaleToFillImageButton::getPictureArea (int pictureWidth, int pictureHeight) const
{
    if (! rescalesWithButton || ! keepsProportions)
        return SxImageButton::getPictureArea (pictureWidth, pictureHeight);

    const auto width = getWidth(), height = getHeight();
    const auto ratio = (float) pictureHeight / (float) pictureWidth;
    const auto coversByHeight = (float) height / (float) width > ratio;
    const auto drawnWidth = coversByHeight ? roundToInt ((float) height / ratio) : width;
    const auto drawnHeight = coversByHeight ? height : roundToInt ((float) width * ratio);
    return { (width - drawnWidth) / 2, (height - drawnHeight) / 2, drawnWidth, drawnHeight };
}
