#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** Told the path of a picture file that was dropped. */
class SxFileDropCallback
{
public:
    virtual ~SxFileDropCallback() = default;
    virtual void imageFileDropped (String path) = 0;
};

/** A picture button whose picture covers it wholly, the rest cut off, and that can take picture files dropped on it. */
class SxScaleToFillImageButton : public SxImageButton, public FileDragAndDropTarget
{
public:
    explicit SxScaleToFillImageButton (const String& name);

    bool isInterestedInFileDrag (const StringArray& files) override;
    void filesDropped (const StringArray& files, int x, int y) override;

    bool acceptsImageDrops = false;
    SxFileDropCallback* dropListener = nullptr; /**< not owned */

protected:
    Rectangle<int> getPictureArea (int pictureWidth, int pictureHeight) const override;
};
