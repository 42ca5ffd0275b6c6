#pragma once

#include "framework/core/toolkit.h"

/** What a property set must know of a raster class to hold its pictures. The raster library fills this in for both of
   its classes, beside the code that writes them into property values:

        static const bool registered = registerImageCoding<SxImageRgbaBytes>();  */
template <typename Image>
struct ImageCoding
{
    void (*retain) (Image*) = [] (Image*) {};
    void (*release) (Image*) = [] (Image*) {};
    void (*save) (Image*, PropertySet&, const String& key) = [] (Image*, PropertySet&, const String&) {};

    /** A new picture with one reference, or null. */
    Image* (*load) (const PropertySet&, const String& key) = [] (const PropertySet&, const String&) -> Image*
    { return nullptr; };
};

template <typename Image>
inline ImageCoding<Image> imageCoding;

/** Needs retain, release, saveToProperty (set, key, raw) and the static createFromProperty (set, key, raw), which gives
   an SxRef. */
template <typename Image>
bool registerImageCoding()
{
    imageCoding<Image> = { [] (Image* image) { image->retain(); }, [] (Image* image) { image->release(); },
                           [] (Image* image, PropertySet& set, const String& key)
                           { image->saveToProperty (set, key, false); },
                           [] (const PropertySet& set, const String& key) -> Image*
                           { return Image::createFromProperty (set, key, false).detach(); } };
    return true;
}

/** Pictures by path, each path once, with one reference on each picture. */
template <typename Image>
class HeldImages
{
public:
    HeldImages() = default;
    HeldImages (const HeldImages& other) { *this = other; }
    ~HeldImages() { clear(); }

    HeldImages& operator= (const HeldImages& other)
    {
        if (this != &other)
        {
            clear();

            for (auto& entry : other.entries)
                add (entry.image, entry.path);
        }

        return *this;
    }

    void add (Image* image, const String& path)
    {
        if (image != nullptr && find (path) == nullptr)
        {
            imageCoding<Image>.retain (image);
            entries.push_back ({ image, path });
        }
    }

    void remove (Image* image)
    {
        for (auto i = entries.begin(); i != entries.end(); ++i)
        {
            if (i->image == image)
            {
                entries.erase (i);
                imageCoding<Image>.release (image);
                return;
            }
        }
    }

    Image* find (const String& path) const
    {
        for (auto& entry : entries)
            if (entry.path == path)
                return entry.image;

        return nullptr;
    }

    void clear()
    {
        for (auto& entry : std::exchange (entries, {}))
            imageCoding<Image>.release (entry.image);
    }

    /** Writes the count under prefix + "ImageCount", picture i under prefix + "Image" + i + "_data" and its path under
        prefix + "Path" + i. */
    void writeTo (PropertySet& set, const String& prefix) const
    {
        if (entries.empty())
            return;

        set.setValue (prefix + "ImageCount", (int) entries.size());

        for (size_t i = 0; i < entries.size(); ++i)
        {
            imageCoding<Image>.save (entries[i].image, set, prefix + "Image" + String (i));
            set.setValue (prefix + "Path" + String (i), entries[i].path);
        }
    }

    /** Adds the pictures that writeTo has written and removes them from the set, whose count stays. */
    void readFrom (PropertySet& set, const String& prefix)
    {
        // A damaged count may name billions of pictures.
        const auto count = jmin (set.getIntValue (prefix + "ImageCount"), set.getAllProperties().size());

        for (int i = 0; i < count; ++i)
        {
            const auto imageKey = prefix + "Image" + String (i), pathKey = prefix + "Path" + String (i);

            if (auto* image = imageCoding<Image>.load (set, imageKey))
            {
                add (image, set.getValue (pathKey));
                imageCoding<Image>.release (image);
            }

            set.removeValue (imageKey + "_data");
            set.removeValue (pathKey);
        }
    }

private:
    struct Entry
    {
        Image* image;
        String path;
    };

    std::vector<Entry> entries;
};
