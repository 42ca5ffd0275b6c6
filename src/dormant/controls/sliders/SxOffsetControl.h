#pragma once

#include "framework/core/SxPoint.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class OffsetControlPopupDisplayComponent;

/** A thumb that is dragged inside a circle and picks a direction and a distance from the centre. The control is square;
    the owner binds the two values and assigns the settings. */
class SxOffsetControl : public SxComponent, public SettableTooltipClient
{
public:
    explicit SxOffsetControl (const String& name = {});
    ~SxOffsetControl() override;

    /** From 0 at the centre to 1 on the circle. */
    void setDistanceTarget (float* target) { distanceTarget = target; }

    /** In radians, clockwise from the right. */
    void setAngleTarget (float* target) { angleTarget = target; }

    void updateComponent() override;

    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void paint (Graphics&) override;

    SxPoint thumbPosition; // its top-left corner
    Image thumbImage;      // drawn at half its size
    float thumbScale = 1.0f;
    bool angleOnly = false;                       // keeps the thumb on the circle
    SxControlChangedCallback* listener = nullptr; // told when the thumb is let go
    bool showPopup = false;                       // the direction in degrees, while only that is picked
    Component* popupParent = nullptr;             // null for the desktop
    std::unique_ptr<OffsetControlPopupDisplayComponent> popup;

private:
    float getThumbSide() const { return (float) thumbImage.getWidth() * 0.5f * thumbScale; }
    float getRadius() const { return ((float) getWidth() - getThumbSide()) * 0.5f; }
    void dragThumbTo (Point<float>);
    void placeThumb (Point<float> circleCentre, float angle, float distance);

    float* distanceTarget = nullptr;
    float* angleTarget = nullptr;
};
