#pragma once

/** The factor, in quarters, by which the user wants windows enlarged: the larger of GDK_SCALE and what the display's
    Xft.dpi makes. */
double getDesktopScale();
