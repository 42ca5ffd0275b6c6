#include "PresetDescription.h"

#include "Figures.h"

#include "engine/design/SvgArtwork.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/image/BinaryPack.h"

namespace
{
constexpr double borderMM = 8;
constexpr double narrowestHoleMM = 0.4;

/** Each becomes an item. */
using Pieces = std::vector<Path>;

[[noreturn]] void fail (const String& reason) { throw std::runtime_error (reason.toStdString()); }

/** What stands between two commas: a word and what follows it. */
struct Clause
{
    explicit Clause (const String& text)
        : word (text.trim().upToFirstOccurrenceOf (" ", false, false))
        , rest (text.trim().fromFirstOccurrenceOf (" ", false, false).trim())
    {
        for (auto& token : StringArray::fromTokens (rest, false))
            if (token.isNotEmpty())
                numbers.push_back (token.getFloatValue());
    }

    float operator[] (size_t index) const
    {
        return index < numbers.size() ? numbers[index] : (fail ("'" + word + "' needs more numbers"), 0.0f);
    }

    float getOptional (size_t index) const { return index < numbers.size() ? numbers[index] : 0.0f; }

    /** Two at least. */
    Numbers getList (size_t first) const
    {
        (*this)[first + 1];
        return { numbers.begin() + (int) first, numbers.end() };
    }

