#pragma once

#include "framework/core/toolkit.h"

/** One character for each byte that a device sent, without the zeros. Line noise is no UTF-8, and the toolkit's own
    conversions stop at a zero. */
String textFromDevice (std::string_view bytes);

/** The parts between the separators; empty ones count. */
StringArray splitAt (const String& text, juce_wchar separator);

/** From one digit up to that many, and nothing else. */
bool isDigits (const String& text, int mostDigits);
