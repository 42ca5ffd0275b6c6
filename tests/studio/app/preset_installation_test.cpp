#include "studio/app/PresetInstallation.h"

#include "support/TestPack.h"

#include <gtest/gtest.h>

namespace
{
struct PresetInstallation : testing::Test
{
    ~PresetInstallation() override { folder.deleteRecursively(); }

    /** Each holds its own path. */
    void makeFiles (const StringArray& paths) const
    {
        for (auto& path : paths)
        {
            folder.getChildFile (path).create();
            folder.getChildFile (path).replaceWithText (path);
        }
    }

    /** "path=content", sorted. */
    String describeFiles() const
    {
        StringArray lines;

        for (auto& file : folder.findChildFiles (File::findFiles, true))
            lines.add (file.getRelativePathFrom (folder) + "=" + file.loadFileAsString());

        lines.sort (false);
        return lines.joinIntoString (" ");
    }

    const File folder = File::createTempFile ("presets");
};
}

TEST_F (PresetInstallation, installsWholeCategoriesThatAreNotThere)
{
    const TestPack pack ({ { "EffectPresets/birds", { { "Owl.pre", toBlock ("owl") }, { "Owl.txt", toBlock ("no") } } },
                           { "Broken", { { "A.pre", toBlock ("a") }, { "B.pre", {} } } },
                           { "Kept", { { "New.prel", toBlock ("new") } } },
                           { "Seasons/Winter", { { "Snow.pre", toBlock ("snow") } } },
                           { "Shapes", { { "star.svg", toBlock ("star") } } } });
    EXPECT_EQ (listBundledPresetCategories(), StringArray ("Broken", "EffectPresets/birds", "Kept", "Seasons/Winter"));

    makeFiles ({ "Kept/Own.pre", "Winter/Old.pre", ".birds.installing/Left.pre" });

    for (int expected : { 1, 0 })
    {
        int installed = -1;
        EXPECT_EQ (installBundledPresets (folder, &installed).getErrorMessage(),
                   "Could not read bundled preset: Broken/B.pre");
        EXPECT_EQ (installed, expected);
        EXPECT_EQ (describeFiles(),
                   "Kept/Own.pre=Kept/Own.pre Seasons/Winter/Old.pre=Winter/Old.pre birds/Owl.pre=owl");
    }
}

TEST_F (PresetInstallation, movesLoosePresetsWithTheirPicturesAndOverwritesNothing)
{
    makeFiles ({ "A.pre", "A.jpg", "B.pre", "C.pre", "C.jpg", "User Presets/B.pre", "User Presets/C.jpg" });
    EXPECT_TRUE (importUserPresets (folder).wasOk());
    EXPECT_EQ (
        describeFiles().replace ("User Presets/", "/"),
        "/A.jpg=A.jpg /A.pre=A.pre /B(2).pre=B.pre /B.pre=/B.pre /C (imported).jpg=C.jpg /C (imported).pre=C.pre "
        "/C.jpg=/C.jpg");
}

TEST_F (PresetInstallation, knowsWhichPresetsItCanBringBack)
{
    const TestPack pack (
        { { "Birds", { { "Owl.pre", toBlock ("Birds/Owl.pre") }, { "Duck.pre", toBlock ("duck") } } } });
    makeFiles ({ "Birds/Owl.pre", "Birds/Duck.pre", "Birds/Mine.pre", "User Presets/Owl.pre" });

    for (auto [path, isBundled] : { std::pair ("Birds/Owl.pre", true),
                                    { "Birds/Duck.pre", false },
                                    { "Birds/Mine.pre", false },
                                    { "User Presets/Owl.pre", false } })
        EXPECT_EQ (isBundledPreset (folder, folder.getChildFile (path)), isBundled) << path;
}
