#include "framework/widgets/base/SxPaintComponent.h"

SxPaintComponent::SxPaintComponent (const String& name, SxPaintComponentCallback* painterToUse)
    : SxComponent (name)
    , painter (painterToUse)
{
}

void SxPaintComponent::paint (Graphics& g)
{
    if (painter != nullptr)
        painter->paintComponent (this, g);
}
