#pragma once

#include "framework/core/toolkit.h"

/** Told when a canvas tool is switched on or off. */
class SxToolCallback
{
public:
    virtual ~SxToolCallback() = default;

    virtual void toolControlChanged (Component*) {}
    virtual void toolActivated (Component* tool, bool on) {}
};
