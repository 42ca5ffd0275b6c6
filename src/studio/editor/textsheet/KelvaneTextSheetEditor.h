#pragma once

#include "engine/design/KelvaneDocument.h"
#include "framework/core/NewestRequestWorker.h"
#include "framework/widgets/panels/SxRoundedComponent.h"
#include "studio/editor/textsheet/TextSheetHistory.h"

class KelvaneSupportCombo;
class SxComboBox;
class SxScroller;

/** A full-window editor for a sheet of lettering: text and type in a column on the left, openings and bridges on a
    canvas. A worker builds the sheet after every change. No command of the program opens it. */
class KelvaneTextSheetEditor : public SxRoundedComponent, private Timer
{
public:
    using ApplyCallback = std::function<void (const KelvaneTextDesign&)>;

    /** @param closed  called whenever the edit ends, after `apply`; the owner hides the editor there */
    KelvaneTextSheetEditor (ApplyCallback apply, std::function<void()> closed);
    ~KelvaneTextSheetEditor() override;

    /** Starts an edit. The picture, which may be null, is drawn under the sheet. */
    void setDesign (const KelvaneTextDesign&, const KelvaneDocument&, Colour material, const Image& picture);

    const KelvaneTextDesign& getDesign() const { return design; }
    const KelvaneSheetResult& getResult() const { return result; }

    void paint (Graphics&) override;
    void resized() override;
    void parentSizeChanged() override;
    bool keyPressed (const KeyPress&) override;

private:
    class Canvas;

    /** The ids of the tool box. */
    enum class Tool
    {
        moveText = 1,
        rectangleOpening,
        ellipseOpening,
        addBridge,
        edit
    };

    struct BuildRequest
    {
        Path placedText;
        KelvaneTextSheet sheet;
        double widthMM, heightMM;
    };

    using Worker = NewestRequestWorker<BuildRequest, KelvaneSheetResult>;

    // Controls
    void addInspector();
    void addWindowControls();
    SxComboBox* addBox (Component& parent, const char* name, const StringArray& choices, bool fontPreview = false);
    Slider* addSlider (const char* name, const char* caption, Range<double>, double step, const char* suffix,
                       std::function<void (double)> change);
    Label* addLabel (const char* name, Colour);
    Button* addButton (const char* name, const char* caption, std::function<void()> clicked);
    void layOutInspector();
    void refreshControls();
    void refreshButtons();
    void refreshHelp();
    Tool getTool() const;

    // Edits
    void chooseType (bool laysOutAnew);
    void chooseSupports (int choiceId);
    void changeGoesOn();
    void clearSelection();
    void removeSelected();
    bool makeBridgeEditable();
    void pushHistory();
    void stepHistory (int delta);
    void close (bool apply);

    // Building
    void dropBuild();
    void requestBuild (bool recordHistory);
    void showBridgeDragStatus();
    void timerCallback() override;
    void waitForBridges();
    void takeResult();

    /** The result is that of the design as it is, and can be applied. */
    bool hasCurrentResult() const { return resultIsCurrent && result.isUsable(); }
    void setResultIsCurrent (bool);
    String describeResult() const;

    const ApplyCallback applyCallback;
    const std::function<void()> closeCallback;

    KelvaneTextDesign design;
    KelvaneDocument document;
    KelvaneSheetResult result; // of the last build
    bool resultIsCurrent = false;
    Image picture;
    Colour colour;
    int selectedOpening = -1, selectedBridge = -1; // bridges as KelvaneTextSheet::getBridge counts them
    TextSheetHistory history;

    double buildDue = 0, snapshotDue = 0, spinnerDue = 0; // ms of the high-resolution counter; 0 for never

    // Children, or those of the inspector's content.
    Canvas* canvas;
    SxScroller* inspector;
    Label *title, *status, *help;
    TextEditor* text;
    SxComboBox *font, *style, *alignment, *mode, *tool;
    KelvaneSupportCombo* supports;
    Slider *size, *tracking, *lines, *rotation, *border, *bridgeWidth;
    Button *applyButton, *cancelButton, *undoButton, *redoButton, *removeButton, *fitButton;

    Worker worker;
};
