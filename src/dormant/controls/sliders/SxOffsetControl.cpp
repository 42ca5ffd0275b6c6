#include "dormant/controls/sliders/SxOffsetControl.h"

#include "dormant/controls/sliders/OffsetControlPopupDisplayComponent.h"
#include "framework/core/Resources.h"
#include "framework/widgets/host/WaitForPreview.h"

namespace
{
/** Clockwise from the top. */
int toCompassDegrees (float angle)
{
    const auto degrees = std::floor ((angle + MathConstants<float>::halfPi) / MathConstants<float>::twoPi * 360 + 0.5f);
    return std::isfinite (degrees) ? ((int) std::fmod (degrees, 360.0f) + 360) % 360 : 0;
}
}

SxOffsetControl::SxOffsetControl (const String& name)
    : SxComponent (name)
    , thumbImage (getInterfaceImage ("ui_slider_thumb_phone"))
{
}

SxOffsetControl::~SxOffsetControl() = default;

void SxOffsetControl::updateComponent()
{
    const float distance = distanceTarget != nullptr ? *distanceTarget : 0.0f;
    placeThumb (getLocalBounds().getCentre().toFloat(), angleTarget != nullptr ? *angleTarget : 0.0f,
                angleOnly ? 1.0f : distance);
}

void SxOffsetControl::placeThumb (Point<float> circleCentre, float angle, float distance)
{
    const float reach = getRadius() * distance, half = getThumbSide() / 2;
    thumbPosition = { circleCentre.x + std::cos (angle) * reach - half,
                      circleCentre.y + std::sin (angle) * reach - half };

    if (popup != nullptr && angleOnly)
        popup->showText (String (toCompassDegrees (angle)));

    repaint();
}

// At the very centre the direction is to the right.
void SxOffsetControl::dragThumbTo (Point<float> position)
{
    const auto centre = getLocalBounds().toFloat().getCentre();
    const float angle = std::atan2 (position.y - centre.y, position.x - centre.x);
    const float away = position.getDistanceFrom (centre);
    const float distance = angleOnly || away >= getRadius() ? 1.0f : away / getRadius();
    placeThumb (centre, angle, distance);
    waitForPreview();

    if (angleTarget != nullptr)
        *angleTarget = angle;

    if (distanceTarget != nullptr)
        *distanceTarget = distance;
}

void SxOffsetControl::mouseDown (const MouseEvent& event)
{
    if (! isEnabled())
        return;

    if (showPopup)
        popup = std::make_unique<OffsetControlPopupDisplayComponent> (*this, popupParent);

    dragThumbTo (event.position);
}

void SxOffsetControl::mouseDrag (const MouseEvent& event)
{
    if (isEnabled())
        dragThumbTo (event.position);
}

void SxOffsetControl::mouseUp (const MouseEvent&)
{
    popup = nullptr;
    repaint();

    // Nothing after this: the listener may delete the control.
    if (listener != nullptr && isEnabled())
        listener->controlChanged (this);
}

void SxOffsetControl::paint (Graphics& g)
{
    const float side = getThumbSide();
    g.setColour (Colour::greyLevel (0.7f));
    g.drawEllipse (getLocalBounds().toFloat().reduced (side / 2), 2.0f);
    g.setOpacity (1.0f);
    g.drawImage (thumbImage, { thumbPosition.x, thumbPosition.y, side, side });
}
