#include "dormant/extras/addons/SxRavelleStroke.h"

#include "dormant/effects/records/StoredRecords.h"

static String maskColourKey (size_t index) { return "colorMaskColor" + String ((int) index); }

float SxRavelleStroke::rescale (const SxPoint& newSize, const SxPoint& oldSize)
{
    for (auto& diameter : pointDiameters)
        diameter *= newSize.x / oldSize.x;

    return SxStroke::rescale (newSize, oldSize);
}

void SxRavelleStroke::saveToPropertySet (SxPropertySet& parent, const String& key) const
{
    SxStroke::saveToPropertySet (parent, key);
    SxPropertySet set = parent.getPropertySetValue (key);
    set.setIntValue ("count", (int) colourMaskColours.size());

    for (size_t i = 0; i < colourMaskColours.size(); ++i)
        saveNamedChannels (set, maskColourKey (i), colourMaskColours[i]);

    MemoryOutputStream block;
    block.writeInt ((int) pointDiameters.size());

    for (const float diameter : pointDiameters)
        block.writeFloat (diameter);

    set.setFloatValue ("hueVariance", hueVariance);
    set.setStringValue ("brushDiameterList", block.getMemoryBlock().toBase64Encoding());
    parent.setPropertySetValue (key, set);
}

void SxRavelleStroke::loadFromPropertySet (const SxPropertySet& parent, const String& key)
{
    const auto set = findNestedSet (parent, key);

    if (! set)
        return;

    SxStroke::loadFromPropertySet (parent, key);
    hueVariance = readFloat (*set, "hueVariance");
    colourMaskColours.resize ((size_t) readCount (*set, "count"));

    for (size_t i = 0; i < colourMaskColours.size(); ++i)
        colourMaskColours[i] = readNamedChannels (*set, maskColourKey (i), 0);

    const String stored = set->getValue ("brushDiameterList");

    if (stored.isEmpty())
        return pointDiameters.assign (mLine.size(), mDiameter);

    MemoryInputStream block (decodeBlock (stored));
    pointDiameters.resize ((size_t) readCount (block, sizeof (float)));

    for (auto& diameter : pointDiameters)
        diameter = readFloat (block);
}
