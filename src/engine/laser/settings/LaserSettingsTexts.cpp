#include "engine/laser/settings/LaserSettingsTexts.h"

#include "engine/laser/settings/SettingsXml.h"
#include "framework/core/OutsideText.h"

using namespace SettingsXml;

namespace
{
constexpr int setupVersion = 3; // the first without automatic scaling

KelvaneLaserOperation readOperation (const XmlElement& element)
{
    KelvaneLaserOperation operation;
    operation.item = getText (element, "item");
    operation.mode = getWholeNumber (element, "mode", operation.mode, operation.cut, operation.fillEngrave);
    operation.allArtwork = getFlag (element, "allArtwork", operation.allArtwork);
    operation.enabled = getFlag (element, "enabled", operation.enabled);
    operation.engraveOnly = getFlag (element, "engraveOnly", operation.engraveOnly);
    operation.speed = getText (element, "speed");
    operation.power = getText (element, "power");
    operation.passes = getText (element, "passes", operation.passes);
    operation.interval = getText (element, "interval", operation.interval);
    return operation;
}

void writeOperation (const KelvaneLaserOperation& operation, XmlElement& element)
{
    element.setAttribute ("item", operation.item);
    element.setAttribute ("mode", operation.mode);
    element.setAttribute ("allArtwork", (int) operation.allArtwork);
    element.setAttribute ("enabled", (int) operation.enabled);
    element.setAttribute ("engraveOnly", (int) operation.engraveOnly);
    element.setAttribute ("speed", operation.speed);
    element.setAttribute ("power", operation.power);
    element.setAttribute ("passes", operation.passes);
    element.setAttribute ("interval", operation.interval);
}

KelvaneLaserSheetSetup readSheet (const XmlElement& element, int version)
{
    KelvaneLaserSheetSetup setup;
    setup.id = getText (element, "id");
    setup.scalePercent = getText (element, "scalePercent", setup.scalePercent);
    setup.enabled = getFlag (element, "enabled", setup.enabled);
    setup.simple = getFlag (element, "simple", setup.simple);
    setup.engraveWithCut = getFlag (element, "engraveWithCut", setup.engraveWithCut);
    setup.autoScale = version < setupVersion && getFlag (element, "autoScale", true);

    for (auto* child : element.getChildIterator())
        if (isNamed (*child, "Operation"))
            setup.operations.push_back (readOperation (*child));

    return setup;
}
}

std::vector<KelvaneLaserSheetSetup> readLaserSetup (const String& text)
{
    const auto root = parse (text, "LaserSetup");

    if (root == nullptr)
        return {};

    const auto version = getWholeNumber (*root, "version", 1, 0, setupVersion);
    std::vector<KelvaneLaserSheetSetup> setups;

    for (auto* child : root->getChildIterator())
        if (isNamed (*child, "Sheet"))
            setups.push_back (readSheet (*child, version));

    return setups;
}

String writeLaserSetup (const std::vector<KelvaneLaserSheetSetup>& setups)
{
    XmlElement root ("LaserSetup");
    root.setAttribute ("version", setupVersion);

    for (auto& setup : setups)
    {
        auto& sheet = *root.createNewChildElement ("Sheet");
        sheet.setAttribute ("scalePercent", setup.scalePercent);
        sheet.setAttribute ("id", setup.id);
        sheet.setAttribute ("enabled", (int) setup.enabled);
        sheet.setAttribute ("simple", (int) setup.simple);
        sheet.setAttribute ("engraveWithCut", (int) setup.engraveWithCut);

        for (auto& operation : setup.operations)
            writeOperation (operation, *sheet.createNewChildElement ("Operation"));
    }

    return SettingsXml::write (root);
}

LaserDeviceSettings readLaserDeviceText (const String& text)
{
    LaserDeviceSettings device;

    if (const auto root = parseXmlText (text))
    {
        device.profile = getWholeNumber (*root, "profile", device.profile, device.falconA1C, device.genericGrbl);
        device.connection = getWholeNumber (*root, "connection", device.connection, LaserConnection::usbSerial,
                                            LaserConnection::falconHttp);
        device.endpoint = getText (*root, "endpoint");
        device.width = getText (*root, "width", device.width);
        device.height = getText (*root, "height", device.height);
    }

    return device;
}

String writeLaserDeviceText (const LaserDeviceSettings& device)
{
    XmlElement root ("LaserDevice");
    root.setAttribute ("profile", device.profile);
    root.setAttribute ("connection", device.connection);
    root.setAttribute ("endpoint", device.endpoint);
    root.setAttribute ("width", device.width);
    root.setAttribute ("height", device.height);
    return SettingsXml::write (root);
}
