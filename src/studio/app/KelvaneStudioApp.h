#pragma once

#include "framework/appframe/application/GenericApplication.h"

class KelvaneStudioAppComponent;

class KelvaneStudioApp : public GenericApplication
{
public:
    KelvaneStudioApp();

    const String getApplicationName() override { return "Tamso Kelvane Studio"; }
    GenericAppComponent* getMainComponent() override;
    ApplicationCommandTarget* getNextCommandTarget() override;

private:
    Component::SafePointer<KelvaneStudioAppComponent> component;
};
