#include "framework/widgets/colour/SxColorPicker.h"

#include "framework/core/SxPoint.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/looks/SxSliderLookAndFeel.h"

static DocumentHost* getDocument()
{
    auto* host = AppHost::getInstance();
    return host != nullptr ? host->getDocumentHost() : nullptr;
}

SxColorPicker::SxColorPicker (const String& name, Colour initialColour, Colour border, bool opensPanel)
    : Button (name)
    , panelMode (opensPanel)
    , colour (toPixel (initialColour))
    , borderColour (border)
{
    createSelector (ColourSelector::showColourAtTop | ColourSelector::showSliders | ColourSelector::showColourspace);
    addListener (this);
}

SxColorPicker::~SxColorPicker()
{
    close();

    // A change of the colour may have led here: the selector is then still telling its listeners.
    MessageManager::callAsync ([dying = std::shared_ptr<Component> (selector.getComponent())] {});
}

void SxColorPicker::createSelector (int flags)
{
    auto shown = selector != nullptr ? selector->getCurrentColour() : Colours::white;
    close();
    selector.deleteAndZero();
    selector = new SxColorSelector (flags);
    selector->setLookAndFeel (getSliderLookAndFeel());
    selector->setCurrentColour (shown, dontSendNotification);
}

void SxColorPicker::setColour (SxRgbaPixel newColour)
{
    if (! active)
        return;

    colour = newColour;
    selector->setCurrentColour (toColour (newColour), dontSendNotification);
    repaint();
}

SxRgbaPixel SxColorPicker::getColour() const { return toPixel (selector->getCurrentColour()); }

void SxColorPicker::setActive (bool shouldBeActive)
{
    active = shouldBeActive;
    repaint();
}

void SxColorPicker::setLiveUpdates (bool shouldReportEveryChange) { live = shouldReportEveryChange; }

void SxColorPicker::setShowAlpha (bool shouldShowAlpha)
{
    if (showsAlpha == shouldShowAlpha)
        return;

    showsAlpha = shouldShowAlpha;
    createSelector (ColourSelector::showColourAtTop | ColourSelector::showSliders | ColourSelector::showColourspace
                    | (showsAlpha ? ColourSelector::showAlphaChannel : 0));
    repaint();
}

void SxColorPicker::updateComponent()
{
    if (model != nullptr)
        setColour (*model);
}

void SxColorPicker::report()
{
    auto picked = getColour();

    if (! showsAlpha)
        picked.alpha = 255;

    if (callback != nullptr)
        callback->colourChanged (this, picked);
}

void SxColorPicker::changeListenerCallback (ChangeBroadcaster*)
{
    if (! active)
        return;

    waitForPreview();
    colour = getColour();
    repaint();

    if (model != nullptr)
        *model = colour;

    if (live)
        report(); // may delete this
}

void SxColorPicker::buttonClicked (Button* button)
{
    if (button == this)
    {
        if (active && doneButton == nullptr)
            open();

        return;
    }

    close();
    report();
}

void SxColorPicker::open()
{
    close();

    if (reportOnOpen)
    {
        const SafePointer<Component> self (this);
        colour = getColour();
        repaint();
        report();

        if (self == nullptr)
            return;
    }

    selector->addChangeListener (this);

    if (panelMode)
    {
        openPanel();
        return;
    }

    selector->setBounds (0, 0, 300, 300);
    openBox (*selector, SxCallOutBox::findParentFor (*this));
    callOutBox->documentPassThrough = true;

    if (auto* document = getDocument())
        document->setMouseIntercept (this);
}

void SxColorPicker::openBox (Component& content, Component* parent)
{
    callOutBox = new SxCallOutBox (content, parent->getLocalArea (this, getLocalBounds()), parent, false);
    callOutBox->closeListener = this;
    callOutBox->beginModal();
}

