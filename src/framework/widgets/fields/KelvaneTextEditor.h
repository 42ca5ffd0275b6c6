#pragma once

#include "framework/widgets/looks/SxScrollerLookAndFeel.h"

/** The product's text field. */
class KelvaneTextEditor : public TextEditor
{
public:
    explicit KelvaneTextEditor (const String& name = {});
    ~KelvaneTextEditor() override;

    void addPopupMenuItems (PopupMenu&, const MouseEvent*) override;

private:
    SxScrollerLookAndFeel look;
};
