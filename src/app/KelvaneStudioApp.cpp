#include "app/KelvaneStudioApp.h"

#include "app/KelvaneStudioAppComponent.h"
#include "vectorize/KelvaneVectorizer.h"

KelvaneStudioApp::KelvaneStudioApp() { connectPictureTracer(); }

GenericAppComponent* KelvaneStudioApp::getMainComponent()
{
    if (component == nullptr)
        component = new KelvaneStudioAppComponent();

    return component;
}

ApplicationCommandTarget* KelvaneStudioApp::getNextCommandTarget() { return component; }