    String word, rest;
    Numbers numbers;
};

Path loadShape (const String& name)
{
    MemoryBlock drawing;
    Path outline;
    String error;
    appendBinaryPackData (name.upToFirstOccurrenceOf ("/", false, false),
                          name.fromFirstOccurrenceOf ("/", false, false), drawing);

    if (! loadSvgOutlineOnly (drawing.toString(), outline, error))
        fail ("no figure or shape '" + name + "'");

    return outline;
}

Pieces drawFigure (const Clause& c)
{
    // clang-format off
    if (c.word == "hills")  return { makeHills (c.getList (0)) };
    if (c.word == "woods")  return { makeWoods (c[0], c.getList (1)) };
    if (c.word == "peaks")  return { makePeaks (c.getList (0)) };
    if (c.word == "waves")  return { makeWaves (c[0], c[1], c[2], c[3]) };
    if (c.word == "spruce") return { makeSpruce (1), makeSpruce (2), makeSpruce (3) };
    if (c.word == "tree")   return { makeTree ((int) c[0], true) };
    if (c.word == "bare")   return { makeTree ((int) c[0], false) };
    if (c.word == "circle") return { makeCircle (c[0], c.getOptional (1)) };
    if (c.word == "petal")  return { makePetal (c[0], c[1], c[2]) };
    if (c.word == "kite")   return { makeKite (c[0], c[1], c[2], c[3]) };
    if (c.word == "path")   return { Drawable::parseSVGPath (c.rest) };
    // clang-format on

    return { loadShape (c.word) };
}

/** A copy for each x, y and height; a negative height mirrors it. Several pieces are used in turn. */
Pieces place (const Pieces& pieces, const Clause& step)
{
    Pieces copies;

    for (size_t i = 0; i == 0 || i < step.numbers.size(); i += 3)
    {
        auto& copy = copies.emplace_back (pieces[i / 3 % pieces.size()]);
        const auto box = unionPaths ({ copy }).getBounds(); // without the control points of curves
        const float scale = step[i + 2] / box.getHeight();
        copy.applyTransform (AffineTransform::translation (-box.getCentreX(),
                                                           step.word == "stand" ? -box.getBottom() : -box.getCentreY())
                                 .scaled (scale, std::abs (scale))
                                 .translated (step[i], step[i + 1]));
    }

    return copies;
}

Path transformed (Path path, const AffineTransform& transform)
{
    path.applyTransform (transform);
    return path;
}

AffineTransform turnAbout (Point<float> centre, float degrees)
{
    return AffineTransform::rotation (degreesToRadians (degrees), centre.x, centre.y);
}

Path repeatAround (const Path& piece, int count, float firstDegrees)
{
    Pieces copies;

    for (int i = 0; i < count; ++i)
        copies.push_back (
            transformed (piece, turnAbout (pageCentre, firstDegrees + 360.0f * (float) i / (float) count)));

    return unionPaths (copies);
}

Path change (const Path& piece, const Clause& c)
{
    // clang-format off
    if (c.word == "turn")    return transformed (piece, turnAbout (piece.getBounds().getCentre(), c[0]));
    if (c.word == "move")    return transformed (piece, AffineTransform::translation (c[0], c[1]));
    if (c.word == "around")  return repeatAround (piece, (int) c[0], c.getOptional (1));
    if (c.word == "stroke")  return makeStroke (piece, c[0]);
    if (c.word == "grow")    return offsetPath (piece, c[0]);
    if (c.word == "solid")   return fillPathHoles (piece);
    // clang-format on

    fail ("no step '" + c.word + "'");
}

Pieces applyStep (Pieces pieces, const Clause& step)
{
    if (step.word == "at" || step.word == "stand")
        return place (pieces, step);

    for (auto& piece : pieces)
        piece = change (piece, step);

    return pieces;
}

void setBox (KelvaneDesignItem& item, Rectangle<float> boxMM)
{
    const auto box = boxMM / pageMM;
    item.placement.center = { box.getCentreX(), box.getCentreY() };
    item.placement.scale = { box.getWidth(), box.getHeight() };
    item.placement.updateCorners();
}

KelvaneDesignItem makeArtwork (const Path& piece, const String& name)
{
    const auto outline = removeNarrowPaths (simplifyPolygonPath (unionPaths ({ piece }), 0.01), narrowestHoleMM);
    auto item = makeDesignItem (KelvaneDesignItem::clipArt, pageMM, pageMM);

    if (! item.setOutlineFitted (outline, {}, name, pageMM, pageMM))
        fail ("nothing to see");

    setBox (item, outline.getBounds());
    return item;
}

/** It stays text, for the user to change. */
KelvaneDesignItem makeLettering (const String& text, const Clause& where)
{
    auto item = makeDesignItem (KelvaneDesignItem::text, pageMM, pageMM);
    item.textDesign.text = text;
    item.textDesign.fontName = "DejaVu Serif";
    item.updateTextOutline();

    const float width = where[2] * item.textDesign.outline.getBounds().getAspectRatio();
    setBox (item, Rectangle<float> (width, where[2]).withCentre ({ where[0], where[1] }));
    return item;
}

std::vector<KelvaneDesignItem> makeItems (const String& name, const StringArray& clauses)
{
    const Clause figure (clauses[0]);

    if (figure.word == "text")
        return { makeLettering (figure.rest, Clause (clauses[1])) };

    auto pieces = drawFigure (figure);

    for (int i = 1; i < clauses.size(); ++i)
        pieces = applyStep (std::move (pieces), Clause (clauses[i]));

    std::vector<KelvaneDesignItem> items;

    for (auto& piece : pieces)
        items.push_back (makeArtwork (piece, name));

    return items;
}

/** A colour is stain on birch. */
KelvaneDesign makeSheet (const StringArray& clauses, int number)
{
    const auto material = clauses[0].trim();
    const bool isStained = material.startsWithChar ('#');

    KelvaneDesign design;
    design.widthMM = design.heightMM = pageMM;
    design.fullSheet = clauses[1].trim() == "full";
    design.grainHorizontal = true;
    design.surfaceSeed = number;

    auto& settings = design.textSheet;
    settings.borderLeftMM = settings.borderTopMM = settings.borderRightMM = settings.borderBottomMM = borderMM;

    if (! design.setWood (isStained ? "natural_birch_t" : material + "_t"))
        fail ("no material '" + material + "'");

    design.tintStrength = isStained ? 1.0f : 0.0f;

    if (isStained)
        design.colour = Colour::fromString ("ff" + material.substring (1));

    return design;
}

void readLine (PresetDescription& preset, const String& line)
{
    const Clause head (line.upToFirstOccurrenceOf (":", false, false));
    const auto clauses = StringArray::fromTokens (line.fromFirstOccurrenceOf (":", false, false), ",", {});

    if (head.word == "board")
        preset.board = makeSheet (clauses, 0);
    else if (head.word == "sheet")
        preset.sheets.push_back ({ head.rest, makeSheet (clauses, (int) preset.sheets.size() + 1) });
    else if (preset.sheets.empty() || (head.word != "add" && head.word != "cut"))
        fail ("'" + head.word + "' cannot stand here");
    else
        for (auto& item : makeItems (head.rest, clauses))
        {
            item.name = head.rest;
            item.subtract = head.word == "cut";
            preset.sheets.back().design.items.push_back (std::move (item));
        }
}
}

PresetDescription::PresetDescription (const String& text)
{
    const auto lines = StringArray::fromLines (text);

    for (int i = 0; i < lines.size(); ++i)
    {
        try
        {
            if (const auto line = lines[i].trim(); line.isNotEmpty() && ! line.startsWithChar ('#'))
                readLine (*this, line);
        }
        catch (const std::runtime_error& error)
        {
            fail ("line " + String (i + 1) + ": " + error.what());
        }
    }
}
