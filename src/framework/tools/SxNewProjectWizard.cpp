#include "framework/tools/SxNewProjectWizard.h"

#include "framework/widgets/base/SxPaintComponent.h"

SxNewProjectWizard::SxNewProjectWizard (SxNewProjectWizardCallback* callback)
    : wizardCallback (callback)
{
    SxNewProjectWizard::resetPage();
}

SxNewProjectWizard::~SxNewProjectWizard() { deleteAllChildren(); }

void SxNewProjectWizard::resetPage()
{
    sizeMode = 2;
    backgroundColour = { 255, 255, 255, 255 };
    textureName = "sketch00";
    contentPanel = nullptr;
}

void SxNewProjectWizard::buttonClicked (Button* button) { controlChanged (button); }

void SxNewProjectWizard::paintComponent (SxPaintComponent* component, Graphics& g)
{
    if (component->getName() != "underScoreSeperatorComponent")
        return;

    g.setColour (Colour::greyLevel (100 / 255.0f));
    g.fillRect (0, component->getHeight() / 2, component->getWidth(), 1);
}
