#include "dormant/controls/sliders/OffsetControlPopupDisplayComponent.h"

OffsetControlPopupDisplayComponent::OffsetControlPopupDisplayComponent (Component& control, Component* parent)
    : owner (control)
{
    setAlwaysOnTop (true);

    if (parent != nullptr)
        parent->addChildComponent (this);
    else
        addToDesktop (ComponentPeer::windowIsTemporary | ComponentPeer::windowIgnoresKeyPresses
                      | ComponentPeer::windowIgnoresMouseClicks);
}

void OffsetControlPopupDisplayComponent::showText (const String& newText)
{
    text = newText;
    setPosition (&owner);
    setVisible (true);
    repaint();
}

void OffsetControlPopupDisplayComponent::getContentSize (int& width, int& height)
{
    width = font.getStringWidth (text) + 18;
    height = (int) (font.getHeight() * 1.6f);
}

void OffsetControlPopupDisplayComponent::paintContent (Graphics& g, int width, int height)
{
    g.setFont (font);
    g.setColour (findColour (TooltipWindow::textColourId, true));
    g.drawFittedText (text, 0, 0, width, height, Justification::centred, 1, 0.7f);
}
