#pragma once

#include "framework/widgets/host/UserSettings.h"

class SxImageButton;

// What the lists of pictures and the preset bar are put together from. The parent owns what is added to it; bounds are
// expressions.

/** An interface picture, stretched, that lets clicks through. */
ImageComponent* addPicture (Component& parent, const String& name, const String& picture, const String& bounds = {});

/** An opaque grey area. */
Component* addGround (Component& parent, const String& id, uint8 grey, const String& bounds);

void addTitle (Component& parent, const String& title, const String& bounds);

/** One picture for all states of a button, which differ in opacity. */
void setPicture (SxImageButton&, bool keepProportions, const Image& picture, float normal, float over, float down);

/** A click on what takes no keyboard focus itself will leave it where it is. The toolkit hands it to the first child
    that does, and the next Return would press that one. */
void leaveFocusOnClicks (Component& panel);

/** The main component or, without one, the window that the component is in. */
Component* findMainComponent (Component&);
