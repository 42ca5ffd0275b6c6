#pragma once

#include "framework/widgets/panels/SxSlideInComponent.h"

/** A slide-in panel beside which the user goes on working in the document view. */
class SxSlideInComponentDocumentActive : public SxSlideInComponent
{
public:
    using SxSlideInComponent::SxSlideInComponent;

    bool canModalEventBeSentToComponent (const Component* target) override;
};
