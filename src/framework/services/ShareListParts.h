#pragma once

#include "framework/core/toolkit.h"

class SxScroller;

// What lists of share targets are put together from. The parent owns what is added to it.

std::unique_ptr<SxScroller> makeShareScroller (const String& name);

void addShareLabel (Component& parent, const String& text, float fontHeight, Rectangle<int> bounds);
void addSharePicture (Component& parent, const Image&, Rectangle<int> bounds);
void addShareDivider (Component& parent, int x, int y, int width);

/** A button named with the id, which shows only while the mouse is over it. */
Button& addShareHighlight (Component& parent, Rectangle<int> bounds, int id, Button::Listener&);

/** Such a button with an icon and a title on it. */
void addShareRow (Component& parent, Rectangle<int> bounds, const String& title, const Image& icon, int id,
                  Button::Listener&);

// The icons of recommended programs are kept under their identifiers; not under one that could not be a file's name.
Image readCachedAppIcon (const String& bundleID);
void cacheAppIcon (const String& bundleID, const Image& icon);
