#pragma once

#include "framework/core/HeldImages.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;

/** Keeps decoded pictures by exact name, so that none is decoded twice; callers borrow them. With timerEnabled set it
    empties itself after ten seconds without a hit or an addition, on the message thread. Use it on one thread at a
   time. */
template <typename Image>
class TimedImageCache : private MultiTimer
{
public:
    ~TimedImageCache() override { clear(); }

    /** Null when the name is not there; what was added under a name may also be null. */
    Image* find (const String& name)
    {
        const auto found = images.find (name);

        if (found == images.end())
            return nullptr;

        restartTimer();
        return found->second;
    }

    /** Takes over one reference. Only for a name that find does not know. */
    void add (const String& name, Image* image)
    {
        if (auto* old = std::exchange (images[name], image))
            imageCoding<Image>.release (old);

        restartTimer();
    }

    /** The picture of that name; load () makes it when it is not there yet, as something that holds one reference. */
    template <class Load>
    Image* findOrLoad (const String& name, Load&& load)
    {
        auto* image = find (name);

        if (image == nullptr)
            if (image = load().detach(); image != nullptr)
                add (name, image);

        return image;
    }

    void clear()
    {
        stopTimer (0);

        for (auto& entry : std::exchange (images, {}))
            if (entry.second != nullptr)
                imageCoding<Image>.release (entry.second);
    }

    bool timerEnabled = false;
    int timeoutMs = 10000;

private:
    void timerCallback (int) override { clear(); }

    void restartTimer()
    {
        if (timerEnabled)
            startTimer (0, timeoutMs);
    }

    std::map<String, Image*> images;
};

using SxColorImageCache = TimedImageCache<SxImageRgbaBytes>;
using SxGrayImageCache = TimedImageCache<SxImageAlphaByte>;
