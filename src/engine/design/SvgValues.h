#pragma once

#include "framework/core/toolkit.h"

#include <optional>
#include <string_view>

// What the attributes of a drawing say. Every number is finite as a float.

/** Reads an attribute from its beginning to its end. */
class SvgScanner
{
public:
    explicit SvgScanner (const String& text)
        : rest (text.toRawUTF8())
    {
    }

    /** Skips blanks, and a comma among them. */
    void skipSeparators();

    bool isAtEnd() const { return rest.empty(); }
    bool isAtNumber() const;

    /** Nothing when something else stands here; a number needs no separator before it if it cannot be read otherwise.
     */
    std::optional<double> readNumber();

    /** A 0 or 1, which the next number may follow at once. */
    std::optional<bool> readFlag();

    /** A name or a unit; empty when something else stands here. */
    std::string_view readWord();

    /** The next character, if it is that one. */
    bool skip (char);

    char readCharacter();

private:
    std::string_view rest;
};

std::vector<double> readSvgNumbers (const String&);

/** What percentages refer to. */
struct SvgViewport
{
    double getDiagonal() const { return std::sqrt ((width * width + height * height) / 2); }

    double width = 0, height = 0;
};

/** Nothing for a text that is no length. */
std::optional<double> readSvgLength (const String&, double wholeOfPercentage);
std::optional<double> readSvgLength (SvgScanner&, double wholeOfPercentage);

/** The ID in "url(#id)"; empty for another text. */
String readSvgUrl (const String&);

/** The ID of the element to which another links. */
String readSvgLink (const XmlElement&);

/** A number or a percentage, from 0 to 1. */
std::optional<double> readSvgFraction (const String&);

/** Of an attribute or a style; nothing for a text that is none. */
std::optional<AffineTransform> readSvgTransform (const String&, const SvgViewport&);

/** The point that a transform leaves in its place. */
Point<float> readSvgTransformOrigin (const String&, Rectangle<double> referenceBox);
