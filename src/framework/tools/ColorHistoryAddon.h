#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/core/toolkit.h"

class ColorHistoryChangedCallback;
class SxPropertySet;

/** The colours that the user picked last, most recent first, kept in a file of the product's folder. An entry with
    alpha 0 is empty; there are always at least 27 entries. */
class ColorHistoryAddon
{
public:
    ColorHistoryAddon();

    const std::vector<SxRgbaPixel>& getColours() const { return colours; }

    /** Not owned; null clears. */
    void setChangedCallback (ColorHistoryChangedCallback* newCallback) { callback = newCallback; }
    ColorHistoryChangedCallback* getChangedCallback() const { return callback; }

    /** Nothing when the colour is there already. */
    void addColour (SxRgbaPixel);

    void removeColour (SxRgbaPixel);

    /** Tells nobody. */
    void setColours (std::vector<SxRgbaPixel>);

    void clear();

    void saveToPropertySet (SxPropertySet&) const;
    void loadFromPropertySet (const SxPropertySet&);

    /** Reads the file, when there is one. */
    void loadFile();

private:
    void saveFile() const;
    void tellChange (bool edited);

    std::vector<SxRgbaPixel> colours;
    ColorHistoryChangedCallback* callback = nullptr;
};
