#include "studio/editor/usershapes/UserShapeSvg.h"

#include "engine/design/PathText.h"
#include "framework/core/Numbers.h"

String makeUserShapeSvg (const std::vector<KelvaneTracePiece>& pieces, double width, double height, bool inMillimetres)
{
    const auto attribute = [] (const char* name, const String& value)
    { return " " + String (name) + "=\"" + value + "\""; };

    const auto w = fixedNumber (width, inMillimetres ? 4 : 0), h = fixedNumber (height, inMillimetres ? 4 : 0);
    const String unit = inMillimetres ? "mm" : "";

    MemoryOutputStream svg;
    svg << "<?xml" << attribute ("version", "1.0") << attribute ("encoding", "UTF-8") << "?>\n"
        << "<svg" << attribute ("xmlns", "http://www.w3.org/2000/svg") << attribute ("width", w + unit)
        << attribute ("height", h + unit) << attribute ("viewBox", "0 0 " + w + " " + h) << ">\n";

    for (const auto& piece : pieces)
        if (! piece.outline.isEmpty())
            svg << "  <path" << attribute ("fill", piece.colour == Colours::black ? "#000000" : "#808080")
                << attribute ("fill-rule", piece.outline.isUsingNonZeroWinding() ? "nonzero" : "evenodd")
                << attribute ("d", pathToSvgPathData (piece.outline, inMillimetres ? 4 : 2)) << "/>\n";

    svg << "</svg>\n";
    return svg.toUTF8();
}
