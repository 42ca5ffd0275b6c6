#include "engine/design/ShapedLine.h"

#include "engine/design/StandInFonts.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Attempt.h"

#include <fribidi.h>
#include <hb.h>
#include <raqm.h>

#include FT_OUTLINE_H

namespace
{
constexpr uint32 emSpace = 0x2003;
constexpr size_t mostUnited = 100; // letters at once: the time grows with the square

auto getCategory (uint32 letter) { return hb_unicode_general_category (hb_unicode_funcs_get_default(), letter); }

bool isJoined (uint32 letter) { return fribidi_get_joining_type (letter) != FRIBIDI_JOINING_TYPE_U; }

/** Whether space between this letter and the next would tear a line that runs through both. */
bool isTiedToNext (uint32 letter)
{
    switch (hb_unicode_script (hb_unicode_funcs_get_default(), letter))
    {
        case HB_SCRIPT_DEVANAGARI:
        case HB_SCRIPT_BENGALI:
        case HB_SCRIPT_GURMUKHI: return true;
        default: return isJoined (letter);
    }
}

/** Without the codes that mean nothing within a line. */
std::vector<uint32> readLetters (const String& line)
{
    std::vector<uint32> letters;

    for (auto text = line.getCharPointer(); ! text.isEmpty();)
    {
        const auto letter = text.getAndAdvance();

        switch (getCategory ((uint32) letter))
        {
            case HB_UNICODE_GENERAL_CATEGORY_SURROGATE: break;

            case HB_UNICODE_GENERAL_CATEGORY_CONTROL:
            case HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR:
            case HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR:
                if (CharacterFunctions::isWhitespace (letter))
                    letters.push_back (emSpace);

                break;

            default: letters.push_back ((uint32) letter);
        }
    }

    return letters;
}

/** The glyphs from left to right; the cluster of each is the index of the first letter that it stands for. */
std::vector<raqm_glyph_t> layOut (const std::vector<uint32>& letters, const std::vector<FT_Face>& faces, bool isSpaced)
{
    const std::unique_ptr<raqm_t, void (*) (raqm_t*)> layout (raqm_create(), raqm_destroy);
    raqm_set_text (layout.get(), letters.data(), letters.size());

    for (size_t begin = 0, end = 0; begin < faces.size(); begin = end)
    {
        while (end < faces.size() && faces[end] == faces[begin])
            ++end;

        raqm_set_freetype_face_range (layout.get(), faces[begin], begin, end - begin);
    }

    // Letters with a space between them don't share a glyph.
    if (isSpaced)
        for (auto* feature : { "-liga", "-clig" })
            raqm_add_font_feature (layout.get(), feature, -1);

    if (! raqm_layout (layout.get()))
        throw std::bad_alloc();

    size_t count = 0;
    auto* glyphs = raqm_get_glyphs (layout.get(), &count);
    return { glyphs, glyphs + count };
}

/** Letters that came out as a box, in groups that one font has to draw, such as a letter with its accents. */
std::vector<Range<size_t>> findBoxes (const std::vector<raqm_glyph_t>& glyphs, const std::vector<uint32>& letters)
{
    std::set<size_t> begins { letters.size() };

    for (auto& glyph : glyphs)
        begins.insert (glyph.cluster);

    std::vector<Range<size_t>> boxes;

    for (auto& glyph : glyphs)
        if (! canBeCut (glyph.ftface, glyph.index, letters[glyph.cluster]))
            boxes.emplace_back (glyph.cluster, *begins.upper_bound (glyph.cluster));

    return boxes;
}

/** Gives the groups to fonts that have them. False when there is none. */
bool replaceBoxes (const std::vector<Range<size_t>>& boxes, const std::vector<uint32>& letters, StandInFonts& fonts,
                   std::vector<FT_Face>& faces)
{
    bool isAnyReplaced = false;

    for (auto group : boxes)
    {
        std::vector<uint32> visible;
        std::remove_copy_if (letters.begin() + group.getStart(), letters.begin() + group.getEnd(),
                             std::back_inserter (visible), isInvisible);

        if (auto* face = fonts.find (visible))
        {
            std::fill (faces.begin() + group.getStart(), faces.begin() + group.getEnd(), face);
            isAnyReplaced = true;
        }
    }

    return isAnyReplaced;
}

Path toPath (FT_Outline& outline)
{
    static const auto point = [] (const FT_Vector* v) { return Point<float> ((float) v->x, (float) -v->y); };
    static const auto pathOf = [] (void* user) -> Path& { return *static_cast<Path*> (user); };

    FT_Outline_Funcs steps {};
    steps.move_to = [] (const FT_Vector* to, void* user)
    {
        pathOf (user).closeSubPath();
        pathOf (user).startNewSubPath (point (to));
        return 0;
    };
    steps.line_to = [] (const FT_Vector* to, void* user)
    {
        pathOf (user).lineTo (point (to));
        return 0;
    };
    steps.conic_to = [] (const FT_Vector* control, const FT_Vector* to, void* user)
    {
        pathOf (user).quadraticTo (point (control), point (to));
        return 0;
    };
    steps.cubic_to = [] (const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user)
    {
        pathOf (user).cubicTo (point (control1), point (control2), point (to));
        return 0;
    };

    Path path;
    FT_Outline_Decompose (&outline, &steps, &path);
    path.closeSubPath();
    return path;
}

/** Makes each contour run the other way round, from where it began. (FT_Outline_Reverse moves the beginning, where
   those that end in a curve cannot have it.) */
void turn (FT_Outline& outline)
{
    for (int contour = 0, first = 0; contour < outline.n_contours; ++contour)
    {
        const int end = outline.contours[contour] + 1;
        std::reverse (outline.points + first + 1, outline.points + end);
        std::reverse (outline.tags + first + 1, outline.tags + end);
        first = end;
    }
}

/** Joined letters and accents overlap. */
Path unite (const std::vector<Path>& letters)
{
    Path united; // stays empty when they are of a size or place that no sheet has
    attempt ("Letters are left out", [&] { united = unionPaths (letters); });
    return united;
}
} // namespace

