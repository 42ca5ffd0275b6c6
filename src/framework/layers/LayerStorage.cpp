#include "framework/layers/LayerStorage.h"

#include "framework/core/SharedHelpers.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/layers/SubLayer.h"

#include <cxxabi.h>
#include <typeinfo>

namespace
{
constexpr int maximumLayerCount = 10000;
constexpr int maximumDepth = 4; // a crafted file with hundreds would take minutes and gigabytes
constexpr auto pictureDataSuffix = "_data";

struct Keys
{
    const char *count, *className, *settings;
};

constexpr Keys layerKeys { "layerCount", "ClassName", "Layer" };
constexpr Keys subLayerKeys { "subLayerCount", "SubClassName", "SubLayer" };

using Prototypes = std::map<String, Layer*>;

Prototypes& prototypes()
{
    static Prototypes known;
    return known;
}

/** The run-time class without namespaces: "KelvaneEffect". */
String classNameOf (const Layer& layer)
{
    const char* const typeName = typeid (layer).name();
    int status = 0;
    const std::unique_ptr<char, decltype (&std::free)> plain (abi::__cxa_demangle (typeName, nullptr, nullptr, &status),
                                                              &std::free);

    return stripClassPrefix (String (status == 0 ? plain.get() : typeName).fromLastOccurrenceOf ("::", false, false));
}

template <class LayerPointers>
void saveEntries (const LayerPointers& layers, SxPropertySet& set, LayerSaveOptions options, const Keys& keys)
{
    set.setIntValue (keys.count, (int) layers.size());
    int index = 0;

    for (auto* layer : layers)
    {
        const String number (index++);
        set.setStringValue (keys.className + number, classNameOf (*layer));

        if (options.packedLater)
            set.setStringValue (keys.settings + number, {}); // its place among the values

        // A child set costs no encoding, but files drop it.
        if (options.undoSnapshot || options.packedLater)
            set.addChildSet (saveLayer (*layer, options), keys.settings + number);
        else
            set.setPropertySetValue (keys.settings + number, saveLayer (*layer, options));
    }
}

bool isEmpty (SxPropertySet& set) { return set.getAllProperties().size() == 0; }

bool loadEntries (const SxPropertySet& set, LayerSaveOptions options, const Keys& keys,
                  const std::function<void (Layer&)>& prepare, const std::function<void (std::unique_ptr<Layer>)>& add)
{
    const int count = jmin (maximumLayerCount, set.getIntValue (keys.count, 0));
    bool complete = count >= 0;

    for (int i = 0; i < count; ++i)
    {
        const String number (i);
        const auto prototype = prototypes().find (set.getValue (keys.className + number));
        SxPropertySet settings = set.getChildSet (keys.settings + number);

        if (isEmpty (settings))
            settings = set.getPropertySetValue (keys.settings + number);

        if (prototype == prototypes().end() || isEmpty (settings))
        {
            complete = false;
            continue;
        }

        auto layer = prototype->second->createInstance();
        prepare (*layer);
        complete = loadLayer (*layer, settings, options) && complete;
        add (std::move (layer));
    }

    return complete;
}

int countEntries (const SxPropertySet& set, const Keys& keys)
{
    return jlimit (0, maximumLayerCount, set.getIntValue (keys.count, 0));
}

void packPictures (SxPropertySet& set)
{
    for (auto& dataKey : StringArray (set.getAllProperties().getAllKeys()))
    {
        const auto key = dataKey.upToLastOccurrenceOf (pictureDataSuffix, false, false);

        if (auto* picture = set.getImage (key); picture != nullptr && key != dataKey)
        {
            picture->saveToProperty (set, key, false);
            set.removeImage (picture);
        }
    }
}

void packEntries (SxPropertySet& set, const Keys& keys)
{
    for (int i = 0, count = set.getIntValue (keys.count, 0); i < count; ++i)
    {
        const auto key = keys.settings + String (i);

        if (auto settings = set.getChildSet (key); ! isEmpty (settings))
        {
            packPictures (settings);
            packEntries (settings, subLayerKeys);
            set.setPropertySetValue (key, settings);
        }
    }
}

/** What lies deeper than sub-layers is left to the loading. */
void unpackEntries (SxPropertySet& set, const Keys& keys, const String& pictureKey)
{
    for (int i = 0, count = countEntries (set, keys); i < count; ++i)
    {
        const auto key = keys.settings + String (i);
        auto settings = set.getPropertySetValue (key);
        settings.addImage (SxImageRgbaBytes::createFromProperty (settings, pictureKey, false).get(), pictureKey);

        if (&keys == &layerKeys)
            unpackEntries (settings, subLayerKeys, pictureKey);

        set.addChildSet (settings, key);
    }
}
}

void registerLayerClassPrototype (Layer* prototype)
{
    if (prototype != nullptr)
        prototypes().emplace (classNameOf (*prototype), prototype);
}

void clearLayerClassPrototypes() { prototypes().clear(); }

SxPropertySet saveLayer (Layer& layer, LayerSaveOptions options)
{
    SxPropertySet set;
    layer.saveToPropertySet (set, options);

    if (options.undoSnapshot)
        set.setBoolValue ("selected", layer.isSelected());

    saveEntries (layer.subLayers, set, options, subLayerKeys);
    return set;
}

bool loadLayer (Layer& layer, SxPropertySet set, LayerSaveOptions options)
{
    layer.loadFromPropertySet (set, options);

    if (options.undoSnapshot)
        layer.setSelected (set.getBoolValue ("selected", false));

    layer.clearSubLayers();
    bool classesFit = true;

    const auto prepare = [&] (Layer& subLayer)
    {
        subLayer.parentLayer = &layer;
        subLayer.layerManager = layer.layerManager;
        subLayer.layerCallback = layer.layerCallback;
    };

    const auto add = [&] (std::unique_ptr<Layer> loaded)
    {
        if (auto* subLayer = dynamic_cast<SubLayer*> (loaded.get()))
        {
            loaded.release();
            layer.appendSubLayer (std::unique_ptr<SubLayer> (subLayer));
        }
        else
        {
            classesFit = false;
        }
    };

    int depth = 0;

    for (auto* parent = layer.parentLayer; parent != nullptr; parent = parent->parentLayer)
        ++depth;

    if (depth == maximumDepth)
        return countEntries (set, subLayerKeys) == 0;

    return loadEntries (set, options, subLayerKeys, prepare, add) && classesFit;
}

void saveLayers (const std::vector<Layer*>& layers, SxPropertySet& set, LayerSaveOptions options)
{
    saveEntries (layers, set, options, layerKeys);
}

bool loadLayers (const SxPropertySet& set, LayerSaveOptions options, const std::function<void (Layer&)>& prepare,
                 const std::function<void (std::unique_ptr<Layer>)>& add)
{
    return loadEntries (set, options, layerKeys, prepare, add);
}

void packLayers (SxPropertySet& set) { packEntries (set, layerKeys); }

void unpackLayers (SxPropertySet& set, const String& pictureKey) { unpackEntries (set, layerKeys, pictureKey); }

void savePictureLater (SxImageRgbaBytes& picture, SxPropertySet& set, const String& key)
{
    set.setStringValue (key + pictureDataSuffix, {});
    set.addImage (&picture, key);
}

int countStoredLayers (const SxPropertySet& set) { return countEntries (set, layerKeys); }
