#include "engine/laser/LaserJobs.h"
#include "engine/sheetbuild/GeosArea.h"
#include "engine/sheetbuild/SheetGenerator.h"

#include <sstream>

namespace
{
using Stroke = std::vector<Point<double>>;

/** What a machine would burn, read from the text alone. It objects to travel with the spindle on and to any move off
    the bed. */
struct Interpreter
{
    Interpreter (const KelvaneGcodeProgram& program, double bedSize)
    {
        for (auto& line : StringArray::fromLines (program.text.trimEnd()))
        {
            if (line.startsWith ("; Cut"))
                section = &cuts;
            else if (! line.startsWith (";"))
                execute (line.toStdString(), bedSize);

            EXPECT_FALSE (line.endsWith ("engrave") && section == &cuts) << "engraving after the cut";
        }

        EXPECT_FALSE (spindleOn);
    }

    void execute (const std::string& line, double bedSize)
    {
        std::map<char, double> words;
        std::istringstream stream (line);

        for (std::string word; stream >> word;)
            words[word[0]] = std::stod (word.substr (1));

        if (words.count ('M') > 0 && words['M'] <= 5)
            spindleOn = words['M'] < 5;

        if (words.count ('X') == 0)
            return;

        const Point<double> target (words.at ('X'), words.at ('Y'));
        EXPECT_TRUE (jmin (target.x, target.y) >= 0 && jmax (target.x, target.y) <= bedSize) << line;
        EXPECT_EQ (spindleOn, words.at ('G') == 1) << line;
        EXPECT_EQ (words.at ('S') > 0, words.at ('G') == 1) << line;
        seconds += position.getDistanceFrom (target) / words.at ('F') * 60;
        position = target;

        if (! spindleOn)
            section->emplace_back();

        section->back().push_back (target);
    }

    std::vector<Stroke> engravings, cuts;
    std::vector<Stroke>* section = &engravings;
    Point<double> position;
    bool spindleOn = false;
    double seconds = 0;
};

GeosArea enclosedBy (const Stroke& ring)
{
    Path path;
    path.startNewSubPath (ring.front().toFloat());

    for (size_t i = 1; i < ring.size(); ++i)
        path.lineTo (ring[i].toFloat());

    return GeosArea (path).repaired();
}

String findError (const KelvaneLaserJob& job, const CancelCallback& cancel = {})
{
    auto program = buildFrame();
    String error;
    const bool isBuilt = buildSheetJob (job, program, error, cancel);
    EXPECT_EQ (isBuilt, error.isEmpty());
    EXPECT_EQ (isBuilt, program.text.isNotEmpty() || program.action == LaserAction::sheet || program.width != 0);
    return error;
}

KelvaneDesignItem makeBoxItem (const String& id, Rectangle<float> fractions)
{
    KelvaneDesignItem item;
    item.id = id;
    item.type = KelvaneDesignItem::clipArt;
    item.outline = makeBox (0, 0, 1, 1);
    item.placement = { { fractions.getCentreX(), fractions.getCentreY() },
                       { fractions.getWidth(), fractions.getHeight() } };
    return item;
}
}

TEST (LaserJob, TheFrame)
{
    KelvaneGcodeProgram program;
    String error;
    ASSERT_TRUE (buildFrameJob ({ 0, 0, 200, 100 }, 200, 100, program, error, 300, 300));
    EXPECT_EQ (program.text, "; Frequency: single\n; Kelvane Studio - laser-off frame\n"
                             "; GRBL device profile, absolute coords\n"
                             "; Bounds: X50.000 Y100.000 to X250.000 Y200.000\n; Feed speed: F3000.00\n"
                             "G21\nG90\nG17\nG40\nG54\nM5\n"
                             "G1 X50.000 Y100.000 S0 F3000\nG1 X250.000 Y100.000 S0 F3000\n"
                             "G1 X250.000 Y200.000 S0 F3000\nG1 X50.000 Y200.000 S0 F3000\n"
                             "G1 X50.000 Y100.000 S0 F3000\nM5\n");
    EXPECT_EQ (Rectangle<double> (program.x, program.y, program.width, program.height),
               Rectangle<double> (50, 100, 200, 100));

    EXPECT_TRUE (buildFrameJob ({ -0.0005f, 0, 10, 10 }, 150, 150, program, error, 150, 150));
    EXPECT_TRUE (program.text.contains ("Bounds: X0.000 Y0.000 to"));
}

