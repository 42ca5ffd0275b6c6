#pragma once

#include "framework/core/toolkit.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

/** The face whose glyphs the toolkit takes for a font; null when the system has no fonts. It lives as long as the font.
 */
FT_Face getFace (const Font&);

/** The toolkit takes the glyphs of a font that it doesn't find from another one. */
Font withKnownFace (const Font&);

/** Gives the faces of a line one size. Their outlines and advances then have one unit, 1/64 of that of the font whose
   em is given. */
bool setFaceSize (FT_Face, int unitsPerEm);

/** Null for a glyph that is a picture. It is as old as the face's last glyph. */
FT_Outline* loadOutline (FT_Face, uint32 glyph);

/** Whether the glyph is a letter and not the box that stands for one, or a coloured picture without an outline. */
bool canBeCut (FT_Face, uint32 glyph, uint32 letter);
bool hasLetter (FT_Face, uint32 letter);

/** Spaces, marks of direction and the like, and the selectors that choose between the forms of a letter. */
bool isInvisible (uint32 letter);

/** The fonts of the system that stand in for one that lacks a letter. They live as long as this object. */
class StandInFonts
{
public:
    explicit StandInFonts (FT_Face chosen)
        : chosen (chosen)
    {
    }

    /** The first font that has all the letters, or null. Other programs that show text choose in the same order: that
       of the system's settings, then by weight and slant. */
    FT_Face find (const std::vector<uint32>& letters);

private:
    template <auto release>
    struct Release
    {
        template <class Object>
        void operator() (Object* object) const
        {
            release (object);
        }
    };

    void listFonts();
    FT_Face open (FcPattern*);

    const FT_Face chosen;
    std::unique_ptr<FT_LibraryRec_, Release<FT_Done_FreeType>> library;
    std::unique_ptr<FcFontSet, Release<FcFontSetDestroy>> fonts;
    std::map<FcPattern*, std::unique_ptr<FT_FaceRec_, Release<FT_Done_Face>>> faces;
};
