#include "dormant/controls/palettes/PaletteFiles.h"

#include "framework/core/OutsideText.h"
#include "framework/core/ProductFolder.h"
#include "framework/core/ReplaceFile.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/ImageEncoder.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/tools/ColorHistoryAddon.h"

namespace
{
constexpr int usualColourCount = 27, mostColours = 1024;
constexpr int pictureSide = 200;
constexpr float pictureQuality = 0.8f;

File findPaletteFile (const String& name)
{
    const auto base =
        File::createLegalFileName (name).trimCharactersAtStart (". ").upToLastOccurrenceOf (".", false, false);

    return getPaletteFolder().getChildFile ((base.isEmpty() ? "Untitled" : base) + ".vnzk");
}

Image drawPalette (const std::vector<SxRgbaPixel>& colours)
{
    SxImageRgbaBytes grid (pictureSide, pictureSide);
    grid.drawColourGrid (colours);

    Image picture;
    grid.toJuceImage (picture);
    return picture;
}

String toXmlText (const ColorHistoryAddon& history)
{
    SxPropertySet set;
    history.saveToPropertySet (set);

    XmlElement::TextFormat format;
    format.customEncoding = "UTF-8";
    format.lineWrapLength = 60;
    return set.createPlist()->toString (format);
}

/** A stream of replaceFile learns of a full disk when it is flushed, and tells at the next write. */
bool hasReachedDisk (OutputStream& out)
{
    out.flush();
    return out.write ("", 0);
}
} // namespace

File getPaletteFolder() { return getProductFolder().getChildFile ("ColorPalettes"); }

Array<File> listPaletteFiles()
{
    auto files = getPaletteFolder().findChildFiles (File::findFiles, false, "*.vnzk");
    std::sort (files.begin(), files.end(),
               [] (const File& a, const File& b) { return a.getFileName().compareNatural (b.getFileName()) < 0; });
    return files;
}

File getPalettePicture (const File& paletteFile)
{
    return File (paletteFile.getFullPathName().upToLastOccurrenceOf (".", true, false) + "jpg");
}

std::vector<SxRgbaPixel> readPaletteColours (const File& paletteFile)
{
    const auto xml = parseXmlText (paletteFile.loadFileAsString());

    if (xml == nullptr)
        return {};

    SxPropertySet set;
    set.restoreFromPlist (*xml);
    std::vector<SxRgbaPixel> colours (
        (size_t) jlimit (0, mostColours, set.getIntValue ("totalColors", usualColourCount)));

    for (size_t i = 0; i < colours.size(); ++i)
    {
        const auto channel = [&] (const char* key) { return (uint8) set.getIntValue (key + String (i), 255); };
        colours[i] = { channel ("ColorAlpha"), channel ("ColorRed"), channel ("ColorGreen"), channel ("ColorBlue") };
    }

    return colours;
}

bool writePalette (const String& name, const ColorHistoryAddon& history)
{
    const auto file = findPaletteFile (name);

    if (! getPaletteFolder().createDirectory() || ! file.hasWriteAccess())
        return false;

    const auto writePicture = [&] (OutputStream& out)
    { return encodeJpeg (drawPalette (history.getColours()), out, pictureQuality); };

    // One inside the other: both are whole on the disk before either takes the place of an old one.
    return replaceFile (file,
                        [&] (OutputStream& out)
                        {
                            return out.writeText (toXmlText (history), false, false, nullptr) && hasReachedDisk (out)
                                   && replaceFile (getPalettePicture (file), writePicture);
                        });
}
