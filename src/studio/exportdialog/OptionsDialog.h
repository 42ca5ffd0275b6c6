#pragma once

#include "framework/widgets/panels/SxRoundedComponent.h"

class KelvaneDimensionSlider;
class SxLabelSegmentController;

/** What the export dialog and the picture dialog share: a panel over the middle of its parent, with a footer for two
    buttons, that Return accepts and Escape cancels. Its controls are members of the derived class. */
class OptionsDialog : public SxRoundedComponent, protected KeyListener
{
public:
    virtual void centreOverParent();

    bool keyPressed (const KeyPress&) override;

protected:
    static constexpr int shadowWidth = 30, footerBand = 54;

    explicit OptionsDialog (const String& name);

    virtual void accept() = 0;
    virtual void cancel() = 0;

    /** Of a list, segment or check box that has the dialog as its key listener: Return accepts there, too. */
    bool keyPressed (const KeyPress&, Component*) override;

    struct Segment
    {
        const char *caption, *tooltip;
    };

    void setUpSegments (SxLabelSegmentController&, int width, std::initializer_list<Segment>);

    static void setUpLabel (Label&, const char* name, const String& text, Justification);
    static void setUpSlider (KelvaneDimensionSlider&, Range<double>, double step, const char* suffix, double value,
                             const char* tooltip);

    /** Dims a control that cannot be used. */
    static void setUsable (Component&, bool isUsable);

    /** The height of the label's text in lines of that width. */
    static int measureText (const Label&, float width);
};
