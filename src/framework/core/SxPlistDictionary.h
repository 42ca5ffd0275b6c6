#pragma once

#include "framework/core/toolkit.h"

/** A property list's dictionary with typed values, read and written as XML. Setting a key twice keeps both pairs; the
    keyed getters answer with the first. Whatever is not there reads as empty, 0 or false. */
class SxPlistDictionary
{
public:
    SxPlistDictionary();

    bool isValid() const { return dict != nullptr; }

    /** Takes the "dict" that is the root or lies directly in it; without one it returns false and keeps the old one. */
    bool parse (const String& text);
    bool loadFromFile (const String& path);
    bool saveToFile (const String& path) const;

    void setString (const String& key, const String& value);
    void setInt (const String& key, int value);
    void setFloat (const String& key, float value);
    void setBool (const String& key, bool value);

    String getString (const String& key) const;
    int getInt (const String& key) const;
    float getFloat (const String& key) const;

    /** "1", "0", "true" or "false"; any other text leaves the answer to a later pair of the same key. */
    bool getBool (const String& key) const;

    // By the number of the pair.
    String getStringAt (int index) const;
    int getIntAt (int index) const;
    float getFloatAt (int index) const;
    bool getBoolAt (int index) const;

private:
    void add (const String& key, const char* type, const String& value);

    std::unique_ptr<XmlElement> dict;
};
