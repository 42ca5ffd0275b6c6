#include "dormant/gpu/gl/ShaderStore.h"

#include "framework/core/Numbers.h"

std::string decodeShaderBase64 (const std::string& text)
{
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string bytes;
    uint32 bits = 0;
    int bitCount = 0;

    for (const auto character : text)
    {
        const auto value = alphabet.find (character);

        if (value == alphabet.npos)
            break;

        bits = bits << 6 | (uint32) value;
        bitCount += 6;

        if (bitCount >= 8)
        {
            bitCount -= 8;
            bytes += (char) (bits >> bitCount);
        }
    }

    return bytes;
}

String descrambleShaderText (const String& key, const String& storedText)
{
    const auto keyBytes = key.toStdString();
    const auto bytes = decodeShaderBase64 (storedText.toStdString());
    std::string text;

    for (size_t i = 0; i < bytes.size() && ! keyBytes.empty(); ++i)
        if (const auto restored = (char) (bytes[i] ^ keyBytes[i % keyBytes.size()]))
            text += restored;

    return text;
}

String fragmentShader (const String& body, ColorFunctions colorFunctions)
{
    const auto* colorFunctionsPrefix = colorFunctions == ColorFunctions::with ? sxGpuColorFunctionsText : "";
    return String (sxGpuChannelOrderText) + colorFunctionsPrefix + body;
}

String fragmentShader (const SxGpuShaderTemplate& body, ColorFunctions colorFunctions)
{
    return fragmentShader (descrambleShaderText (sxGpuShaderKey, body.storedText), colorFunctions);
}

String withLoopLength (const String& source, const String& lengthText)
{
    return source.replace ("HARD_CODED_LENGTH", lengthText);
}

String withDocScale (const String& source, float docScale)
{
    return source.replace ("DOC_SCALE", twoDecimals (docScale));
}

int loopSteps (float length)
{
    constexpr float mostSteps = 32767; // all that a shader's int is sure to hold
    return length >= 1 ? (int) std::min (length, mostSteps) : 1;
}

String floatLiteral (float value)
{
    const auto text = generalNumber (value, 6);
    return text.containsAnyOf (".e") ? text : text + ".0";
}

String twoDecimals (float value) { return fixedNumber (value, 2); }
