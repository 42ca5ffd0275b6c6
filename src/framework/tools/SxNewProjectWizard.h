#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/base/SxPaintComponentCallback.h"
#include "framework/widgets/base/SxUpdateComponent.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxColorPickerStandAlone;
class SxNewProjectImageSizeButton;
class SxNewProjectWizardCallback;
class SxPaintComponent;
class SxRoundedComponent;

/** The page on which a user starts a project. A product fills it and decides what its controls do: all of them report
   to controlChanged. */
class SxNewProjectWizard : public Component,
                           public SxUpdateComponent,
                           public Button::Listener,
                           public SxControlChangedCallback,
                           public SxColorPickerCallback,
                           public SxPaintComponentCallback
{
public:
    explicit SxNewProjectWizard (SxNewProjectWizardCallback*);
    ~SxNewProjectWizard() override;

    /** Back to a wide white page without content. */
    virtual void resetPage();

    virtual bool isWizardShowing() { return isVisible(); }
    virtual void showWizard() { setVisible (true); }
    virtual void hideWizard() { setVisible (false); }

    void controlChanged (Component*) override {}
    void buttonClicked (Button*) override;
    void colourChanged (Component* source, SxRgbaPixel) override { controlChanged (source); }

    /** Draws the separator. */
    void paintComponent (SxPaintComponent*, Graphics&) override;

protected:
    SxNewProjectWizardCallback* const wizardCallback;
    bool built = false;
    int sizeMode = 2;
    SxRgbaPixel backgroundColour;
    String textureName;
    SxRoundedComponent* contentPanel = nullptr; // a child, as are the others
    SxPaintComponent* separator = nullptr;
    SxColorPickerStandAlone* colourPicker = nullptr;
    std::array<SxNewProjectImageSizeButton*, 4> sizeButtons {};
};
