#include "engine/design/PathText.h"

#include "framework/core/ByteText.h"
#include "framework/core/Numbers.h"

namespace
{
/** Farther out than any sheet, picture or drawing reaches; curves through still farther points take minutes to draw. */
constexpr float farthestCoordinate = 1.0e6f;

bool isWithinReach (const Path& path)
{
    for (Path::Iterator i (path); i.next();)
        for (const auto coordinate : { i.x1, i.y1, i.x2, i.y2, i.x3, i.y3 })
            if (! (std::abs (coordinate) <= farthestCoordinate)) // nor is what is no number
                return false;

    return true;
}
} // namespace

String pathToText (const Path& path)
{
    MemoryOutputStream stream;
    path.writePathToStream (stream);
    return stream.getMemoryBlock().toBase64Encoding();
}

String pathToTextOrNothing (const Path& path) { return path.isEmpty() ? String() : pathToText (path); }

Path pathFromText (const String& text)
{
    MemoryBlock data;
    Path path;

    if (bytesFromText (text, data))
        path.loadPathFromData (data.getData(), data.getSize());

    return isWithinReach (path) ? path : Path();
}

Path pathFromReadableText (const String& text)
{
    Path path;
    path.restoreFromString (text);
    return isWithinReach (path) ? path : Path();
}

const String& EncodedPath::update (const Path& newPath, String (*encode) (const Path&))
{
    if (text.isEmpty() || path != newPath)
    {
        path = newPath;
        text = encode (newPath);
    }

    return text;
}

Path EncodedPath::read (const String& newText, Path (*decode) (const String&))
{
    path = decode (newText);
    text = path.isEmpty() ? String() : newText;
    return path;
}

String pathToSvgPathData (const Path& path, int decimals)
{
    MemoryOutputStream data;
    Path::Iterator element (path);

    const auto write = [&] (const char* command, std::initializer_list<float> numbers)
    {
        if (data.getDataSize() > 0)
            data << ' ';

        data << command;

        for (const auto number : numbers)
            data << ' ' << fixedNumber (number, decimals);
    };

    while (element.next())
    {
        switch (element.elementType)
        {
            case Path::Iterator::startNewSubPath: write ("M", { element.x1, element.y1 }); break;
            case Path::Iterator::lineTo: write ("L", { element.x1, element.y1 }); break;
            case Path::Iterator::quadraticTo: write ("Q", { element.x1, element.y1, element.x2, element.y2 }); break;
            case Path::Iterator::cubicTo:
                write ("C", { element.x1, element.y1, element.x2, element.y2, element.x3, element.y3 });
                break;
            case Path::Iterator::closePath: write ("Z", {}); break;
        }
    }

    return data.toString();
}
