#include "framework/widgets/buttons/SxNotifyButton.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/Caption.h"

SxNotifyButton::SxNotifyButton (const String& name, const Image& icon, const String& tooltip)
    : SxMainMenuButton (name, icon, tooltip)
{
    badge = new ImageComponent();
    badge->setImage (getInterfaceImage ("Notify_Number_Circle"), RectanglePlacement::stretchToFit);
    badge->setInterceptsMouseClicks (false, false);
    addChildComponent (badge);
    setRelativeBounds (*badge, "parent.width - 16, parent.height - 16, left + 16, top + 16");

    numberLabel = addCaption (*badge, "numberLabel", "0", "0,0,left+parent.width, top+parent.height");
    numberLabel->setFont (Font (13.0f));
    numberLabel->setMinimumHorizontalScale (0.65f);
    numberLabel->setBorderSize ({});
    numberLabel->setVisible (false);
}

SxNotifyButton::~SxNotifyButton() { badge->deleteAllChildren(); }

void SxNotifyButton::setNumber (int newNumber)
{
    number = jlimit (0, 9, newNumber);
    numberLabel->setText (String (number), dontSendNotification);
    badge->setVisible (number != 0);
    numberLabel->setVisible (number != 0);
    repaint();
}
