#pragma once

#include "framework/tools/SxNewProjectWizard.h"
#include "studio/app/KelvaneSizeEditor.h"

class KelvaneStudioAppComponent;

/** The page that starts a project: background colour, canvas size, or an existing project instead. It is made once and
    remembers what was chosen, also from one run of the program to the next. */
class KelvaneProjectWizard : public SxNewProjectWizard, public FileDragAndDropTarget
{
public:
    explicit KelvaneProjectWizard (KelvaneStudioAppComponent&);
    ~KelvaneProjectWizard() override;

    bool isWizardShowing() override;
    void showWizard() override;
    void hideWizard() override;

    /** The new project will begin with this picture. Forgotten when the wizard is shown again. */
    void setPicture (const File&);

    void controlChanged (Component*) override;
    bool keyPressed (const KeyPress&) override;
    bool isInterestedInFileDrag (const StringArray& files) override;
    void filesDropped (const StringArray& files, int x, int y) override;
    void focusGained (FocusChangeType) override { sizeEditor.focusWidthField(); }
    void resized() override;

private:
    void buildPanel();
    void addTexts();
    void addButtons();
    void addIcon (Component& parent, const String& picture, int x, int y);
    void selectSizeMode (int mode);
    void showSizeMode (int mode);
    void saveSettings();
    void startProject();

    KelvaneStudioAppComponent& owner;
    KelvaneSizeEditor sizeEditor;
    Label messageLabel;
    Component* hint = nullptr;   // child of the panel
    Label* startLabel = nullptr; // child of the hint
    File picture;
};
