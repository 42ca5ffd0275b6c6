#pragma once

#include "framework/core/toolkit.h"

// The only callers of the toolkit's XML and JSON parsers, which call themselves for every level of nesting and expand
// entities without a limit.

constexpr int usualNestingLimit = 200;

/** Null when the text does not parse, nests deeper than the limit, or declares entities that are more than a plain
    text or would make it more than 8 MB longer.
    @param tooDeep  when given, is told whether the nesting was the reason */
std::unique_ptr<XmlElement> parseXmlText (const String& text, int nestingLimit = usualNestingLimit,
                                          bool* tooDeep = nullptr);

/** The object or array that the text holds; void when it does not parse or nests deeper than the usual limit. */
var parseJsonText (const String& text);
