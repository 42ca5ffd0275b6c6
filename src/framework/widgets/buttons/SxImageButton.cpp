#include "framework/widgets/buttons/SxImageButton.h"

#include "framework/core/Resources.h"

SxImageButton::SxImageButton (const String& name) { setName (name); }

SxImageButton::~SxImageButton() { deleteAllChildren(); }

void SxImageButton::setImages (bool resizeButtonNow, bool rescaleWithButton, bool keepProportions, const Image& normal,
                               float normalOpacity, Colour normalOverlay, const Image& over, float overOpacity,
                               Colour overOverlay, const Image& down, float downOpacity, Colour downOverlay,
                               float hitTestAlphaThreshold)
{
    rescalesWithButton = rescaleWithButton;
    keepsProportions = keepProportions;
    normalLook = { normalOpacity, normalOverlay };
    overLook = { overOpacity, overOverlay };
    downLook = { downOpacity, downOverlay };
    hitThreshold = hitTestAlphaThreshold;

    ImageButton::setImages (resizeButtonNow, rescaleWithButton, keepProportions, normal, normalOpacity, normalOverlay,
                            over, overOpacity, overOverlay, down, downOpacity, downOverlay);
}

void SxImageButton::setNormalImageFile (const String& fileName)
{
    normalImageFile = fileName;
    reloadImageFiles();
}

void SxImageButton::setDownImageFile (const String& fileName)
{
    downImageFile = fileName;
    reloadImageFiles();
}

void SxImageButton::reloadImageFiles()
{
    const auto normal = getInterfaceImage (normalImageFile.upToFirstOccurrenceOf (".", false, false));
    const auto down = getInterfaceImage (downImageFile.upToFirstOccurrenceOf (".", false, false));

    if (normal.isValid() && down.isValid())
        setImages (false, true, false, normal, 1.0f, {}, down, 1.0f, {}, down, 1.0f, {});
}

Rectangle<int> SxImageButton::getPictureArea (int pictureWidth, int pictureHeight) const
{
    if (! rescalesWithButton)
        return getLocalBounds().withSizeKeepingCentre (pictureWidth, pictureHeight);

    if (! keepsProportions)
        return getLocalBounds();

    return RectanglePlacement().appliedTo (Rectangle<int> (pictureWidth, pictureHeight), getLocalBounds());
}

// The toolkit's own test knows only pictures that it drew itself.
bool SxImageButton::hitTest (int x, int y)
{
    if (! Component::hitTest (x, y))
        return false;

    const auto picture = getNormalImage();

    if (hitThreshold <= 0 || picture.isNull())
        return true;

    const auto area = getPictureArea (picture.getWidth(), picture.getHeight());
    return area.contains (x, y)
           && picture.getPixelAt ((x - area.getX()) * picture.getWidth() / area.getWidth(),
                                  (y - area.getY()) * picture.getHeight() / area.getHeight())
                      .getFloatAlpha()
                  >= hitThreshold;
}

void SxImageButton::paintButton (Graphics& g, bool over, bool down)
{
    const auto enabled = isEnabled();
    const auto showsDown = (enabled && down) || getToggleState();
    const auto showsOver = enabled && over;

    auto picture = showsDown ? getDownImage() : showsOver ? getOverImage() : getNormalImage();

    if (picture.isValid() && ! getLocalBounds().isEmpty())
    {
        const auto area = getPictureArea (picture.getWidth(), picture.getHeight());
        const auto& look = showsDown ? downLook : showsOver ? overLook : normalLook;
        getLookAndFeel().drawImageButton (g, &picture, area.getX(), area.getY(), area.getWidth(), area.getHeight(),
                                          look.overlay, look.opacity, *this);
    }
}
