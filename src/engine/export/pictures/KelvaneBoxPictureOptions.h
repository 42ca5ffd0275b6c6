#pragma once

#include "engine/render/AssemblyScene.h"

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

    /** Lights between the layers stand on the floor, in the room that the spacers leave. */
    bool canLightEachLayer() const { return lights && lightFrom == lightsBelow && spacers; }

    static constexpr double defaultFoamMM = 5.0;
    static constexpr auto whiteFrame = "White"; // a papercut's frameWood that is no wood

    bool lights = true;
    int lightStyle = smoothLights;
    int lightFrom = lightsAbove;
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
    int studio = darkStudio;
    int view = angledView;
    int backdrop = studioBackdrop;
    int leftoverSeed = 0; // not stored
    String frameWood;     // empty: a box is like its top sheet, a frame black
    String tableWood { "white_oak_t" };
};
