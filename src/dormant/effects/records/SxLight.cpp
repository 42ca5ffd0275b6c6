#include "dormant/effects/records/SxLight.h"

#include "dormant/effects/records/StoredRecords.h"

SxLight::SxLight (Angles direction, SxRgbaPixel colour)
    : lightDirection (direction)
    , lightColor (colour)
{
    cachedDirection = getDirection();
}

SxLight::SxLight (const SxLight& other)
{
    *this = other;
    selected = false;
}

SxLight::Direction SxLight::getDirection() const
{
    const double lower = lightElevationLowerModifier, upper = lightElevationUpperModifier;
    const double azimuth = lightDirection.azimuth * MathConstants<double>::twoPi;
    const double elevation = (lower + (upper - lower) * lightDirection.elevation) * MathConstants<double>::halfPi;

    return { (float) (std::cos (azimuth) * std::cos (elevation)), (float) (std::sin (azimuth) * std::cos (elevation)),
             (float) std::sin (elevation) };
}

void SxLight::saveToPropertySet (SxPropertySet& parent, const String& key) const
{
    SxPropertySet set;
    set.setIntValue ("lightType", lightType);
    set.setFloatValue ("lightDirection.azimuth", lightDirection.azimuth);
    set.setFloatValue ("lightDirection.elevation", lightDirection.elevation);
    saveNamedChannels (set, "lightColor", lightColor);
    set.setFloatValue ("lightStrength", lightStrength);
    saveNamedChannels (set, "shadowColor", shadowColor);
    set.setFloatValue ("shadowStrength", shadowStrength);
    set.setFloatValue ("shadowHeight", shadowHeight);
    set.setFloatValue ("shadowRadius", shadowRadius);
    set.setFloatValue ("featherDistance", featherDistance);
    set.setIntValue ("selected", selected ? 1 : 0);
    set.setFloatValue ("lightElevationLowerModifier", lightElevationLowerModifier);
    set.setFloatValue ("lightElevationUpperModifier", lightElevationUpperModifier);
    parent.setPropertySetValue (key, set);
}

void SxLight::loadFromPropertySet (const SxPropertySet& parent, const String& key)
{
    const auto set = findNestedSet (parent, key);

    if (! set)
        return;

    lightType = set->getIntValue ("lightType");
    lightDirection = { readFloat (*set, "lightDirection.azimuth"), readFloat (*set, "lightDirection.elevation") };
    lightColor = readNamedChannels (*set, "lightColor", 0);
    lightStrength = readFloat (*set, "lightStrength");
    shadowColor = readNamedChannels (*set, "shadowColor", 0);
    shadowStrength = readFloat (*set, "shadowStrength");
    shadowHeight = readFloat (*set, "shadowHeight");
    shadowRadius = readFloat (*set, "shadowRadius");
    featherDistance = readFloat (*set, "featherDistance");
    selected = set->getIntValue ("selected") != 0;
    lightElevationLowerModifier = readFloat (*set, "lightElevationLowerModifier");
    lightElevationUpperModifier = readFloat (*set, "lightElevationUpperModifier", 1);
    cachedDirection = getDirection();
}
