#include "framework/widgets/pictures/SxActivityContainer.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/ActivityIndicator.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxActivityContainer::SxActivityContainer()
{
    setSize (236, 169);

    auto* ground = new SxImageComponent();
    ground->setImage (getInterfaceImage ("activity-window2"), RectanglePlacement::stretchToFit);
    addAndMakeVisible (ground);
    setRelativeBounds (*ground, "0, 0, left + parent.width, top + parent.height");

    titleLabel = new Label ("SxActivityContainerTitleLabel", {});
    titleLabel->setColour (Label::textColourId, Colour (Palette::text));
    titleLabel->setJustificationType (Justification::centred);
    titleLabel->setSize (300, 23);
    addAndMakeVisible (titleLabel);
    titleLabel->setCentreRelative (0.5f, 0.8f);

    spinner = new ActivityIndicator();
    addAndMakeVisible (spinner);
    spinner->setBounds (65, 15, 100, 100);
}

SxActivityContainer::~SxActivityContainer() { deleteAllChildren(); }

void SxActivityContainer::setText (const String& text) { titleLabel->setText (text, sendNotification); }
void SxActivityContainer::startSpinner() { spinner->start(); }
void SxActivityContainer::stopSpinner() { spinner->stop(); }
void SxActivityContainer::setSpinnerStyle (int style) { spinner->setStyle (style); }
void SxActivityContainer::hideSpinner() { spinner->setVisible (false); }
void SxActivityContainer::showSpinner() { spinner->setVisible (true); }
