#include "framework/core/Resources.h"

extern "C" const char kelvaneResources[];

namespace
{
enum class ResourceList
{
    interface,
    item,
    large
};

struct Resource
{
    ResourceList list;
    const char* name;
    size_t offset;
    int length;

    const void* data() const { return kelvaneResources + offset; }
};

const Resource resources[] = {
#include "index.inc"
};

// Names of the interface pictures in lower case; the table holds no two that differ in case alone.
const Resource* findInterfacePicture (const String& name)
{
    static const auto table = []
    {
        std::unordered_map<std::string, const Resource*> result;

        for (auto& resource : resources)
            if (resource.list == ResourceList::interface)
                result[String (resource.name).toLowerCase().toStdString()] = &resource;

        return result;
    }();

    const auto found = table.find (name.toLowerCase().toStdString());
    return found != table.end() ? found->second : nullptr;
}

int nameHash (const char* name)
{
    uint32_t hash = 0;

    for (; *name != 0; ++name)
        hash = hash * 31 + (uint32_t) (int8_t) *name;

    return (int) hash;
}
}

void getEmbeddedResource (const String& name, const void*& data, int& length)
{
    const auto resource = findInterfacePicture (name);
    data = resource != nullptr ? resource->data() : nullptr;
    length = resource != nullptr ? resource->length : 0;
}

std::unique_ptr<MemoryBlock> getEmbeddedResourceForFileName (const String& fileName)
{
    const auto name = fileName.upToFirstOccurrenceOf (".", false, false)
                          .replaceCharacter (' ', '_')
                          .retainCharacters ("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_0123456789");
    const auto resource = findInterfacePicture (name);
    return resource != nullptr ? std::make_unique<MemoryBlock> (resource->data(), (size_t) resource->length) : nullptr;
}

const void* getLargeEmbeddedResource (const char* name, int& length)
{
    length = 0;

    if (name == nullptr || *name == 0)
        return nullptr;

    for (auto& resource : resources)
    {
        if (resource.list == ResourceList::large && nameHash (resource.name) == nameHash (name))
        {
            length = resource.length;
            return resource.data();
        }
    }

    return nullptr;
}

Image getInterfaceImage (const String& name)
{
    const auto resource = findInterfacePicture (name);
    return resource != nullptr ? ImageCache::getFromMemory (resource->data(), resource->length) : Image();
}

void BuiltInImageRegistry::add (const String& name, const void* data, int length)
{
    entries.push_back ({ name, data, length });
}

void BuiltInImageRegistry::find (const String& name, const void*& data, int& length) const
{
    data = nullptr;
    length = 0;

    for (auto& entry : entries)
    {
        if (entry.name.equalsIgnoreCase (name))
        {
            data = entry.data;
            length = entry.length;
            return;
        }
    }
}

BuiltInImageRegistry& getBuiltInImageRegistry()
{
    static auto registry = []
    {
        BuiltInImageRegistry result;

        for (auto& resource : resources)
            if (resource.list == ResourceList::item)
                result.add (resource.name, resource.data(), resource.length);

        return result;
    }();
    return registry;
}
