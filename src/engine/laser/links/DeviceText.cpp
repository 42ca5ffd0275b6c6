#include "engine/laser/links/DeviceText.h"

String textFromDevice (std::string_view bytes)
{
    std::vector<juce_wchar> characters;

    for (auto byte : bytes)
        if (byte != 0)
            characters.push_back ((unsigned char) byte);

    characters.push_back (0);
    return CharPointer_UTF32 (characters.data());
}

StringArray splitAt (const String& text, juce_wchar separator)
{
    return StringArray::fromTokens (text, String::charToString (separator), {});
}

bool isDigits (const String& text, int mostDigits)
{
    return text.isNotEmpty() && text.length() <= mostDigits && text.containsOnly ("0123456789");
}
