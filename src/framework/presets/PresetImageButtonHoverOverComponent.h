#pragma once

#include "framework/widgets/colour/SxColorComponent.h"

class PresetImageListButton;

/** The enlarged picture of a preset under its name. */
class PresetImageButtonHoverOverComponent : public SxColorComponent
{
public:
    PresetImageButtonHoverOverComponent (const String& name, PresetImageListButton&);
};
