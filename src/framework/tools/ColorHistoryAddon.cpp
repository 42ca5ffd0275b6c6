#include "framework/tools/ColorHistoryAddon.h"

#include "framework/core/ProductFolder.h"
#include "framework/core/SxPropertySet.h"
#include "framework/widgets/colour/ColorHistoryChangedCallback.h"

static constexpr size_t capacity = 27;

static File historyFile() { return getProductFolder().getChildFile ("ColorHistory.plist"); }

ColorHistoryAddon::ColorHistoryAddon()
    : colours (capacity + 1)
{
}

void ColorHistoryAddon::addColour (SxRgbaPixel colour)
{
    if (std::find (colours.begin(), colours.end(), colour) != colours.end())
        return;

    colours.insert (colours.begin(), colour);
    colours.resize (capacity);
    saveFile();
    tellChange (true);
}

void ColorHistoryAddon::removeColour (SxRgbaPixel colour)
{
    const auto entry = std::find (colours.begin(), colours.end(), colour);

    if (entry == colours.end())
        return;

    colours.erase (entry);
    colours.emplace_back();
    saveFile();
    tellChange (true);
}

void ColorHistoryAddon::setColours (std::vector<SxRgbaPixel> newColours)
{
    colours = std::move (newColours);
    colours.resize (std::max (colours.size(), capacity));
    saveFile();
}

void ColorHistoryAddon::clear()
{
    colours.assign (capacity + 1, {});
    saveFile();
    tellChange (true);
}

void ColorHistoryAddon::tellChange (bool edited)
{
    if (callback != nullptr)
        callback->colorHistoryChanged (colours, edited);
}

void ColorHistoryAddon::saveToPropertySet (SxPropertySet& set) const
{
    set.setIntValue ("totalColors", (int) colours.size());

    for (size_t i = 0; i < colours.size(); ++i)
    {
        const String number ((int) i);
        set.setIntValue ("ColorRed" + number, colours[i].red);
        set.setIntValue ("ColorGreen" + number, colours[i].green);
        set.setIntValue ("ColorBlue" + number, colours[i].blue);
        set.setIntValue ("ColorAlpha" + number, colours[i].alpha);
    }
}

void ColorHistoryAddon::loadFromPropertySet (const SxPropertySet& set)
{
    colours.clear();

    for (int i = 0; i < jlimit (0, (int) capacity + 1, set.getIntValue ("totalColors")); ++i)
    {
        const auto channel = [&] (const char* key)
        { return (uint8) jlimit (0, 255, set.getIntValue (key + String (i))); };

        colours.push_back (
            { channel ("ColorAlpha"), channel ("ColorRed"), channel ("ColorGreen"), channel ("ColorBlue") });
    }

    colours.resize (std::max (colours.size(), capacity));
    tellChange (false);
}

void ColorHistoryAddon::loadFile()
{
    if (const auto file = historyFile(); file.existsAsFile())
        loadFromPropertySet (SxPropertySet::loadFromFile (file));
}

void ColorHistoryAddon::saveFile() const
{
    const auto file = historyFile();
    SxPropertySet set;
    saveToPropertySet (set);

    if (file.getParentDirectory().createDirectory())
        set.saveToFile (file, false);
}
