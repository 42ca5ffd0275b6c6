#pragma once

#include "core/toolkit.h"

/** What a property set must know of a raster class to hold its pictures. The raster library fills this in for both of
   its classes, beside the code that writes them into property values:

        static const bool registered = registerImageCoding<SxImageRgbaBytes>();  */
template <typename Image>
struct ImageCoding
{
    void (*retain) (Image*) = nullptr;
    void (*release) (Image*) = nullptr;
    void (*save) (Image*, PropertySet&, const String& key) = nullptr;

    /** A new picture with one reference, or null. */
    Image* (*load) (const PropertySet&, const String& key) = nullptr;
};

template <typename Image>
inline ImageCoding<Image> imageCoding;

/** Needs retain, release, saveToProperty (set, key, raw) and the static createFromProperty (set, key, raw). */
template <typename Image>
bool registerImageCoding()
{
    imageCoding<Image> = { [] (Image* image) { image->retain(); }, [] (Image* image) { image->release(); },
                           [] (Image* image, PropertySet& set, const String& key)
                           { image->saveToProperty (set, key, false); },
                           [] (const PropertySet& set, const String& key) -> Image*
                           { return Image::createFromProperty (set, key, false); } };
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

    /** Writes count, pictures and paths as name + "Count", name + i, and the path as pathName + i. */
    void writeTo (PropertySet&, const String& name, const String& pathName) const;

    /** Adds what writeTo has written and takes the pictures out of the set's pairs; the count stays. */
    void readFrom (PropertySet&, const String& name, const String& pathName);

private:
    struct Entry
    {
        Image* image;
        String path;
    };

    std::vector<Entry> entries;
};
