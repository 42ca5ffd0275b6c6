#pragma once

#include "framework/core/SxPoint.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/panels/SxPanelComponent.h"

class SxCheckbox;
class SxImageComponent;
class SxImageButton;

/** Tips, one picture at a time, in a modal panel over the main component. Create one with new: it deletes itself when
   it is closed, or soon when it has nothing to show. Unless forced it shows only while the user has not switched it
   off. */
class SxInfoWizardController : public SxPanelComponent, public Button::Listener, public SxControlChangedCallback
{
public:
    SxInfoWizardController (std::vector<Image> pictures, const String& name, bool forced, const String& title,
                            SxPoint pageSize);
    ~SxInfoWizardController() override;

    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;
    bool keyPressed (const KeyPress&) override;

private:
    void showPage (int index);
    void close();

    const std::vector<Image> pictures;
    const String settingName;
    int page = 0;

    // Children, null when nothing is shown.
    SxImageComponent* pictureView = nullptr;
    SxImageButton* backButton = nullptr;
    SxImageButton* nextButton = nullptr;
    SxImageButton* closeButton = nullptr;
    SxCheckbox* showAtStartBox = nullptr;
};
