#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/fields/SxComboBox.h"

/** A caption with a drop-down list that fills the rest of the row. The owner is told with that list, which bears the
    row's name. */
class SxLabelComboBox : public SxComponent, public ComboBox::Listener
{
public:
    /** @param maximumMenuHeight  as SxComboBox takes it */
    SxLabelComboBox (const String& name, const String& caption, ComboBox::Listener* owner, int maximumMenuHeight);

    virtual void addItem (const String& text, int itemId) { comboBox->addItem (text, itemId); }
    virtual void setSelectedId (int itemId) { comboBox->setSelectedId (itemId, sendNotification); }
    virtual int getSelectedId() { return comboBox->getSelectedId(); }

    void comboBoxChanged (ComboBox*) override;

    SxComboBox* comboBox; /**< child */

private:
    ComboBox::Listener* owner; /**< not owned, may be null */
};
