#include "framework/services/ShareListParts.h"

#include "framework/core/ReplaceFile.h"
#include "framework/core/Resources.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"
#include "framework/services/MakerWeb.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxImageComponent.h"

static File getIconFile (const String& bundleID)
{
    const bool isUsable = asFileIdentifier (bundleID).isNotEmpty();
    return isUsable ? getServiceFolder ("RecommendedApps").getChildFile (bundleID + ".png") : File();
}

std::unique_ptr<SxScroller> makeShareScroller (const String& name)
{
    auto scroller = std::make_unique<SxScroller> (name);
    scroller->setComponentID ("scrollerComponent");
    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (10);
    scroller->dragScrollsHorizontally = false;
    return scroller;
}

void addShareLabel (Component& parent, const String& text, float fontHeight, Rectangle<int> bounds)
{
    auto* label = new Label ("SxShareDialogButtonLabel", text);
    label->setFont (Font (fontHeight));
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (Justification::left);
    label->setInterceptsMouseClicks (false, false);
    label->setBounds (bounds);
    parent.addAndMakeVisible (label);
}

void addSharePicture (Component& parent, const Image& picture, Rectangle<int> bounds)
{
    auto* view = new SxImageComponent();
    view->setImage (picture, RectanglePlacement::stretchToFit);
    view->setInterceptsMouseClicks (false, false);
    view->setBounds (bounds);
    parent.addAndMakeVisible (view);
}

void addShareDivider (Component& parent, int x, int y, int width)
{
    const auto picture = getInterfaceImage ("breaker-bar_share");
    addSharePicture (parent, picture, { x, y, width, jmax (1, picture.getHeight() / 2) });
}

Button& addShareHighlight (Component& parent, Rectangle<int> bounds, int id, Button::Listener& listener)
{
    const auto highlight = getInterfaceImage ("ShareTableButton_Down");

    auto* button = new SxImageButton (String (id));
    button->setImages (false, true, false, highlight, 0.0f, {}, highlight, 0.9f, {}, highlight, 1.0f, {});
    button->setBounds (bounds);
    button->addListener (&listener);
    parent.addAndMakeVisible (button);
    return *button;
}

void addShareRow (Component& parent, Rectangle<int> bounds, const String& title, const Image& icon, int id,
                  Button::Listener& listener)
{
    const Rectangle<int> iconArea (5, 2, bounds.getHeight() - 4, bounds.getHeight() - 4);

    auto& row = addShareHighlight (parent, bounds, id, listener);
    addSharePicture (row, icon, iconArea);
    addShareLabel (row, title, 14.0f, { iconArea.getRight() + 3, 7, 190, 20 });
}

Image readCachedAppIcon (const String& bundleID)
{
    const auto file = getIconFile (bundleID);
    return file.existsAsFile() ? decodeImage (file) : Image();
}

void cacheAppIcon (const String& bundleID, const Image& icon)
{
    const auto file = getIconFile (bundleID);

    if (icon.isValid() && file != File() && file.getParentDirectory().createDirectory())
        replaceFile (file, [&] (OutputStream& out) { return encodePng (icon, out); });
}
