#include "dormant/extras/selectivemask/SelectiveMaskResources.h"

#include "framework/core/SxImageCaches.h"

// Drawn by generators/make_tips; each page ends where the next one begins.
extern "C" const char maskTipsPage1[], maskTipsPage2[], maskTipsPage3[], maskTipsEnd[];

namespace
{
struct Resource
{
    const char *name, *begin, *end;
};

const Resource selectiveMaskResourceTable[] = { { "SelectiveMask_WizardPage_01", maskTipsPage1, maskTipsPage2 },
                                                { "SelectiveMask_WizardPage_03", maskTipsPage3, maskTipsEnd },
                                                { "SelectiveMask_WizardPage_02", maskTipsPage2, maskTipsPage3 } };
} // namespace

void getSelectiveMaskResource (const String& name, const void*& data, int& size)
{
    data = nullptr;
    size = 0;

    for (auto& resource : selectiveMaskResourceTable)
    {
        if (name == resource.name)
        {
            data = resource.begin;
            size = (int) (resource.end - resource.begin);
        }
    }
}

std::unique_ptr<MemoryBlock> getSelectiveMaskResourceForFileName (const String& fileName)
{
    const void* data;
    int size;
    getSelectiveMaskResource (fileName.upToFirstOccurrenceOf (".", false, false)
                                  .replaceCharacter (' ', '_')
                                  .retainCharacters ("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_0123456789"),
                              data, size);
    return size > 0 ? std::make_unique<MemoryBlock> (data, (size_t) size) : nullptr;
}

SxRef<SxImageRgbaBytes> loadSelectiveMaskResourceImage (const String& name)
{
    const void* data;
    int size;
    getSelectiveMaskResource (name, data, size);
    return size > 0 ? SxImageRgbaBytes::createFromImageData (data, size) : nullptr;
}

SxRef<SxImageAlphaByte> loadSelectiveMaskResourceAlphaImage (const String& name)
{
    const auto colours = loadSelectiveMaskResourceImage (name);
    return colours ? makeRef<SxImageAlphaByte> (*colours) : nullptr;
}

SxImageRgbaBytes* getCachedSelectiveMaskResourceImage (const String& name)
{
    static SxColorImageCache cache;
    return cache.findOrLoad (name, [&] { return loadSelectiveMaskResourceImage (name); });
}

SxImageAlphaByte* getCachedSelectiveMaskResourceAlphaImage (const String& name)
{
    static SxGrayImageCache cache;
    return cache.findOrLoad (name, [&] { return loadSelectiveMaskResourceAlphaImage (name); });
}
