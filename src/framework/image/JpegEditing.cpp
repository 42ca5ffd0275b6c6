#include "framework/image/JpegEditing.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/JpegDiagnostics.h"

#include <cstdio>

namespace
{
constexpr int app0 = 0xe0, app1 = 0xe1, app13 = 0xed, comment = 0xfe;

/** The sections that may be removed or moved. */
auto endOfMovable (JpegFile& jpeg) { return jpeg.sections.empty() ? jpeg.sections.end() : jpeg.sections.end() - 1; }

bool isKnown (int type)
{
    static const std::set<int> known { 0xc0, 0xc1, 0xc2, 0xc3, 0xc4, 0xc5,  0xc6,    0xc7,
                                       0xc9, 0xca, 0xcb, 0xcd, 0xce, 0xcf,  0xd8,    0xd9,
                                       0xda, 0xdb, 0xdd, app0, app1, app13, comment, JpegSection::xmp };
    return known.count (type) != 0;
}

void setLength (JpegSection& section)
{
    section.data[0] = (uint8) (section.data.size() >> 8);
    section.data[1] = (uint8) section.data.size();
}

void complain (const String& message) { std::fputs (message.toRawUTF8(), stderr); }

bool isSeparator (juce_wchar c) { return c == '/' || c == '\\'; }

/** A JFIF header for files that begin with neither that nor EXIF data. */
std::vector<uint8> makeJfifHeader (const JpegMetadata& metadata)
{
    int units = metadata.jfifUnits, x = metadata.jfifXDensity, y = metadata.jfifYDensity;

    if (metadata.resolutionUnit == 2 || metadata.resolutionUnit == 3)
    {
        units = metadata.resolutionUnit - 1;
        x = (int) metadata.xResolution;
        y = (int) metadata.yResolution;
    }

    return { 0xff,
             0xe0,
             0,
             16,
             'J',
             'F',
             'I',
             'F',
             0,
             1,
             1,
             (uint8) units,
             (uint8) (x >> 8),
             (uint8) x,
             (uint8) (y >> 8),
             (uint8) y,
             0,
             0 };
}
}

JpegSection* findJpegSection (JpegFile& jpeg, int type)
{
    for (auto& section : jpeg.sections)
        if (section.type == type)
            return &section;

    return nullptr;
}

void insertJpegSection (JpegFile& jpeg, JpegSection section)
{
    size_t index = 0;

    if (section.type != app1)
        while (index < jmin ((size_t) 3, jpeg.sections.size())
               && (jpeg.sections[index].type == app0 || jpeg.sections[index].type == app1))
            ++index;

    jpeg.sections.insert (jpeg.sections.begin() + (int) index, std::move (section));
}

bool removeJpegSection (JpegFile& jpeg, int type)
{
    const auto end = endOfMovable (jpeg);
    const auto found =
        std::find_if (jpeg.sections.begin(), end, [type] (auto& section) { return section.type == type; });

    if (found == end)
        return false;

    jpeg.sections.erase (found);
    return true;
}

bool removeUnknownJpegSections (JpegFile& jpeg)
{
    const auto end = endOfMovable (jpeg);
    const auto firstRemoved =
        std::remove_if (jpeg.sections.begin(), end, [] (auto& section) { return ! isKnown (section.type); });
    const bool any = firstRemoved != end;
    jpeg.sections.erase (firstRemoved, end);
    return any;
}

void discardJpegSections (JpegFile& jpeg)
{
    jpeg.resetJpegSections();
    jpeg.metadata = {};
}

void discardAllButExif (JpegFile& jpeg)
{
    std::vector<JpegSection> kept;

    for (int type : { app1, comment, app13, JpegSection::xmp })
        if (auto* section = findJpegSection (jpeg, type))
            kept.push_back (std::move (*section));

    jpeg.sections = std::move (kept);
}