void SxColorPicker::openPanel()
{
    auto* host = AppHost::getInstance();
    auto* main =
        host != nullptr && host->getMainComponent() != nullptr ? host->getMainComponent() : getTopLevelComponent();
    const auto fillsWindow = main->getWidth() <= 320;

    panel = new SxDialogPanelComponent;
    panel->setBounds (fillsWindow ? main->getLocalBounds() : Rectangle<int> (320, 405));
    panel->setTitle ("Select Color");
    panel->buildFrame();
    panel->addAndMakeVisible (*selector);
    setRelativeBounds (*selector, fillsWindow ? "15, 45, left + parent.width - 30, top + parent.height - 140"
                                              : "15, 45, left + parent.width - 30, top + parent.height - 85");

    doneButton = addDialogButton (*panel, "sxAlertDoneButton", "doneLabel", "Done", true);
    setRelativeBounds (*doneButton, "(parent.width / 2) - (width / 2), parent.height - 31 - 36, left + 97, top + 31");
    doneButton->addListener (this);
    doneButton->setVisible (fillsWindow);

    if (! fillsWindow)
    {
        openBox (*panel, main);
        return;
    }

    main->addAndMakeVisible (*panel);
    panel->addKeyListener (this);
    panel->setWantsKeyboardFocus (true);
    panel->grabKeyboardFocus();
}

void SxColorPicker::close()
{
    auto* document = getDocument();

    if (document != nullptr && document->getMouseIntercept() == this)
        document->setMouseIntercept (nullptr);

    if (selector != nullptr)
    {
        selector->removeChangeListener (this);
        selector->setPositioner (nullptr);

        if (auto* parent = selector->getParentComponent())
            parent->removeChildComponent (selector);
    }

    if (callOutBox != nullptr)
    {
        callOutBox->closeListener = nullptr;
        callOutBox->closed = true;
        callOutBox->endModal();
        callOutBox.deleteAndZero();
    }

    panel.deleteAndZero();
}

// The call-out box closed.
void SxColorPicker::controlChanged (Component* control)
{
    if (control != callOutBox.getComponent())
        return;

    close();
    report();
}

bool SxColorPicker::keyPressed (const KeyPress& key, Component*)
{
    if (key != KeyPress::escapeKey || doneButton == nullptr)
        return false;

    buttonClicked (doneButton);
    return true;
}

// Picks the colour under the pointer while the selector is open beside the document.
void SxColorPicker::documentMouseUp (const MouseEvent& e)
{
    auto* document = getDocument();

    if (document == nullptr)
        return;

    const SafePointer<Component> self (this);
    const SxPoint position (e.position.x, e.position.y);
    const auto picked = document->pickColourAt (position);
    const auto inImage = document->viewToImage (position);
    const auto* image = AppHost::getInstance()->getFlattenedImage();

    if (picked.alpha != 0)
    {
        selector->setCurrentColour (toColour (picked), dontSendNotification);
        changeListenerCallback (selector);
    }

    if (self == nullptr)
        return;

    if ((image == nullptr || ! image->contains ((int) std::floor (inImage.x), (int) std::floor (inImage.y)))
        && callOutBox != nullptr)
        callOutBox->mouseUpAttemptWhenModal();
}

void SxColorPicker::paintButton (Graphics& g, bool mouseOver, bool mouseDown)
{
    const auto area = getLocalBounds();
    const auto fill = toColour (colour).withAlpha (showsAlpha ? colour.alpha : (uint8) 255);

    if (showsAlpha && colour.alpha == 0)
        g.fillCheckerBoard (area.toFloat(), 2.0f, 2.0f, Colours::white, Colours::black);
    else
        g.fillAll (active ? fill : Colour (0xFF696969));

    if (mouseDown || mouseOver)
        g.fillAll (mouseDown ? Colour::greyLevel (0.2f).withAlpha (0.35f) : Colours::white.withAlpha (0.35f));

    if (borderColour != Colours::black)
    {
        g.setColour (Colours::black);
        g.drawRect (area.reduced (1));
    }

    g.setColour (borderColour);
    g.drawRect (area);

    if (! isEnabled())
        g.fillAll (Colour (Palette::panel).withAlpha (0.6f));
}

void takePickedColour (SxComponent& row, SxRgbaPixel& model, SxRgbaPixel colour, SxColorPickerCallback* listener)
{
    if (model == colour)
        return;

    const Component::SafePointer<Component> self (&row);
    waitForPreview();
    model = colour;

    if (listener != nullptr)
        listener->colourChanged (&row, colour);

    if (self != nullptr)
        row.updateComponent();
}
