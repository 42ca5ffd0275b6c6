#include "framework/widgets/pictures/SxImageComponent.h"

#include "framework/core/Resources.h"

SxImageComponent::SxImageComponent (const String& name) { setName (name); }

SxImageComponent::~SxImageComponent() { deleteAllChildren(); }

void SxImageComponent::setImageFile (const String& fileName)
{
    imageFile = fileName;

    if (const auto picture = getInterfaceImage (fileName.upToFirstOccurrenceOf (".", false, false)); picture.isValid())
        setImage (picture);
}
