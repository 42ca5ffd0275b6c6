#pragma once

#include "framework/core/toolkit.h"

/** The bubble beside an SxOffsetControl that shows its direction while the thumb is held. It has no size until it is
    given a text. */
class OffsetControlPopupDisplayComponent : public BubbleComponent
{
public:
    /** A null parent puts it on the desktop. */
    OffsetControlPopupDisplayComponent (Component& control, Component* parent);

    void showText (const String&);
    const String& getText() const { return text; }

    void getContentSize (int& width, int& height) override;
    void paintContent (Graphics&, int width, int height) override;

private:
    Component& owner;
    const Font font { 15.0f };
    String text;
};
