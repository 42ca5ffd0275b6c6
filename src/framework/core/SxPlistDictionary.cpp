#include "framework/core/SxPlistDictionary.h"

#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"
#include "framework/core/ReplaceFile.h"

namespace
{
// 1, 0, or -1 for a text that is neither.
int readBool (const String& text)
{
    if (text == "1" || text.equalsIgnoreCase ("true"))
        return 1;

    return text == "0" || text.equalsIgnoreCase ("false") ? 0 : -1;
}
}

SxPlistDictionary::SxPlistDictionary()
    : dict (std::make_unique<XmlElement> ("dict"))
{
}

bool SxPlistDictionary::parse (const String& text)
{
    const auto root = parseXmlText (text);

    if (root == nullptr)
        return false;

    const auto* found = root->getTagName().equalsIgnoreCase ("dict") ? root.get() : root->getChildByName ("dict");

    if (found == nullptr)
        return false;

    dict = std::make_unique<XmlElement> (*found);
    return true;
}

bool SxPlistDictionary::loadFromFile (const String& path)
{
    const auto file = File::getCurrentWorkingDirectory().getChildFile (path);
    return file.existsAsFile() && parse (file.loadFileAsString());
}

bool SxPlistDictionary::saveToFile (const String& path) const
{
    XmlElement::TextFormat format;
    format.dtd = "<!DOCTYPE plist PUBLIC \"-//Apple//DTD PLIST 1.0//EN\" "
                 "\"http://www.apple.com/DTDs/PropertyList-1.0.dtd\">";
    return replaceFile (File::getCurrentWorkingDirectory().getChildFile (path),
                        [&] (OutputStream& out)
                        {
                            dict->writeTo (out, format);
                            return true;
                        });
}

void SxPlistDictionary::add (const String& key, const char* type, const String& value)
{
    dict->createNewChildElement ("key")->addTextElement (key);
    dict->createNewChildElement (type)->addTextElement (value);
}

void SxPlistDictionary::setString (const String& key, const String& value) { add (key, "string", value); }
void SxPlistDictionary::setInt (const String& key, int value) { add (key, "integer", String (value)); }
void SxPlistDictionary::setFloat (const String& key, float value) { add (key, "float", generalNumber (value, 6)); }
void SxPlistDictionary::setBool (const String& key, bool value) { add (key, "bool", value ? "1" : "0"); }

String SxPlistDictionary::getString (const String& key) const
{
    for (auto* e : dict->getChildWithTagNameIterator ("key"))
        if (e->getAllSubText() == key)
            return e->getNextElement() != nullptr ? e->getNextElement()->getAllSubText() : String();

    return {};
}

int SxPlistDictionary::getInt (const String& key) const { return getString (key).getIntValue(); }
float SxPlistDictionary::getFloat (const String& key) const
{
    return finiteFloat (getString (key).getDoubleValue(), 0);
}

bool SxPlistDictionary::getBool (const String& key) const
{
    for (auto* e : dict->getChildWithTagNameIterator ("key"))
    {
        if (e->getAllSubText() == key && e->getNextElement() != nullptr)
        {
            const auto value = readBool (e->getNextElement()->getAllSubText());

            if (value >= 0)
                return value == 1;
        }
    }

    return false;
}

String SxPlistDictionary::getStringAt (int index) const
{
    const auto* value = index >= 0 ? dict->getChildElement (2 * index + 1) : nullptr;
    return value != nullptr ? value->getAllSubText() : String();
}

int SxPlistDictionary::getIntAt (int index) const { return getStringAt (index).getIntValue(); }
float SxPlistDictionary::getFloatAt (int index) const { return finiteFloat (getStringAt (index).getDoubleValue(), 0); }
bool SxPlistDictionary::getBoolAt (int index) const { return readBool (getStringAt (index)) == 1; }
