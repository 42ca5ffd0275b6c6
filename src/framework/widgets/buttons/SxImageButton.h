#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** A button made of pictures. */
class SxImageButton : public ImageButton, public SxUpdateComponent
{
public:
    explicit SxImageButton (const String& name = {});
    ~SxImageButton() override;

    /** As the toolkit's own, which hides its settings from the classes that place the picture differently. */
    void setImages (bool resizeButtonNow, bool rescaleWithButton, bool keepProportions, const Image& normal,
                    float normalOpacity, Colour normalOverlay, const Image& over, float overOpacity, Colour overOverlay,
                    const Image& down, float downOpacity, Colour downOverlay, float hitTestAlphaThreshold = 0.0f);

    /** Pictures by resource name; they show once both exist. */
    void setNormalImageFile (const String& fileName);
    void setDownImageFile (const String& fileName);
    void reloadImageFiles();

    bool hitTest (int x, int y) override;
    void paintButton (Graphics&, bool over, bool down) override;

protected:
    /** Where a picture of that size is drawn. */
    virtual Rectangle<int> getPictureArea (int pictureWidth, int pictureHeight) const;

    bool rescalesWithButton = false, keepsProportions = false;

private:
    struct Look
    {
        float opacity = 1.0f;
        Colour overlay;
    };

    Look normalLook, overLook, downLook;
    float hitThreshold = 0; // alpha below which the picture lets the mouse through
    String normalImageFile, downImageFile;
};
