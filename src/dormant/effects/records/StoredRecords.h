#pragma once

#include "framework/core/SxPoint.h"
#include "framework/core/SxPropertySet.h"

#include <optional>

// How the records lie under one key of a property set: as the XML of a nested set, or as the text of a block of
// little-endian numbers. What is read may be damaged: a number that is not finite counts as missing.

constexpr int recordBlockTag = 258;

/** Nothing when the key holds no XML. */
std::optional<SxPropertySet> findNestedSet (const SxPropertySet& parent, const String& key);

float readFloat (const SxPropertySet& set, const String& key, float defaultValue = 0);

/** A count of things that have keys of their own; never more than the set has keys. */
int readCount (const SxPropertySet& set, const String& key);

// Four numbers under the key with ".red", ".green", ".blue" and ".alpha".
void saveNamedChannels (SxPropertySet& set, const String& key, SxRgbaPixel colour);
SxRgbaPixel readNamedChannels (const SxPropertySet& set, const String& key, uint8 defaultByte);

/** The bytes of a block's text, no more than the text can hold, whatever size it claims. */
MemoryBlock decodeBlock (const String& text);

/** Reads a count of items of that size; never more than are left. */
int readCount (InputStream& block, int bytesPerItem);

float readFloat (InputStream& block);
void writeCoordinates (OutputStream& block, const SxPoint& point);
SxPoint readCoordinates (InputStream& block);

/** Writes the points with their attributes as a block. */
void savePointList (const std::vector<SxPoint>& points, SxPropertySet& set, const String& key);

/** Replaces the points; it also reads the two older forms, which hold coordinates only. */
void loadPointList (std::vector<SxPoint>& points, const SxPropertySet& set, const String& key);