TEST (LaserJob, ASheetWordForWord)
{
    auto outline = makeBox (0, 0, 10, 10);
    outline.addRectangle (4, 1, 2, 8);
    outline.setUsingNonZeroWinding (false);
    auto job = makeCutJob (outline, 10, 10);
    job.bedWidth = 11;
    job.bedHeight = 10;
    job.sheet.design.widthMM = job.sheet.design.heightMM = 20;
    job.sheet.result.engraving = makeBox (2, 0, 30, 20);
    job.setup.getCut().enabled = false;
    job.setup.getEngraving() = { {}, 3, true, false, true, "1250.5", "0.25", "1", "4" };

    const auto line = [] (const String& from, const String& to, const String& y)
    { return "M5\nG0 X" + from + " Y" + y + " S0 F3000.00\nM4 S0\nG1 X" + to + " Y" + y + " S2 F1250.50\nM5\n"; };

    EXPECT_EQ (build (job).text, "; Kelvane Studio - sheet job\n; GRBL device profile, absolute coords\n"
                                 "; Bounds: X0.500 Y0.000 to X10.500 Y10.000\n; Processing Mode: Plane Engraving\n"
                                 "G21\nG90\nG17\nG40\nG54\nM5\nM8\n; Fill engrave\n; Pass 1\n"
                                     + line ("1.500", "4.500", "2.000") + line ("6.500", "10.500", "2.000")
                                     + line ("10.500", "6.500", "6.000") + line ("4.500", "1.500", "6.000")
                                     + "M5\nM9\n");

    job.setup.operations = { { {}, 1, true, true, false, "0.5", "0.75", "3" } };
    const auto program = build (job);
    const Interpreter machine (program, 11);
    ASSERT_EQ (machine.cuts.size(), 6u);
    EXPECT_TRUE (program.text.contains (" S8 F0.50\nM5\n; Pass 3\n"));

    for (size_t i = 0; i < 6; ++i)
        EXPECT_NEAR (enclosedBy (machine.cuts[i]).area(), i < 3 ? 16 : 100, 1e-6);
}

TEST (LaserJob, GeneratedSheetsAsAMachineReadsThem)
{
    for (int seed = 1; seed <= 6; ++seed)
    {
        SCOPED_TRACE (seed);
        GeneratorOptions options;
        options.shapes = 25;
        options.pointsInShape = 60;
        options.solid = seed % 2 == 0; // without supports these leave islands inside holes
        const auto sheet = generateSheet (seed, options).build (0, false);
        Random random (seed);

        auto job = makeCutJob (sheet.outline, 300, 200);
        job.bedWidth = job.bedHeight = 300;
        job.sheet.result.engraving = organicShape (random, { 150, 100 }, 120, 80);
        job.setup.getEngraving().enabled = true;
        job.setup.getEngraving().interval = "2.3";
        const auto program = build (job);
        const Interpreter machine (program, 300);
        EXPECT_NEAR (program.estimatedSeconds, machine.seconds, 1e-6);

        const auto onBed = [] (Path path)
        {
            path.applyTransform (AffineTransform::translation (0, 50));
            return GeosArea (path).repaired();
        };

        // Each closed cut parts what is inside it from what is outside.
        const auto material = onBed (sheet.outline);
        std::vector<GeosArea> earlier;
        GeosArea left;
        ASSERT_GT (machine.cuts.size(), 3u);

        for (auto& cut : machine.cuts)
        {
            EXPECT_EQ (cut.front(), cut.back());
            const auto inside = enclosedBy (cut);

            for (auto& before : earlier)
                EXPECT_FALSE (inside.without (before).isEmpty()) << "cut in a piece that has dropped out";

            earlier.push_back (inside);
            left = left.united (inside).without (left.intersected (inside));
        }

        EXPECT_TRUE (left.without (material.grown (0.01)).isEmpty());
        EXPECT_TRUE (material.without (left.grown (0.01)).isEmpty());

        const auto region = material.intersected (onBed (job.sheet.result.engraving));
        const auto generous = region.grown (0.01);
        double expectedMM = 0, engravedMM = 0;

        for (auto y = 51.15; y < 250; y += 2.3)
            expectedMM += region.intersected (GeosArea::line ({ 0, y }, { 300, y })).length();

        for (auto& stroke : machine.engravings)
        {
            EXPECT_TRUE (GeosArea::line (stroke[0], stroke[1]).without (generous).isEmpty());
            engravedMM += stroke[0].getDistanceFrom (stroke[1]);
        }

        EXPECT_GT (expectedMM, 500);
        EXPECT_NEAR (engravedMM, expectedMM, 0.5);
    }
}

