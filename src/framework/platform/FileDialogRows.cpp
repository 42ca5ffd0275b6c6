#include "framework/platform/FileDialogRows.h"

namespace
{
const FileDialogRows::Row pictureRows[] = { { "All", "*.jpg;*.JPG;*.JPEG;*.jpeg;*.png;*.PNG;*.tiff;*.tif;*.TIFF" },
                                            { "JPG", "*.jpg;*.JPG;*.JPEG;*.jpeg" },
                                            { "PNG", "*.png;*.PNG" },
                                            { "TIFF", "*.tiff;*.tif;*.TIFF" } };

const FileDialogRows::Row knownRows[] = { { "Project", "*.vnz" },         { "Project", "*.vnzq" },
                                          { "Color Palette", "*.vnzk" },  { "Project", "*.vxqz" },
                                          { "Bin Project", "*.binproj" }, { "Anything", "*.*" } };

StringArray splitFilter (const String& filter)
{
    auto patterns = StringArray::fromTokens (filter, ";,", "\"'");
    patterns.trim();
    patterns.removeEmptyStrings();
    return patterns;
}

String extensionOf (const String& pattern) { return pattern.fromLastOccurrenceOf (".", false, false); }

bool isPictureFilter (const StringArray& patterns)
{
    return std::all_of (patterns.begin(), patterns.end(),
                        [] (const String& pattern) {
                            return StringArray ("*.jpg", "*.jpeg", "*.png", "*.tif", "*.tiff").contains (pattern, true);
                        });
}

int rowForExtension (const String& extension)
{
    if (extension == ".jpg" || extension == ".jpeg")
        return 0;

    return extension == ".tiff" || extension == ".tif" ? 2 : 1;
}
}

String FileDialogRows::getSelectedPatterns() const
{
    auto patterns = splitFilter (rows[(size_t) selected].patterns);

    for (auto& pattern : StringArray (patterns))
    {
        patterns.addIfNotAlreadyThere (pattern.toLowerCase());
        patterns.addIfNotAlreadyThere (pattern.toUpperCase());
    }

    return patterns.joinIntoString (";");
}

FileDialogRows getFileDialogRows (const String& filter, bool save, const File& start)
{
    FileDialogRows result;
    result.defaultExtension = "png";
    const auto patterns = splitFilter (filter);

    if (isPictureFilter (patterns))
    {
        result.rows.assign (std::begin (pictureRows) + (save ? 1 : 0), std::end (pictureRows));
        result.selected = save ? rowForExtension (start.getFileExtension()) : 0;
    }
    else
    {
        const auto known =
            std::find_if (std::begin (knownRows), std::end (knownRows),
                          [&] (auto& row)
                          {
                              return std::any_of (patterns.begin(), patterns.end(),
                                                  [&] (auto& pattern)
                                                  { return extensionOf (pattern) == extensionOf (row.patterns); });
                          });
        result.rows.push_back (known != std::end (knownRows) ? *known : FileDialogRows::Row { filter, filter });
    }

    if (save && patterns.size() == 1 && ! patterns[0].containsOnly ("*."))
        result.defaultExtension = patterns[0].fromFirstOccurrenceOf (".", false, false);

    return result;
}
