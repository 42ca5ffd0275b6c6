#pragma once

#include "studio/editor/KelvaneDesignEditor.h"
#include "studio/editor/canvas/LoopShapes.h"

/** Shows a captured shape and saves it under a name among the user's own shapes. */
class KelvaneDesignEditor::CaptureDialog : public SxRoundedComponent
{
public:
    static constexpr const char* busyMessage = "Wait for the current import to finish before capturing a shape.";

    CaptureDialog (KelvaneDesignEditor&, const CapturedShape&, const String& suggestedName);

    void save();

    void paint (Graphics&) override;
    void focusGained (FocusChangeType) override { nameField->grabKeyboardFocus(); }
    bool keyPressed (const KeyPress&) override;

private:
    Label* addLabel (const String& name, const String& text, Rectangle<int> bounds);
    void addButton (const String& name, const String& caption, bool styled, int x, std::function<void()> clicked);
    String describeSize() const;

    KelvaneDesignEditor& editor;
    const CapturedShape shape;
    TextEditor* nameField; // child
};
