#include "framework/appframe/files/SettingsFile.h"

#include "framework/core/OutsideText.h"
#include "framework/core/ReplaceFile.h"
#include "framework/platform/ParentProcess.h"
#include "framework/widgets/host/LaunchKind.h"

namespace
{
File getSettingsFile (const String& productName)
{
    return File::getSpecialLocation (File::userApplicationDataDirectory)
        .getChildFile (productName)
        .getChildFile (productName + ".settings");
}

/** The toolkit parses the file by itself, so it gets to see only what the guarded parser has written out again. */
bool makeSafeToParse (const File& file)
{
    if (! file.existsAsFile())
        return true;

    const auto text = file.loadFileAsString();
    const auto xml = parseXmlText (text);

    if (xml == nullptr)
        return file.moveFileTo (file.withFileExtension ("damaged"));

    const auto plain = xml->toString();
    return plain == text || replaceFile (file, plain.toRawUTF8(), plain.getNumBytesAsUTF8());
}
}

std::unique_ptr<PropertiesFile> openSettingsFile (const String& productName)
{
    PropertiesFile::Options options;
    options.storageFormat = PropertiesFile::storeAsXML;
    options.millisecondsBeforeSaving = 2000;

    if (const auto file = getSettingsFile (productName); makeSafeToParse (file))
        return std::make_unique<PropertiesFile> (file, options);

    // Nothing can be written there.
    auto unsaved = std::make_unique<PropertiesFile> (File(), options);
    unsaved->addAllPropertiesFrom (readSettingsFile (productName));
    return unsaved;
}

PropertySet readSettingsFile (const String& productName)
{
    PropertySet settings;

    if (const auto xml = parseXmlText (getSettingsFile (productName).loadFileAsString()))
        settings.restoreFromXml (*xml);

    return settings;
}

int findLaunchKind (const PropertySet& settings)
{
    const auto hosts = settings.getValue ("pluginHosts");
    const auto parent = hosts.isEmpty() ? String() : getParentProcessName();

    for (auto& host : StringArray::fromTokens (hosts, ";", {}))
        if (host.upToLastOccurrenceOf ("=", false, false).trim().equalsIgnoreCase (parent) && parent.isNotEmpty())
            return host.fromLastOccurrenceOf ("=", false, false).getIntValue();

    return LaunchKind::plain;
}
