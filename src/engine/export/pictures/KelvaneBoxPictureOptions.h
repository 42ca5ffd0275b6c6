#pragma once

#include "framework/core/toolkit.h"

/** How the photo-like picture of the finished piece looks: a lit box, or a papercut in a shadow box. Both are kept in
    the user settings, each under keys of its own. Strengths and softnesses are factors; 1 or the default is natural. */
struct KelvaneBoxPictureOptions
{
    static KelvaneBoxPictureOptions papercutDefaults();

    /** What is stored under the prefix, over the given start. */
    static KelvaneBoxPictureOptions loadWithPrefix (const PropertySet&, const String& prefix,
                                                    KelvaneBoxPictureOptions start, double maxSeenShadowDistance);

    void saveWithPrefix (PropertySet&, const String& prefix) const;

    static KelvaneBoxPictureOptions loadDigitalBox (const PropertySet&);
    void saveDigitalBox (PropertySet&) const;
    static KelvaneBoxPictureOptions loadPapercutBox (const PropertySet&);
    void savePapercutBox (PropertySet&) const;

    bool lights = true;
    int lightStyle = 0; // 0 smooth, 1 pucks
    int lightFrom = 0;  // 0 above, 1 below, 2 all round
    bool lightEachLayer = false;
    double layerLightStrength = 1.0;
    double lightSpread = 0.5;
    double lightBrightness = 1.0;
    double innerShadowSoftness = 0.7;
    double shadowStrength = 1.0;
    double seenShadowDistance = 0.3;
    double tableGlow = 1.0;
    double tableShadowStrength = 0.5;
    double frontShadowSoftness = 0.3;
    double tableReflection = 0.6;
    bool spacers = true;
    double spacerMM = 0.0; // 0 to 30; 0 in a box is the material's thickness
    int studio = 0;        // 0 dark, 1 bright
    int view = 1;          // 0 front, 1 angled
    int backdrop = 0;      // 0 studio, 1 workbench, 2 leftovers
    int leftoverSeed = 0;  // not stored
    String frameWood;
    String tableWood { "white_oak_t" };
};
