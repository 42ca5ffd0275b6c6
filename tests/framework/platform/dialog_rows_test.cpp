#include "framework/platform/FileDialogRows.h"

#include <gtest/gtest.h>

TEST (FileDialogRows, fitTheFilter)
{
    struct
    {
        const char* filter;
        bool save;
        const char *start, *labels;
        int selected;
        const char* extension;
    } cases[] = {
        { "*.jpg;*.jpeg;*.png;*.tiff;*.tif", false, "", "All JPG PNG TIFF", 0, "png" },
        { "*.jpg;*.jpeg;*.png", true, "photo.JPG", "JPG PNG TIFF", 1, "png" },
        { "*.jpg;*.jpeg;*.png", true, "photo.jpeg", "JPG PNG TIFF", 0, "png" },
        { "*.tif", true, "scan.tif", "JPG PNG TIFF", 2, "tif" },
        { "*.vnzk", true, "", "Color Palette", 0, "vnzk" },
        { "*.vnzq", false, "", "Project", 0, "png" },
        { "*.*", true, "", "Anything", 0, "png" },
        { "*.tkv", true, "", "*.tkv", 0, "tkv" }, // a project dialog lists projects
        { "*.png;*.svg", false, "", "*.png;*.svg", 0, "png" },
    };

    for (auto& c : cases)
    {
        const auto rows = getFileDialogRows (c.filter, c.save, File ("/pictures").getChildFile (c.start));
        StringArray labels;

        for (auto& row : rows.rows)
            labels.add (row.label);

        EXPECT_EQ (labels.joinIntoString (" "), c.labels) << c.filter;
        EXPECT_EQ (rows.selected, c.selected) << c.filter;
        EXPECT_EQ (rows.defaultExtension, c.extension) << c.filter;
    }

    EXPECT_EQ (getFileDialogRows ("*.tkv", false, {}).getSelectedPatterns(), "*.tkv;*.TKV");
}