void createExifSection (JpegFile& jpeg)
{
    MemoryOutputStream out;
    auto date = jpeg.metadata.dateTimeOffsets.empty() ? fileDateText (jpeg).toStdString() : jpeg.metadata.dateTime;
    date.resize (19, ' ');

    constexpr short ascii = 2, number = 4;
    const auto writeEntry = [&] (int tag, short format, int components, int value)
    {
        out.writeShort ((short) tag);
        out.writeShort (format);
        out.writeInt (components);
        out.writeInt (value);
    };
    const auto writeDate = [&] { out.write (date.c_str(), 20); };

    // Offsets count from the byte-order mark, the eighth byte.
    out.write ("\0\0Exif\0\0II\x2a\0\x08\0\0\0", 16);
    out.writeShort (2);
    writeEntry (0x0132, ascii, 20, 38);
    writeEntry (0x8769, number, 1, 58);
    out.writeInt (96);
    writeDate();
    out.writeShort (1);
    writeEntry (0x9003, ascii, 20, 76);
    out.writeInt (0);
    writeDate();
    out.writeShort (2);
    writeEntry (0x0201, number, 1, 126);
    writeEntry (0x0202, number, 1, 0);
    out.writeInt (0);

    auto* start = static_cast<const uint8*> (out.getData());
    JpegSection section { app1, { start, start + out.getDataSize() } };
    setLength (section);

    removeJpegSection (jpeg, app1);
    jpeg.readExif (section);
    insertJpegSection (jpeg, std::move (section));
}

const char* clearOrientation (JpegFile& jpeg)
{
    static const char* const texts[] = { "Undefined", "Normal",    "flip horizontal", "rotate 180", "flip vertical",
                                         "transpose", "rotate 90", "transverse",      "rotate 270" };
    auto* exif = findJpegSection (jpeg, app1);

    if (exif == nullptr || jpeg.orientationPlaces.empty())
        return nullptr;

    for (auto& [offset, format] : jpeg.orientationPlaces)
    {
        ExifData data (exif->data);

        if (! data.has (offset, getExifFormatSize (format))
            || ! writeExifInteger (data.at (offset), 1, format, jpeg.exifIsBigEndian))
            return nullptr;
    }

    return texts[jlimit (0, 8, jpeg.metadata.orientation)];
}

bool replaceThumbnail (JpegFile& jpeg, const String& path)
{
    auto& metadata = jpeg.metadata;
    auto* exif = findJpegSection (jpeg, app1);

    if (exif == nullptr || metadata.thumbnailOffset == 0 || ! metadata.thumbnailAtEnd)
    {
        if (path.isNotEmpty())
            complain ("No thumbnail to replace\n");

        return false;
    }

    constexpr size_t mostBytes = 65516;
    constexpr int longFormat = 4;
    const auto start = ExifData::base + metadata.thumbnailOffset;
    const auto sizePlace = ExifData::base + (size_t) metadata.thumbnailSizeOffset;
    MemoryBlock thumbnail;

    if (path.isEmpty() && metadata.thumbnailSize == 0)
        return false;

    if (path.isNotEmpty() && ! File::getCurrentWorkingDirectory().getChildFile (path).loadFileAsData (thumbnail))
        return false;

    if (thumbnail.getSize() + metadata.thumbnailOffset > mostBytes || start > exif->data.size()
        || sizePlace + 4 > start)
        return false;

    exif->data.resize (start);
    auto* bytes = static_cast<const uint8*> (thumbnail.getData());
    exif->data.insert (exif->data.end(), bytes, bytes + thumbnail.getSize());
    setLength (*exif);

    metadata.thumbnailSize = (uint32) thumbnail.getSize();
    writeExifInteger (exif->data.data() + sizePlace, metadata.thumbnailSize, longFormat, jpeg.exifIsBigEndian);
    return true;
}

bool saveThumbnail (JpegFile& jpeg, const String& path)
{
    const auto& metadata = jpeg.metadata;
    auto* exif = findJpegSection (jpeg, app1);

    if (exif == nullptr || metadata.thumbnailOffset == 0 || metadata.thumbnailSize == 0
        || ! ExifData (exif->data).has (metadata.thumbnailOffset, metadata.thumbnailSize))
    {
        complain ("Image contains no thumbnail\n");
        return false;
    }

    const auto* start = exif->data.data() + ExifData::base + metadata.thumbnailOffset;

    if (path == "-")
        return std::fwrite (start, 1, metadata.thumbnailSize, stdout) == metadata.thumbnailSize;

    return replaceFile (File::getCurrentWorkingDirectory().getChildFile (path), start, metadata.thumbnailSize);
}

