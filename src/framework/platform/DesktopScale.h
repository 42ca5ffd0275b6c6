#pragma once

/** The whole factor by which the user wants windows enlarged, from GDK_SCALE or else from the display's Xft.dpi. */
int getDesktopScale();
