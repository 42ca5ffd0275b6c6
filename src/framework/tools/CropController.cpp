#include "framework/tools/CropController.h"

#include "framework/tools/PlacementHandles.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/looks/Palette.h"

static constexpr float smallestSide = 8.0f;

CropController::CropController (DocumentHost& document, std::function<void (SxRect)> applyCrop)
    : SxComponent ("cropController")
    , view (document)
    , apply (std::move (applyCrop))
{
    const auto addButton = [this] (const char* name, const char* caption, uint32 fill, const char* bounds)
    {
        auto* button =
            new SxRoundRectangleButton (name, caption, {}, 3, toPixel (Palette::line), toPixel (Palette::line),
                                        toPixel (fill), toPixel (Palette::accentDark));
        addAndMakeVisible (button);
        setRelativeBounds (*button, bounds);
        button->addListener (this);
        return button;
    };

    applyButton = addButton ("applyButton", "Apply", Palette::accentDark,
                             "parent.width / 2 + 5, parent.height - 40, left + 80, top + 26");
    cancelButton = addButton ("cancelButton", "Cancel", Palette::panel,
                              "parent.width / 2 - 85, parent.height - 40, left + 80, top + 26");

    const SxPoint size = view.getImageSize();
    setArea ({ 0, 0, size.x - 1, size.y - 1 });

    view.getViewComponent().addAndMakeVisible (this);
    setRelativeBounds (*this, "0, 0, parent.width, parent.height");
}

CropController::~CropController() { deleteAllChildren(); }

SxRect CropController::getArea() const
{
    const SxPoint size = view.getImageSize();
    SxRect area (std::round (frame.center.x - frame.scale.x / 2), std::round (frame.center.y - frame.scale.y / 2),
                 std::round (frame.center.x + frame.scale.x / 2) - 1,
                 std::round (frame.center.y + frame.scale.y / 2) - 1);
    area.clipTo ({ 0, 0, size.x - 1, size.y - 1 });
    return area;
}

void CropController::setArea (const SxRect& area)
{
    const SxPoint size (area.right - area.left + 1, area.bottom - area.top + 1);
    frame = SxPlacement ({ area.left + size.x / 2, area.top + size.y / 2 }, size);
    applyButton->setEnabled (size.x >= smallestSide && size.y >= smallestSide);
    repaint();
}

void CropController::paint (Graphics& g)
{
    const SxRect shown =
        view.imageRectToView ({ frame.corners[0].x, frame.corners[0].y, frame.corners[3].x, frame.corners[3].y });
    const auto inside = Rectangle<float>::leftTopRightBottom (shown.left, shown.top, shown.right, shown.bottom);

    {
        const Graphics::ScopedSaveState state (g);
        g.excludeClipRegion (inside.getSmallestIntegerContainer());
        g.fillAll (Colours::black.withAlpha (0.55f));
    }

    g.setColour (PlacementHandles::normalColour);
    PlacementHandles::drawOutline (g, view, frame, 1.0f);

    for (int i = 0; i < 8; ++i)
        PlacementHandles::drawDisc (g, view.imageToView (frame.getHandlePosition (i)), 12.0f,
                                    PlacementHandles::normalColour);
}

void CropController::mouseDown (const MouseEvent& event)
{
    const SxPoint position (event.position.x, event.position.y);
    frameAtPress = frame;
    pressed = view.viewToImage (position);
    handle = -1;

    for (int i = 7; i >= 0; --i)
        if (pointDistance (position, view.imageToView (frame.getHandlePosition (i))) < PlacementHandles::hitRadius)
            handle = i;
}

void CropController::mouseDrag (const MouseEvent& event)
{
    const SxPoint size = view.getImageSize();
    SxPoint pointer = view.viewToImage ({ event.position.x, event.position.y });
    frame = frameAtPress;

    if (handle >= 0)
    {
        clampPointToRect (pointer, { 0, 0, size.x, size.y });
        frame.moveHandle (handle, pointer, false, false, { 1.0f, 1.0f });
    }
    else if (frameAtPress.contains (pressed))
    {
        const SxPoint half (frame.scale.x / 2, frame.scale.y / 2);
        frame.center = { frame.center.x + pointer.x - pressed.x, frame.center.y + pointer.y - pressed.y };
        clampPointToRect (frame.center, { half.x, half.y, size.x - half.x, size.y - half.y });
    }

    frame.updateCorners();
    setArea (getArea());
}

void CropController::buttonClicked (Button* button)
{
    const auto crop = button == applyButton ? apply : nullptr;

    // The button still has to return from its click.
    MessageManager::callAsync (
        [self = SafePointer<CropController> (this), crop, area = getArea()]
        {
            if (self == nullptr)
                return;

            delete self.getComponent();

            if (crop != nullptr)
                crop (area);
        });
}

SxRef<SxImageRgbaBytes> croppedPicture (const SxImageRgbaBytes& picture, SxRect area, bool hideOutside)
{
    area.clipTo ({ 0, 0, (float) picture.width - 1, (float) picture.height - 1 });
    const SxPoint corner (area.left, area.top);

    if (hideOutside)
    {
        auto whole = makeRef<SxImageRgbaBytes> (picture.width, picture.height);
        whole->copyRegionFrom (picture, area, corner);
        return whole;
    }

    auto part = makeRef<SxImageRgbaBytes> ((int) (area.right - area.left) + 1, (int) (area.bottom - area.top) + 1);
    part->copyRegionFrom (picture, area, {});
    return part;
}
