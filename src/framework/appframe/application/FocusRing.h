#pragma once

#include "framework/core/toolkit.h"

/** A thin ring around what can be seen of a control. It lies on top in the control's window and follows the control. */
class FocusRing : public Component, private ComponentMovementWatcher
{
public:
    explicit FocusRing (Component& control);

    void paint (Graphics&) override;

private:
    void follow();
    void componentMovedOrResized (bool, bool) override { follow(); }
    void componentVisibilityChanged() override { follow(); }
    void componentPeerChanged() override { follow(); }
};
