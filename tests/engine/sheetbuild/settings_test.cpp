#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "support/StoredFields.h"

#include <gtest/gtest.h>

namespace
{
PropertySet makeSet (std::initializer_list<std::pair<const char*, const char*>> pairs)
{
    PropertySet set;

    for (auto& [key, value] : pairs)
        set.setValue (key, value);

    return set;
}

KelvaneTextSheet read (std::initializer_list<std::pair<const char*, const char*>> pairs)
{
    KelvaneTextSheet sheet;
    sheet.readProperties (makeSet (pairs));
    return sheet;
}
} // namespace

TEST (StencilSettings, SurviveSavingByteForByte)
{
    const KelvaneTextSheet defaults;
    KelvaneTextSheet sheet;
    sheet.isSheet = false;
    sheet.cutout = true;
    sheet.autoSupports = false;
    sheet.supportPattern = 22;
    sheet.bridgeMM = 2.5;
    sheet.lineSpacing = 1.5;
    sheet.borderLeftMM = 2;
    sheet.borderTopMM = 8;
    sheet.borderRightMM = 3.125;
    sheet.borderBottomMM = 5;
    sheet.openings = { { true, 0.25f, 0.5f, 0.5f, 0.1f } };
    sheet.bridges = { { 0.1f, 0.2f, 0.3f, 1.0f / 3, false, 0.7f } };
    sheet.setAsideBridges = { { 0, 0, 1, 1, true, 1 }, { 1, 0, 0, 1, false, 0.5f } };

    PropertySet first, second;
    sheet.writeProperties (first);
    KelvaneTextSheet copy;
    copy.readProperties (first);
    copy.writeProperties (second);

    const auto fieldsOf = [] (const KelvaneTextSheet& s)
    {
        return std::tie (s.isSheet, s.cutout, s.autoSupports, s.supportPattern, s.borderLeftMM, s.borderTopMM,
                         s.borderRightMM, s.borderBottomMM, s.bridgeMM, s.lineSpacing, s.bridges, s.setAsideBridges);
    };

    expectStored (fieldsOf (sheet), fieldsOf (copy), fieldsOf (defaults));
    EXPECT_TRUE (copy.equals (sheet));
    EXPECT_EQ (first.getAllProperties(), second.getAllProperties());
    EXPECT_TRUE (copy.openings.at (0).ellipse);
    EXPECT_EQ (first.getValue ("TextBorderMM"), "8");
    EXPECT_EQ (first.getValue ("TextBridge0X1"), "0.100000001490116");
    EXPECT_EQ (first.getValue ("TextBridge0Width"), "0.699999988");

    // As a page in the wrong unit leaves them, which may be put right.
    sheet.bridgeMM = 0.06;
    sheet.borderLeftMM = 213;
    sheet.writeProperties (second);
    copy.readProperties (second);
    EXPECT_EQ (copy.bridgeMM, 0.06);
    EXPECT_EQ (copy.borderLeftMM, 213);
}

TEST (StencilSettings, ReadOlderAndDamagedFiles)
{
    const auto empty = read ({});
    EXPECT_FALSE (empty.isSheet);
    EXPECT_TRUE (empty.autoSupports);
    EXPECT_EQ (empty.borderLeftMM, 4);
    EXPECT_EQ (empty.bridgeMM, 1.5);

    const auto older = read ({ { "TextBorderMM", "7" }, { "TextBorderTopMM", "-2" }, { "TextSupportPattern", "6" } });
    EXPECT_EQ (older.borderLeftMM, 7);
    EXPECT_EQ (older.borderTopMM, 0);
    EXPECT_EQ (older.supportPattern, 3);

    for (auto* pattern : { "7", "15", "19", "23", "-1" })
        EXPECT_EQ (read ({ { "TextSupportPattern", pattern } }).supportPattern, 0) << pattern;

    const auto damaged = read ({ { "TextBorderMM", "inf" },
                                 { "TextBridgeMM", "nan" },
                                 { "TextLineSpacing", "5" },
                                 { "TextOpeningCount", "1" },
                                 { "TextOpening0W", "-3" },
                                 { "TextBridgeCount", "2000000000" },
                                 { "TextBridge0X1", "nan" },
                                 { "TextBridge0Width", "0" } });
    EXPECT_EQ (damaged.borderLeftMM, 4);
    EXPECT_EQ (damaged.bridgeMM, 1.5);
    EXPECT_EQ (damaged.lineSpacing, 3);
    EXPECT_EQ (damaged.openings.at (0).w, 0);
    ASSERT_EQ (damaged.bridges.size(), 4096u);
    EXPECT_EQ (damaged.bridges[0].x1, 0);
    EXPECT_EQ (damaged.bridges[0].width, 0.1f);
    EXPECT_EQ (damaged.bridges[1].width, 1.0f);
}

TEST (StencilSettings, MoveBridgesBetweenTheSupportModes)
{
    const KelvaneBridge drawn { 0, 0, 1, 1, false, 1 }, solved { 0, 1, 1, 0, true, 1 };
    KelvaneTextSheet sheet;
    sheet.bridges = { drawn };

    EXPECT_EQ (*sheet.getBridge (1, { solved }), solved);
    EXPECT_EQ (sheet.getBridge (-1, { solved }), nullptr);
    EXPECT_FALSE (sheet.setAutomaticSupports (0)); // nothing to change

    sheet.leavesLoose = true;
    sheet.fixAutomaticBridges ({ solved });
    EXPECT_FALSE (sheet.autoSupports || sheet.leavesLoose);
    EXPECT_EQ (sheet.bridges, (KelvaneBridgeList { drawn, solved }));
    EXPECT_EQ (sheet.getBridge (2, { solved }), nullptr);

    EXPECT_TRUE (sheet.putBridgesAside());
    EXPECT_FALSE (sheet.putBridgesAside());
    EXPECT_TRUE (sheet.bridges.empty());

    const KelvaneBridge later { 0, 0, 0, 1, false, 1 };
    auto tie = solved;
    tie.isTie = true;
    sheet.bridges = { later, tie };
    EXPECT_TRUE (sheet.putBridgesAside()); // beside those that wait already, but without what only this page needs

    EXPECT_TRUE (sheet.setAutomaticSupports (21));
    EXPECT_EQ (sheet.bridges, (KelvaneBridgeList { drawn, solved, later }));
    EXPECT_TRUE (sheet.setAsideBridges.empty());

    EXPECT_TRUE (sheet.setAutomaticSupports (22)); // the fixed one is planned anew
    EXPECT_EQ (sheet.bridges, (KelvaneBridgeList { drawn, later }));
}

TEST (SheetResult, KeepsItsSolvedBridges)
{
    KelvaneSheetResult result, loaded;
    result.solvedBridges = { { 0.1f, 0.2f, 0.3f, 0.4f, true, 0.35f } };
    result.internalSupports = 1;

    PropertySet set;
    result.saveBridgesToPropertySet (set, true);
    EXPECT_TRUE (loaded.loadBridgesFromPropertySet (set));
    EXPECT_EQ (loaded.solvedBridges, result.solvedBridges);
    EXPECT_EQ (loaded.internalSupports, 1);

    result.saveBridgesToPropertySet (set, false);
    EXPECT_FALSE (loaded.loadBridgesFromPropertySet (set));
    EXPECT_TRUE (loaded.solvedBridges.empty());

    set.setValue ("DesignSolvedBridgeCount", 5000);
    EXPECT_TRUE (loaded.loadBridgesFromPropertySet (set));
    EXPECT_EQ (loaded.solvedBridges.size(), 4096u);
}
