#include "dormant/shading/relief/SxShading.h"

#include "dormant/effects/records/StoredRecords.h"

namespace
{
String lightKey (size_t index) { return "light" + String (index); }
}

SxShading::SxShading()
{
    lights.push_back (std::make_unique<SxLight>());
    lights.front()->selected = true;
}

SxShading& SxShading::operator= (const SxShading& other)
{
    if (this != &other)
    {
        SxShadingSettings::operator= (other);
        clearLights();

        for (auto& light : other.lights)
            lights.push_back (std::make_unique<SxLight> (*light));
    }

    return *this;
}

void SxShading::save (SxPropertySet& parent, const String& key) const
{
    SxPropertySet set;
    saveNamedChannels (set, "ambientLight", ambientLight);
    set.setFloatValue ("caustic", caustic);
    set.setFloatValue ("highlightWidth", highlightWidth);
    set.setBoolValue ("edgeIlliminate", edgeIlliminate);
    set.setBoolValue ("illuminateAsTranslucent", illuminateAsTranslucent);
    set.setIntValue ("lightCount", (int) lights.size());

    for (size_t i = 0; i < lights.size(); ++i)
        lights[i]->saveToPropertySet (set, lightKey (i));

    parent.setPropertySetValue (key, set);
}

void SxShading::load (const SxPropertySet& parent, const String& key)
{
    const auto set = findNestedSet (parent, key);

    if (! set)
        return;

    ambientLight = readNamedChannels (*set, "ambientLight", 0);
    caustic = readFloat (*set, "caustic");
    highlightWidth = readFloat (*set, "highlightWidth");
    edgeIlliminate = set->getIntValue ("edgeIlliminate") != 0;
    illuminateAsTranslucent = set->getIntValue ("illuminateAsTranslucent") != 0;
    clearLights();

    for (size_t i = 0, count = (size_t) readCount (*set, "lightCount"); i < count && set->containsKey (lightKey (i));
         ++i)
        lights.emplace_back (std::make_unique<SxLight>())->loadFromPropertySet (*set, lightKey (i));
}
