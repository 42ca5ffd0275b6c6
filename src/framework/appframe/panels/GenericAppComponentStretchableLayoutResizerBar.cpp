#include "framework/appframe/panels/GenericAppComponentStretchableLayoutResizerBar.h"

#include "framework/appframe/GenericAppComponent.h"

void GenericAppComponentStretchableLayoutResizerBar::hasBeenMoved()
{
    if (auto* app = GenericAppComponent::getInstance())
        app->layOutRightColumn();
}
