#include "appframe/GenericAppComponentStretchableLayoutResizerBar.h"

#include "appframe/GenericAppComponent.h"

void GenericAppComponentStretchableLayoutResizerBar::hasBeenMoved()
{
    if (auto* app = GenericAppComponent::getInstance())
        app->layOutRightColumn();
}
