#pragma once

#include "framework/core/toolkit.h"

#include <gtest/gtest.h>

/** What another program draws for the text of an SVG file. */
inline Image drawSvg (const String& svg, int dotsPerInch)
{
    const TemporaryFile drawing (".svg"), png (".png");
    drawing.getFile().replaceWithText (svg);
    ChildProcess renderer;
    EXPECT_TRUE (
        renderer.start (StringArray { "rsvg-convert", "-d", String (dotsPerInch), "-p", String (dotsPerInch), "-o",
                                      png.getFile().getFullPathName(), drawing.getFile().getFullPathName() }));
    EXPECT_EQ (renderer.readAllProcessOutput(), "");
    return ImageFileFormat::loadFrom (png.getFile());
}