bool writeJpegFile (JpegFile& jpeg, const String& path)
{
    if (! jpeg.holdsImageData || jpeg.sections.empty())
        return false;

    return replaceFile (File::getCurrentWorkingDirectory().getChildFile (path),
                        [&] (OutputStream& out)
                        {
                            const auto first = jpeg.sections.front().type;
                            bool ok = out.write ("\xff\xd8", 2);

                            if (first != app0 && first != app1)
                            {
                                const auto header = makeJfifHeader (jpeg.metadata);
                                ok = ok && out.write (header.data(), header.size());
                            }

                            for (auto& section : jpeg.sections)
                            {
                                if (&section != &jpeg.sections.back())
                                    ok = ok && out.writeByte ((char) 0xff) && out.writeByte ((char) section.type);

                                ok = ok && out.write (section.data.data(), section.data.size());
                            }

                            return ok;
                        });
}

bool parseExifDate (std::tm& date, const String& text)
{
    date.tm_sec = 0;
    date.tm_wday = -1;

    if (std::sscanf (text.toRawUTF8(), "%d%*c%d%*c%d%*c%d:%d:%d", &date.tm_year, &date.tm_mon, &date.tm_mday,
                     &date.tm_hour, &date.tm_min, &date.tm_sec)
        < 5)
        return false;

    if (date.tm_year <= 12 && date.tm_mday > 2000 && text[2] == '.')
    {
        const int month = date.tm_year;
        date.tm_year = date.tm_mday;
        date.tm_mday = date.tm_mon;
        date.tm_mon = month;
    }

    date.tm_mon -= 1;
    date.tm_year -= 1900;
    date.tm_isdst = -1;
    return true;
}

String fileDateText (const JpegFile& jpeg) { return jpeg.metadata.fileDateTime.formatted ("%Y:%m:%d %H:%M:%S"); }

void renameCompanionFiles (const String& path, const String& newBasePath)
{
    const auto file = File::getCurrentWorkingDirectory().getChildFile (path);
    const auto name = file.getFileName();

    if (! name.containsChar ('.'))
        return;

    const auto start = name.upToLastOccurrenceOf (".", true, false);

    for (auto& match : file.getParentDirectory().findChildFiles (File::findFiles, false, "*"))
    {
        if (! match.getFileName().startsWith (start))
            continue;

        const auto renamed = File::getCurrentWorkingDirectory().getChildFile (newBasePath + match.getFileExtension());

        if (! renamed.exists() && match.moveFileTo (renamed) && ! jpegDiagnostics.quiet)
            std::printf ("%s --> %s\n", match.getFullPathName().toRawUTF8(), renamed.getFullPathName().toRawUTF8());
    }
}

bool ensurePathExists (const String& filePath)
{
    const auto folder = File::getCurrentWorkingDirectory()
                            .getChildFile (filePath.replaceCharacter ('\\', File::getSeparatorChar()))
                            .getParentDirectory();
    auto existing = folder;

    while (! existing.exists() && ! existing.isRoot())
        existing = existing.getParentDirectory();

    if (! existing.isDirectory())
    {
        complain ("Can't create path '" + filePath + "' due to file conflict\n");
        return false;
    }

    if (folder.createDirectory().wasOk())
        return true;

    complain ("Could not create directory '" + folder.getFullPathName() + "'\n");
    return false;
}

String joinPath (const String& base, const String& path)
{
    if (base.isEmpty() || isSeparator (path[0]) || path[0] == '.' || path.indexOfChar (':') == 1)
        return path;

    if (isSeparator (base.getLastCharacter()))
        return base + path;

    return base + (base.containsChar ('\\') ? "\\" : File::getSeparatorString()) + path;
}
