#pragma once

#include "framework/widgets/dialogs/SxCallOutBox.h"

/** A call-out box that opens to the right or to the left of its target. */
class SxHorizontalCallOutBox : public SxCallOutBox
{
public:
    SxHorizontalCallOutBox (Component& content, const Rectangle<int>& targetArea, Component* parent, bool verticalOnly);

    void updatePosition (const Rectangle<int>& newTargetArea, const Rectangle<int>& newAvailableArea) override;
};
