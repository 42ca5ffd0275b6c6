#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// The pages of the selective mask's tips, "SelectiveMask_WizardPage_01" to "_03". They have a table of their own, so
// that a program without the wizard does not carry them. Names are compared exactly. Message thread only.

/** A name that is not there gives null and 0. */
void getSelectiveMaskResource (const String& name, const void*& data, int& size);

/** A copy of the data for a file's name, as getEmbeddedResourceForFileName reads it; null when there is none. */
std::unique_ptr<MemoryBlock> getSelectiveMaskResourceForFileName (const String& fileName);

// Null for an unknown name. Grey is the mean of red, green and blue.
SxRef<SxImageRgbaBytes> loadSelectiveMaskResourceImage (const String& name);
SxRef<SxImageAlphaByte> loadSelectiveMaskResourceAlphaImage (const String& name);

// The same, decoded once and lent until the program ends.
SxImageRgbaBytes* getCachedSelectiveMaskResourceImage (const String& name);
SxImageAlphaByte* getCachedSelectiveMaskResourceAlphaImage (const String& name);
