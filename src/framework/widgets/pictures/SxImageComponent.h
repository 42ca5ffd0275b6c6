#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** Shows a picture. */
class SxImageComponent : public ImageComponent, public SxUpdateComponent
{
public:
    explicit SxImageComponent (const String& name = {});
    ~SxImageComponent() override;

    /** A picture by its resource name; one that does not exist leaves the shown picture as it was. */
    void setImageFile (const String& fileName);

private:
    String imageFile;
};
