#pragma once

#include "engine/design/KelvaneDesign.h"

// Sheets of 200 x 100 mm whose sizes and areas are easily worked out by hand.

constexpr double sheetWidth = 200, sheetHeight = 100;

/** A rectangle at a place given in millimetres. */
inline KelvaneDesignItem makeBox (const String& name, Rectangle<float> place)
{
    auto item = makeDesignItem (KelvaneDesignItem::shapeItem, sheetWidth, sheetHeight);
    item.name = name;
    item.placement.center = { place.getCentreX() / (float) sheetWidth, place.getCentreY() / (float) sheetHeight };
    item.placement.scale = { place.getWidth() / (float) sheetWidth, place.getHeight() / (float) sheetHeight };
    item.placement.updateCorners();
    return item;
}

/** A frame 10 mm wide with manual supports. */
inline KelvaneDesign makeSheet (std::vector<KelvaneDesignItem> items = {})
{
    KelvaneDesign design;
    design.widthMM = sheetWidth;
    design.heightMM = sheetHeight;
    design.fullSheet = false;
    auto& sheet = design.textSheet;
    sheet.borderLeftMM = sheet.borderTopMM = sheet.borderRightMM = sheet.borderBottomMM = 10;
    sheet.autoSupports = false;
    design.items = std::move (items);
    return design;
}

/** Where an item lies, in millimetres. */
inline Rectangle<float> getPlace (const KelvaneDesignItem& item)
{
    return item.getOutlineOnSheet (sheetWidth, sheetHeight).getBounds();
}

constexpr auto squareSvg = "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='20' viewBox='0 0 40 20'>"
                           "<rect width='40' height='20'/></svg>";