TEST (LaserJob, ACurveOfManyPointsCostsFewMoves)
{
    constexpr int points = 2000;
    auto circle = makeBoxItem ("a", { 0.1f, 0.1f, 0.8f, 0.8f });
    circle.outline.clear();

    for (int i = 0; i < points; ++i)
    {
        const auto point =
            Point<double> (0.5, 0.5).getPointOnCircumference (0.5, i * MathConstants<double>::twoPi / points).toFloat();
        i == 0 ? circle.outline.startNewSubPath (point) : circle.outline.lineTo (point);
    }

    circle.outline.closeSubPath();
    auto job = makeCutJob (circle.getOutlineOnSheet (50, 50), 50, 50);
    job.bedWidth = job.bedHeight = 50;
    job.sheet.design.items = { circle };
    const auto cut = Interpreter (build (job), 50).cuts.back();
    job.setup.operations = { { "a", 2, true, false, false, "100", "10", "1", "1" } };
    const auto engraved = Interpreter (build (job), 50).engravings.back();

    for (auto& ring : { cut, engraved })
    {
        EXPECT_LT (ring.size(), 400u);

        for (size_t i = 1; i < ring.size(); ++i)
            EXPECT_NEAR (((ring[i] + ring[i - 1]) / 2).getDistanceFrom ({ 25, 25 }), 20, 0.01);
    }
}

TEST (LaserJob, TheNearestHoleIsCutNext)
{
    constexpr int rows = 10;
    constexpr float pitch = 10, size = 1;
    auto outline = makeBox (0, 0, rows * pitch, rows * pitch);

    for (int i = 0; i < rows * rows; ++i)
        outline.addRectangle (pitch * (i % rows + 0.5f), pitch * (i / rows + 0.5f), size, size);

    outline.setUsingNonZeroWinding (false);
    const Interpreter machine (build (makeCutJob (outline, rows * pitch, rows * pitch)), 150);
    ASSERT_EQ (machine.cuts.size(), rows * rows + 1u);
    double travel = 0;

    for (size_t i = 1; i < rows * rows; ++i)
        travel += machine.cuts[i].front().getDistanceFrom (machine.cuts[i - 1].front());

    EXPECT_LT (travel, rows * rows * (pitch + 2 * size)); // wherever on its edge a cut begins
}

TEST (LaserJob, ArtworkIsEngravedOnTheMaterialOnly)
{
    auto job = makeCutJob (makeBox (0, 0, 50, 100), 100, 100);
    job.sheet.design.widthMM = job.sheet.design.heightMM = 200;
    job.sheet.design.items = { makeBoxItem ("a", { 0.4f, 0.1f, 0.2f, 0.1f }),
                               makeBoxItem ("b", { 0.3f, 0.1f, 0.15f, 0.1f }),
                               makeBoxItem ("hidden", { 0, 0.5f, 1, 0.1f }) };
    job.sheet.design.items[2].visible = false;

    const auto measure = [&] (const String& item, int mode)
    {
        job.setup.operations = { { item, mode, true, false, item.isEmpty(), "100", "10", "1", "1" } };
        double length = 0;

        for (auto& stroke : Interpreter (build (job), 150).engravings)
            for (size_t i = 1; i < stroke.size(); ++i)
                length += stroke[i].getDistanceFrom (stroke[i - 1]);

        return length;
    };

    EXPECT_NEAR (measure ("a", 2), 3 * 10, 0.01);
    EXPECT_NEAR (measure ("a", 3), 10 * 10, 0.01);
    EXPECT_NEAR (measure ("", 3), 10 * 20, 0.01);
}

TEST (LaserJob, WhatIsCutOutLeavesNothingToEngrave)
{
    auto circle = makeBoxItem ("a", { 0.1f, 0.1f, 0.8f, 0.8f });
    circle.outline.clear();
    circle.outline.addEllipse (0, 0, 1, 1);

    // The same edge with other corners.
    auto outline = circle.getOutlineOnSheet (50, 50);
    outline.applyTransform (AffineTransform::rotation (0.1f, 25, 25));
    outline.addRectangle (0, 0, 50, 50);
    outline.setUsingNonZeroWinding (false);

    auto job = makeCutJob (outline, 50, 50);
    job.sheet.design.items = { circle };
    job.setup.operations = { { "", 3, true, false, true, "100", "10", "1", "0.1" } };
    KelvaneGcodeProgram program;
    String error;
    EXPECT_FALSE (buildSheetJob (job, program, error, {}));
    EXPECT_TRUE (error.startsWith ("There is no engravable artwork on the material.")) << error;
}