//==============================================================================
ShapedLine shapeLine (const String& line, const Font& font)
{
    const auto known = withKnownFace (font);
    auto* chosen = getFace (known);

    if (chosen == nullptr)
        return {};

    setFaceSize (chosen, chosen->units_per_EM);

    const auto letters = readLetters (line);
    std::vector<FT_Face> faces (letters.size(), chosen);
    StandInFonts standIns (chosen);
    const bool isSpaced = font.getExtraKerningFactor() != 0;
    auto glyphs = layOut (letters, faces, isSpaced);

    if (replaceBoxes (findBoxes (glyphs, letters), letters, standIns, faces))
        glyphs = layOut (letters, faces, isSpaced);

    ShapedLine shaped;

    for (auto group : findBoxes (glyphs, letters))
        for (auto i = group.getStart(); i < group.getEnd(); ++i)
            if (! isInvisible (letters[i]) && ! hasLetter (faces[i], letters[i]))
                shaped.missing.insert ((juce_wchar) letters[i]);

    const auto isBox = [&letters] (auto& glyph)
    { return ! canBeCut (glyph.ftface, glyph.index, letters[glyph.cluster]); };
    glyphs.erase (std::remove_if (glyphs.begin(), glyphs.end(), isBox), glyphs.end());

    const auto scale = font.getHeight() / (float) (64 * jmax (1, chosen->ascender - chosen->descender));
    const auto spacing = font.getExtraKerningFactor() * font.getHeight() / scale;
    std::vector<Path> word; // letters that hang together
    double x = 0;

    for (size_t i = 0; i < glyphs.size(); ++i)
    {
        const auto& glyph = glyphs[i];
        const bool isLast = i + 1 == glyphs.size();
        const bool isTied =
            ! isLast && (glyphs[i + 1].cluster == glyph.cluster || isTiedToNext (letters[glyph.cluster]));

        if (auto* outline = loadOutline (glyph.ftface, glyph.index))
        {
            // Outlines of some fonts turn the other way, and would leave holes where they touch the rest.
            if (FT_Outline_Get_Orientation (outline) == FT_ORIENTATION_POSTSCRIPT)
                turn (*outline);

            word.push_back (toPath (*outline));
            word.back().applyTransform (
                AffineTransform::translation ((float) (x + glyph.x_offset), (float) -glyph.y_offset).scaled (scale));
        }

        x += glyph.x_advance + (isTied ? 0 : spacing);

        if (! isTied || word.size() >= mostUnited)
        {
            shaped.outline.addPath (word.size() == 1 ? word.front() : unite (word));
            word.clear();
        }
    }

    shaped.width = (float) x * scale;
    return shaped;
}
