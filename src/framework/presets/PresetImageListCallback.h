#pragma once

#include "framework/core/toolkit.h"

/** Told what the user did in a list of presets. */
class PresetImageListCallback
{
public:
    virtual void presetChosen (const File&) {}

    /** That preset was deleted. */
    virtual void presetListChanged (const File&) {}

protected:
    ~PresetImageListCallback() = default;
};
