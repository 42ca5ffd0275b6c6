#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** A text button of any width: two end pictures and a stretched middle. A styled one has the accent look while it
    is enabled. */
class SxThreeImageButton : public Button, public SxUpdateComponent
{
public:
    SxThreeImageButton (const String& name, const String& caption, bool styled);
    ~SxThreeImageButton() override;

    void enablementChanged() override;
    void paintButton (Graphics&, bool over, bool down) override;

    /** null without a caption */
    virtual Label* getCaptionLabel();

private:
    struct Look
    {
        Image left, centre, right;
    };

    void loadPictures();

    Look normalLook, activeLook;
    bool styled;
    String captionText;
    Label* captionLabel = nullptr; /**< child */
};