TEST (LaserJob, WhatCannotBeBuiltGivesASentenceAndNoText)
{
    using Job = KelvaneLaserJob;
    const String mustFit = "The complete sheet outline must fit the 150.0 x 150.0 mm bed.";
    const String unavailable = "An enabled engraving references unavailable artwork.";

    const auto engraveItem = [] (Job& j, int type, int mode)
    {
        j.sheet.design.items = { makeBoxItem ("a", { 0, 0, 1, 1 }) };
        j.sheet.design.items[0].type = type;
        j.setup.getCut().item = "a";
        j.setup.getCut().mode = mode;
    };

    const std::pair<std::function<void (Job&)>, String> cases[] = {
        { [] (Job&) {}, "" },
        { [] (Job& j) { j.setup.scalePercent = "1e2"; }, "Scale must be between 0.1 and 100%." },
        { [] (Job& j) { j.setup.enabled = false; }, "Enable this sheet to process it." },
        { [] (Job& j) { j.bedHeight = std::nan (""); }, "Bed dimensions must be between 1 and 10,000 mm." },
        { [] (Job& j) { j.sheet.width = 150.01; }, mustFit },
        { [] (Job& j) { j.outline = makeBox (-55.002f, 0, 90, 30); }, mustFit },
        { [] (Job& j) { j.outline = {}; }, mustFit },
        { [] (Job& j) { j.outline = makeBox (-55.0008f, 0, 90, 30); }, "A toolpath lies outside the bed." },
        { [] (Job& j) { j.outline = makeBox (1, 1, 0.0002f, 1); }, "The sheet outline is too small to frame." },
        { [] (Job& j) { j.sheet.design.heightMM = 0; }, "Invalid sheet dimensions." },
        { [] (Job& j) { j.setup.getCut().enabled = j.setup.getEngraving().enabled = false; },
          "Enable at least one operation." },
        { [] (Job& j) { j.setup.getCut().speed = ""; },
          "Set each enabled operation's speed between 0.01 and 60,000 mm/min." },
        { [] (Job& j) { j.setup.getCut().power = "0"; }, "Set each enabled operation's power between 0.1 and 100%." },
        { [] (Job& j) { j.setup.getCut().passes = "2.5"; }, "Set whole-number passes between 1 and 1,000." },
        { [] (Job& j) { j.setup.getEngraving().interval = "0.009"; }, "Set fill interval between 0.01 and 10 mm." },
        { [] (Job& j) { j.setup.getEngraving().mode = 2; }, "Whole-sheet engraving must use Engrave." },
        { [] (Job& j) { j.setup.getCut().mode = 3; }, "Sheet outlines must use Cut." },
        { [] (Job& j) { j.setup.getCut().item = "gone"; }, unavailable },
        { [&] (Job& j) { engraveItem (j, 4, 2); }, unavailable },
        { [&] (Job& j) { engraveItem (j, 3, 1); }, "Artwork must use Line or Fill engrave." },
        { [] (Job& j) { j.sheet.result.engraving.lineTo (1e30f, 0); }, "Artwork has invalid coordinates." },
        { [] (Job& j) { j.setup.getEngraving().interval = "10"; },
          "There is no engravable artwork on the material. Choose Cut without Engrave or adjust the artwork/fill "
          "interval." },
        { [] (Job& j) { j.setup.getEngraving().interval = "0.01", j.setup.getEngraving().passes = "100"; },
          "Toolpaths exceed the 200,000-command or 8 MiB job limit. Reduce passes or increase the engraving fill "
          "interval." },
        { [] (Job& j) { j.setup.getCut().speed = "0.2"; },
          "This job exceeds the 12-hour processing limit. Reduce passes or split the work." },
        { [] (Job& j)
          {
              for (int i = 0; i < 400; ++i)
                  j.sheet.result.engraving.addRectangle (18 + (float) i * 0.05f, 0, 0.02f, 30);

              j.setup.getEngraving().interval = "0.01";
          },
          "Artwork exceeds the preparation limit. Simplify the source outlines." },
    };

    for (auto& [change, error] : cases)
    {
        auto job = makeSmallJob();
        change (job);
        EXPECT_EQ (findError (job), error);
    }

    int questions = 0;
    findError (makeSmallJob(), [&] { return ++questions < 0; });

    for (int at = 0; at < questions; at += 7)
        EXPECT_EQ (findError (makeSmallJob(), [at, asked = 0]() mutable { return asked++ == at; }),
                   "Job preparation canceled.");

    EXPECT_EQ (findError (makeSmallJob(), []() -> bool { throw std::bad_alloc(); }),
               "There is not enough memory to prepare this sheet.");
}
