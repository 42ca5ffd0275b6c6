#pragma once

#include "core/toolkit.h"
#include "widgets/SxUpdateComponent.h"

/** A button made of pictures. */
class SxImageButton : public ImageButton, public SxUpdateComponent
{
public:
    explicit SxImageButton (const String& name = {});
    ~SxImageButton() override;

    /** Pictures by resource name; they show once both exist. */
    void setNormalImageFile (const String& fileName);
    void setDownImageFile (const String& fileName);
    void reloadImageFiles();

private:
    String normalImageFile, downImageFile;
};
