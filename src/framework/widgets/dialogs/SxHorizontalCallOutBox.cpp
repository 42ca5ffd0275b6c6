#include "framework/widgets/dialogs/SxHorizontalCallOutBox.h"

SxHorizontalCallOutBox::SxHorizontalCallOutBox (Component& content, const Rectangle<int>& area, Component* parent,
                                                bool onlyVertical)
    : SxCallOutBox (content, area, parent, onlyVertical)
{
    reposition();
}

void SxHorizontalCallOutBox::updatePosition (const Rectangle<int>& newTargetArea,
                                             const Rectangle<int>& newAvailableArea)
{
    place (newTargetArea, newAvailableArea, { Side::right, Side::left });
}
