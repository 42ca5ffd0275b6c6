#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// How a photo editor that starts the program as its plug-in hands a picture over and gets it back: through files in the
// user's home folder. All numbers in them are little-endian int32; texts and blocks follow their length.

/** The picture as the host keeps it. Right and bottom edges are exclusive. */
struct HostImageInfo
{
    enum Mode
    {
        grey8 = 1,
        rgb8 = 3,
        grey16 = 10,
        rgb16 = 11
    };

    int getWidth() const { return right - left; }
    int getHeight() const { return bottom - top; }
    int getNumPlanes() const { return hiPlane - loPlane + 1; }

    /** 0 for a layout that does not exist. */
    int getBytesPerPixel() const;

    // In the order of the file.
    int hiPlane = 0, loPlane = 0, left = 0, top = 0, right = 0, bottom = 0;
    int imageMode = 0, rowBytes = 0, hasMask = 0;
    int maskLeft = 0, maskTop = 0, maskRight = 0, maskBottom = 0, maskRowBytes = 0;
};

struct HostRequest
{
    String category;
    bool replaysActions = false; // the host repeats an earlier run: no user takes part
    HostImageInfo info;
    MemoryBlock colourProfile;
    SxRef<SxImageRgbaBytes> picture; // in the host's colours
    SxRef<SxImageAlphaByte> mask;    // 255 where the host's own is 0; all 0 without one
};

/** False for a request that does not add up. */
bool readHostRequest (const File& imageFile, HostRequest&);

/** Writes the reply in the layout of the request. The result has the host's colours; one of another size than the
    host's picture is fitted into that, and without an alpha plane it lies on white. */
bool writeHostReply (const File& imageFile, const HostRequest&, const SxImageRgbaBytes& result,
                     const String& applicationName, const String& actionData);
