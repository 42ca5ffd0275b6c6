#pragma once

#include "framework/core/Resources.h"
#include "framework/core/SxRgbaPixel.h"
#include "framework/layers/Layer.h"
#include "framework/tools/SxTool.h"

class LayerCallback;
class SxImageButton;
class SxLayoutComponent;
class SxSlider;

// What the add-ons' tools and panels are put together from. A parent owns what is added to it, and the layer hears
// every button and slider, so that all its add-ons do. Bounds are expressions.

/** The layer's own, else the main component's; null without either. */
LayerCallback* findDocumentOf (const Layer&);

/** Makes the tool the application's active one; null switches that off. */
void activateTool (const Layer&, SxTool*);

/** Its option controls fill the area that the tool strip keeps for them. */
Component& getOptionsOf (SxTool&);

/** A tool that shows a picture, and its "_active" form under the mouse and while it is on. */
template <class Tool, class... Arguments>
Tool* createTool (const String& name, const String& picture, const String& tooltip, Arguments... arguments)
{
    const Image lit = getInterfaceImage (picture + "_active");
    auto* tool = new Tool (name, getInterfaceImage (picture), lit, lit, arguments...);
    tool->setTooltip (tooltip);
    return tool;
}

struct ButtonColours
{
    uint32 outline = 0x454545ff, outlinePressed = 0x818181ff, fill = 0xd4c34fff, fillPressed = 0x3b3b3bff;
};

void addTextButton (Component& parent, Layer&, const String& name, const String& caption, const String& tooltip,
                    const String& bounds, ButtonColours = {});

SxImageButton* addPictureButton (Component& parent, Layer&, const String& name, const String& picture,
                                 const String& hoverPicture, const String& tooltip, const String& bounds);

void addResetToolButton (Component& parent, Layer&, const String& tooltip, const String& bounds);

/** Adds "Brushes" to a settings page, and under it a plate with the tools, which it does not own, and a reset button.
    @param lefts  of the tools, then of the button */
void addToolStrip (SxLayoutComponent& page, Layer&, const std::vector<SxTool*>& tools, const std::vector<int>& lefts,
                   const String& resetTooltip);
