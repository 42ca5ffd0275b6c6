#pragma once

#include "framework/core/SxPlacement.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/base/SxComponent.h"

class DocumentHost;
class SxRoundRectangleButton;

/** Lies over the document view while the user chooses a part of the picture. It deletes itself after Apply or Cancel.
 */
class CropController : public SxComponent, public Button::Listener
{
public:
    /** apply gets the chosen part in pixels of the picture on show, edges included. */
    CropController (DocumentHost&, std::function<void (SxRect)> apply);
    ~CropController() override;

    /** Whole pixels inside the picture. */
    SxRect getArea() const;
    void setArea (const SxRect&);

    void paint (Graphics&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void buttonClicked (Button*) override;

    SxRoundRectangleButton* applyButton;
    SxRoundRectangleButton* cancelButton;

private:
    DocumentHost& view;
    const std::function<void (SxRect)> apply;
    SxPlacement frame;

    SxPlacement frameAtPress;
    SxPoint pressed; // in the picture
    int handle = -1;
};

/** The part of the picture alone, or with hideOutside the whole picture with everything else transparent. */
SxRef<SxImageRgbaBytes> croppedPicture (const SxImageRgbaBytes&, SxRect area, bool hideOutside);
