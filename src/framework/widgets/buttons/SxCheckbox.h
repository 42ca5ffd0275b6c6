#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxCheckboxImageButton;

/** A box with a caption. A click toggles it and tells the owner; setChecked is silent. */
class SxCheckbox : public SxComponent, public Button::Listener
{
public:
    SxCheckbox (const String& name, const String& caption, SxControlChangedCallback* owner);
    ~SxCheckbox() override;

    bool isChecked() const;
    void setChecked (bool);

    /** Gives the check box the width that its caption needs at its height. */
    void sizeToCaption();

    void buttonClicked (Button*) override;

    /** Owners may replace both; the new ones show at the next setChecked. */
    Image uncheckedImage, checkedImage;
    SxCheckboxImageButton* boxButton;        /**< child */
    SxControlChangedCallback* checkboxOwner; /**< not owned, may be null */
    Label* captionLabel;                     /**< child */
};

/** A copy of a check box picture in the accent colour: an outline for an empty box, a full ground under the tick of a
    checked one. */
Image tintCheckboxImage (const Image& picture, bool checked);
