#pragma once

#include "framework/core/toolkit.h"

class SxImageRgbaBytes;

/** Learns which picture the user put into a custom image row. */
class SxCustomImageComponentCallback
{
public:
    /** False: the row does not load the chosen file and hands on its path alone. */
    virtual bool wantsCustomImage() { return true; }
    /** The picture is borrowed: retain it to keep it. Null when there is none any more or when the listener loads it.
     */
    virtual void customImageChosen (SxImageRgbaBytes* picture, const String& path) {}
    virtual void customImageCancelled() {}
    virtual void customImageRemoved() {}

protected:
    ~SxCustomImageComponentCallback() = default;
};
