#include "studio/app/KelvaneStudioApp.h"

#include "engine/vectorize/KelvaneVectorizer.h"
#include "studio/app/KelvaneStudioAppComponent.h"

KelvaneStudioApp::KelvaneStudioApp() { connectPictureTracer(); }

GenericAppComponent* KelvaneStudioApp::getMainComponent()
{
    if (component == nullptr)
        component = new KelvaneStudioAppComponent();

    return component;
}

ApplicationCommandTarget* KelvaneStudioApp::getNextCommandTarget() { return component; }
