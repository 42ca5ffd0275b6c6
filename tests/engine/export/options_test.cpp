#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/pictures/KelvaneBoxPictureOptions.h"
#include "framework/core/toolkit.h"

#include <gtest/gtest.h>

TEST (ExportOptions, stayWithinTheirBounds)
{
    PropertySet settings;
    const auto defaults = KelvaneSvgExportOptions::load (settings);
    EXPECT_EQ (defaults.style, lightboxStyle);
    EXPECT_EQ (defaults.materialMM, 3);
    EXPECT_TRUE (defaults.lightHole && defaults.knockOut && ! defaults.box);

    for (const auto& [stored, style] : { std::pair (1, 0), { 9, 7 }, { -3, 0 }, { 5, 5 } })
    {
        settings.setValue ("KelvaneSvgStyle", stored);
        EXPECT_EQ (KelvaneSvgExportOptions::load (settings).style, style);
    }

    settings.setValue ("KelvaneSvgSpacers", 5);
    settings.setValue ("KelvaneSvgEngraving", -1);
    settings.setValue ("KelvaneSvgMaterialMM", "thick");
    settings.setValue ("KelvaneSvgMaterialWidthMM", "nan");
    settings.setValue ("KelvaneSvgLightSpaceMM", 51);
    const auto odd = KelvaneSvgExportOptions::load (settings);
    EXPECT_EQ (odd.spacers, leftRightSpacers);
    EXPECT_EQ (odd.engraving, engraveMarks);
    EXPECT_EQ (odd.materialMM, 1);
    EXPECT_EQ (odd.materialWidthMM, 20);
    EXPECT_EQ (odd.lightSpaceMM, 50);
}

TEST (ExportOptions, comeBackExactly)
{
    KelvaneSvgExportOptions options;
    options.box = options.jig = options.mirrorCling = true;
    options.lightHole = false;
    options.materialPreset = 6;
    options.materialWidthMM = 1000.0 / 3;
    options.baseTabMM = 0.1 + 7;
    PropertySet settings;
    options.save (settings);
    EXPECT_EQ (settings.getAllProperties().size(), 20);

    const auto loaded = KelvaneSvgExportOptions::load (settings);
    EXPECT_TRUE (loaded.box && loaded.jig && loaded.mirrorCling && ! loaded.lightHole);
    EXPECT_EQ (loaded.getMaterialSizeMM(), Point<double> (1000.0 / 3, 300));
    EXPECT_EQ (loaded.baseTabMM, options.baseTabMM);
    EXPECT_EQ (settings.getValue ("KelvaneSvgMaterialMM"), "3");
}

TEST (ExportOptions, eachPictureKindHasItsOwnSettings)
{
    PropertySet settings;
    EXPECT_FALSE (KelvaneBoxPictureOptions::loadPapercutBox (settings).lights);
    EXPECT_EQ (KelvaneBoxPictureOptions::loadPapercutBox (settings).spacerMM, 5);

    for (const String prefix : { "KelvaneBox", "KelvanePapercutBox" })
    {
        settings.setValue (prefix + "SeenShadowDistance", 1.6);
        settings.setValue (prefix + "Backdrop", 1);
        settings.setValue (prefix + "Spacers", false);
        settings.setValue (prefix + "SpacerMM", 0);
        settings.setValue (prefix + "TableReflection", -0.2);
    }

    const auto box = KelvaneBoxPictureOptions::loadDigitalBox (settings);
    EXPECT_EQ (box.seenShadowDistance, 1.0);
    EXPECT_EQ (box.backdrop, 1);
    EXPECT_FALSE (box.spacers);
    EXPECT_EQ (box.tableReflection, 0);

    const auto papercut = KelvaneBoxPictureOptions::loadPapercutBox (settings);
    EXPECT_EQ (papercut.seenShadowDistance, 1.6);
    EXPECT_EQ (papercut.backdrop, 0);
    EXPECT_TRUE (papercut.spacers);
    EXPECT_EQ (papercut.spacerMM, 5);
}
