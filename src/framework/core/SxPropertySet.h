#pragma once

#include "framework/core/HeldImages.h"
#include "framework/core/SxRgbaPixel.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;

/** Keys and text values in which everything persistent saves itself, with pictures and child sets held beside them.

    Values are read with the toolkit's getters, always with a default. The XML form carries pairs and pictures, the
   binary form only the pairs; child sets exist in memory only. Copies share the pictures. The lock guards the pairs
   alone. */
class SxPropertySet : public PropertySet
{
public:
    SxPropertySet();
    SxPropertySet (const SxPropertySet&);
    SxPropertySet& operator= (const SxPropertySet&);
    virtual ~SxPropertySet();

    void setStringValue (String key, const String& text);
    void setIntValue (String key, int value);

    /** Keeps six significant digits. */
    void setFloatValue (String key, float value);
    void setBoolValue (String key, bool value);

    /** Stores the set's XML form as text. */
    void setPropertySetValue (String key, const SxPropertySet&);

    /** Four int values under key + ".r", ".g", ".b" and ".a". */
    void setColourValue (String key, SxRgbaPixel colour);

    SxPropertySet getPropertySetValue (const String& key) const;
    SxRgbaPixel getColourValue (const String& key, SxRgbaPixel defaultColour) const;

    // Adding retains the picture, unless the path is held already; getting lends it.
    void addImage (SxImageRgbaBytes*, const String& path);
    void removeImage (SxImageRgbaBytes*);
    SxImageRgbaBytes* getImage (const String& path) const;
    void addAlphaImage (SxImageAlphaByte*, const String& path);
    void removeAlphaImage (SxImageAlphaByte*);
    SxImageAlphaByte* getAlphaImage (const String& path) const;

    /** Keeps a deep copy, unless the name is held already. */
    void addChildSet (const SxPropertySet&, const String& name);
    SxPropertySet getChildSet (const String& name) const;

    /** The XML form: a "plist" whose "dict" holds a "key" and a "string" for each pair. The name plays no part. */
    std::unique_ptr<XmlElement> createPlist (const String& name = {}) const;

    /** Replaces the pairs by those of a property list and adds its pictures. Values of any type give their text. */
    void restoreFromPlist (const XmlElement& root);

    // The binary form. Streams hold a bare body, or a compressed one behind the tag "CPRP".
    void writeToStream (OutputStream&) const;
    void writeCompressedToStream (OutputStream&) const;

    /** Merges the pairs read into this set without notification; damaged data give the pairs before the damage, and
        false. */
    bool readFromStream (InputStream&);

    MemoryBlock writeToMemory() const;

    /** False when the file could not be written; the old one is then untouched. */
    bool saveToFile (const File&, bool compressed) const;

    /** An empty set when the file cannot be opened. */
    static SxPropertySet loadFromFile (const File&);

private:
    HeldImages<SxImageRgbaBytes> images;
    HeldImages<SxImageAlphaByte> alphaImages;
    std::vector<std::pair<String, SxPropertySet>> childSets;
};
