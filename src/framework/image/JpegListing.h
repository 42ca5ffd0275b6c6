#pragma once

#include "framework/image/JpegFile.h"

// Texts about a photograph for people, as they go to the standard output.

/** One line for each thing that the file tells. */
String describeJpeg (const JpegFile&, bool withFileLines);

/** Everything that matters in one line. */
String describeJpegConcisely (const JpegFile&);

/** The captions and credits that a Photoshop section holds. */
String describeIptcSection (const JpegSection&);

void printJpegInfo (const JpegFile&, bool withFileLines);
void printJpegInfoConcise (const JpegFile&);
void printIptcSection (const JpegSection&);
