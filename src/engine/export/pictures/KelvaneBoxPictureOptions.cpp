#include "engine/export/pictures/KelvaneBoxPictureOptions.h"

#include "framework/core/SettingsFields.h"

namespace
{
template <typename Options, typename Visitor>
void visitFields (Options& options, double maxSeenShadowDistance, Visitor visit)
{
    // Every member, so that the compiler sends whoever adds one here. What is visited is stored.
    [[maybe_unused]] auto& [lights, lightStyle, lightFrom, lightEachLayer, layerLightStrength, lightSpread,
                            lightBrightness, innerShadowSoftness, shadowStrength, seenShadowDistance, tableGlow,
                            tableShadowStrength, frontShadowSoftness, tableReflection, spacers, spacerMM, studio, view,
                            backdrop, leftoverSeed, frameWood, tableWood] = options;

    visit ("Lights", options.lights);
    visit ("LightStyle", options.lightStyle, smoothLights, puckLights);
    visit ("LightFrom", options.lightFrom, lightsAbove, lightsAllRound);
    visit ("LightEachLayer", options.lightEachLayer);
    visit ("InnerShadowSoftness", options.innerShadowSoftness, 0.0, 1.0);
    visit ("ShadowStrength", options.shadowStrength, 0.0, 2.0);
    visit ("SeenShadowDistance", options.seenShadowDistance, 0.0, maxSeenShadowDistance);
    visit ("LightSpread", options.lightSpread, 0.0, 1.0);
    visit ("LayerLightStrength", options.layerLightStrength, 0.0, 2.0);
    visit ("LightBrightness", options.lightBrightness, 0.0, 2.0);
    visit ("TableGlow", options.tableGlow, 0.0, 2.0);
    visit ("TableShadowStrength", options.tableShadowStrength, 0.0, 1.0);
    visit ("FrontShadowSoftness", options.frontShadowSoftness, 0.0, 1.0);
    visit ("TableReflection", options.tableReflection, 0.0, 1.0);
    visit ("Spacers", options.spacers);
    visit ("SpacerMM", options.spacerMM, 0.0, 30.0);
    visit ("Studio", options.studio, darkStudio, brightStudio);
    visit ("View", options.view, frontView, angledView);
    visit ("Backdrop", options.backdrop, studioBackdrop, leftoversBackdrop);
    visit ("FrameWood", options.frameWood);
    visit ("TableWood", options.tableWood);
}

const char* const digitalBoxPrefix = "KelvaneBox";
const char* const papercutPrefix = "KelvanePapercutBox";
}

KelvaneBoxPictureOptions KelvaneBoxPictureOptions::papercutDefaults()
{
    KelvaneBoxPictureOptions options;
    options.lights = false;
    options.innerShadowSoftness = 0.35;
    options.shadowStrength = 1.7;
    options.seenShadowDistance = 1.05;
    options.spacerMM = defaultFoamMM;
    return options;
}

KelvaneBoxPictureOptions KelvaneBoxPictureOptions::loadWithPrefix (const PropertySet& settings, const String& prefix,
                                                                   KelvaneBoxPictureOptions start,
                                                                   double maxSeenShadowDistance)
{
    visitFields (start, maxSeenShadowDistance, SettingsReader (settings, prefix, 0));
    return start;
}

void KelvaneBoxPictureOptions::saveWithPrefix (PropertySet& settings, const String& prefix) const
{
    visitFields (*this, 0, SettingsWriter (settings, prefix));
}

KelvaneBoxPictureOptions KelvaneBoxPictureOptions::loadDigitalBox (const PropertySet& settings)
{
    return loadWithPrefix (settings, digitalBoxPrefix, {}, 1.0);
}

void KelvaneBoxPictureOptions::saveDigitalBox (PropertySet& settings) const
{
    saveWithPrefix (settings, digitalBoxPrefix);
}

KelvaneBoxPictureOptions KelvaneBoxPictureOptions::loadPapercutBox (const PropertySet& settings)
{
    auto options = loadWithPrefix (settings, papercutPrefix, papercutDefaults(), 2.0);
    options.spacers = true;

    if (options.backdrop != leftoversBackdrop) // a framed papercut has no workbench
        options.backdrop = studioBackdrop;

    if (options.spacerMM <= 0)
        options.spacerMM = defaultFoamMM;

    return options;
}

void KelvaneBoxPictureOptions::savePapercutBox (PropertySet& settings) const
{
    saveWithPrefix (settings, papercutPrefix);
}
