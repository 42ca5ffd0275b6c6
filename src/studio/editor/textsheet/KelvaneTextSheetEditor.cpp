#include "studio/editor/textsheet/KelvaneTextSheetEditor.h"

#include "framework/appframe/SaveKey.h"
#include "framework/appframe/threads/KelvaneActivity.h"
#include "framework/widgets/panels/SxScroller.h"
#include "studio/editor/controls/KelvaneSupportCombo.h"
#include "studio/editor/textsheet/TextSheetCanvas.h"

namespace
{
constexpr int timerMs = 40, buildDelayMs = 90, snapshotDelayMs = 350, spinnerDelayMs = 300;

double now() { return Time::getMillisecondCounterHiRes(); }

/** True once, when the time has come. */
bool takeIfDue (double& due) { return due > 0 && now() >= due && std::exchange (due, 0.0) > 0; }
} // namespace

KelvaneTextSheetEditor::KelvaneTextSheetEditor (ApplyCallback apply, std::function<void()> closed)
    : SxRoundedComponent ("Text Sheet", 4.5f, false, false, false, false)
    , applyCallback (std::move (apply))
    , closeCallback (std::move (closed))
    , worker (
          "Text sheet geometry", [] (const BuildRequest& request, const CancelCallback& cancelled)
          { return buildTextSheet (request.placedText, request.widthMM, request.heightMM, request.sheet, cancelled); })
{
    setOpaque (true);
    setWantsKeyboardFocus (true);

    canvas = new Canvas (*this);
    addAndMakeVisible (canvas);
    addInspector();
    addWindowControls();
    startTimer (timerMs);
}

KelvaneTextSheetEditor::~KelvaneTextSheetEditor()
{
    stopTimer();
    text->onFocusLost = nullptr;
    deleteAllChildren();
}

void KelvaneTextSheetEditor::setDesign (const KelvaneTextDesign& newDesign, const KelvaneDocument& page,
                                        Colour material, const Image& pictureBelow)
{
    design = newDesign;
    document = page;
    colour = material;
    picture = pictureBelow;
    result = {};

    border->setRange (0.5, jlimit (1.0, 30.0, jmin (page.widthMM, page.heightMM) * 0.45), 0.5);

    if (! std::exchange (design.textSheet.isSheet, true))
        design.buildTextPath();

    clearSelection();
    canvas->fit();
    history.reset (design);
    snapshotDue = 0;

    refreshControls();
    inspector->setViewPosition (0, 0);
    tool->setSelectedId ((int) Tool::moveText, dontSendNotification);
    requestBuild (false);
}

void KelvaneTextSheetEditor::close (bool apply)
{
    if (apply)
        applyCallback (design);

    canvas->fit(); // ends a gesture, whose release would start another build
    dropBuild();
    snapshotDue = 0;
    picture = {};
    closeCallback();
}

bool KelvaneTextSheetEditor::keyPressed (const KeyPress& key)
{
    const bool isUndoKey =
        key.getModifiers().isCommandDown() && CharacterFunctions::toLowerCase ((juce_wchar) key.getKeyCode()) == 'z';

    if (key == KeyPress::escapeKey)
        close (false);
    else if (isSaveKey (key))
        status->setText (explainSaveKey ("Apply", "sheet"), dontSendNotification);
    else if (text->hasKeyboardFocus (true) || canvas->isPressed())
        return false;
    else if (isUndoKey)
        stepHistory (key.getModifiers().isShiftDown() ? 1 : -1);
    else if (key == KeyPress::deleteKey || key == KeyPress::backspaceKey)
        removeSelected();
    else
        return false;

    return true;
}

// Edits

/** After a step of typing or sliding: the steps of a moment are undone together. */
void KelvaneTextSheetEditor::changeGoesOn()
{
    snapshotDue = now() + snapshotDelayMs;
    requestBuild (false);
}

void KelvaneTextSheetEditor::chooseType (bool laysOutAnew)
{
    pushHistory();
    design.fontName = font->getText();
    design.style = jmax (1, style->getSelectedId()) - 1;
    design.alignment = jmax (1, alignment->getSelectedId()) - 1;
    design.textSheet.cutout = mode->getSelectedId() == 2;

    if (laysOutAnew)
        design.buildTextPath();

    requestBuild (true);
}

void KelvaneTextSheetEditor::chooseSupports (int choiceId)
{
    pushHistory();
    applySupportChoice (design.textSheet, choiceId);
    selectedBridge = -1;
    requestBuild (true);
    refreshControls();
}

void KelvaneTextSheetEditor::clearSelection()
{
    selectedOpening = selectedBridge = -1;
    refreshButtons();
}

void KelvaneTextSheetEditor::removeSelected()
{
    pushHistory();
    auto& sheet = design.textSheet;

    if (isPositiveAndBelow (selectedOpening, sheet.openings.size()))
        sheet.openings.erase (sheet.openings.begin() + selectedOpening);
    else if (makeBridgeEditable())
        sheet.bridges.erase (sheet.bridges.begin() + selectedBridge);

    clearSelection();
    requestBuild (true);
}

/** Touching an automatic bridge turns all of them into drawn ones. */
bool KelvaneTextSheetEditor::makeBridgeEditable()
{
    auto& sheet = design.textSheet;

    if (isPositiveAndBelow (selectedBridge, sheet.bridges.size()))
        return true;

    if (! hasCurrentResult() || sheet.getBridge (selectedBridge, result.solvedBridges) == nullptr)
        return false;

    sheet.fixAutomaticBridges (result.solvedBridges);
    refreshControls();
    return isPositiveAndBelow (selectedBridge, sheet.bridges.size());
}

void KelvaneTextSheetEditor::pushHistory()
{
    snapshotDue = 0;
    history.push (design);
    refreshButtons();
}

void KelvaneTextSheetEditor::stepHistory (int delta)
{
    pushHistory();

    if (! history.canStep (delta))
        return;

    design = history.step (delta);
    clearSelection();
    refreshControls();
    requestBuild (false);
}

// Building

void KelvaneTextSheetEditor::dropBuild()
{
    worker.cancel();
    buildDue = spinnerDue = 0;
    setResultIsCurrent (false);
}

void KelvaneTextSheetEditor::setResultIsCurrent (bool isCurrent)
{
    resultIsCurrent = isCurrent;
    applyButton->setEnabled (hasCurrentResult());
    canvas->repaint();
}

void KelvaneTextSheetEditor::requestBuild (bool recordHistory)
{
    dropBuild();
    buildDue = now() + buildDelayMs;
    status->setText ("Updating sheet...", dontSendNotification);
    refreshHelp();

    if (recordHistory)
        pushHistory();

    refreshButtons();
}

void KelvaneTextSheetEditor::showBridgeDragStatus()
{
    dropBuild();
    status->setText ("The sheet updates when you release the bridge.", dontSendNotification);
}

void KelvaneTextSheetEditor::timerCallback()
{
    if (takeIfDue (snapshotDue))
        pushHistory();

    if (takeIfDue (buildDue))
    {
        worker.post ({ design.getPlacedTextPath (document.widthMM, document.heightMM), design.textSheet,
                       document.widthMM, document.heightMM });
        spinnerDue = design.textSheet.autoSupports ? now() + spinnerDelayMs : 0;
    }

    takeResult();

    // The spinner would take the mouse from a gesture.
    if (! isMouseButtonDownAnywhere() && ! canvas->isPressed() && takeIfDue (spinnerDue))
        waitForBridges();
}

void KelvaneTextSheetEditor::waitForBridges()
{
    KelvaneActivity::waitWithSpinner (
        "Generating bridges...", [this] { return ! worker.isWorking(); }, *this);
}

void KelvaneTextSheetEditor::takeResult()
{
    const auto built = worker.takeResult();

    if (built == nullptr)
        return;

    spinnerDue = 0;
    result = std::move (*built);
    setResultIsCurrent (true);
    status->setText ((describeResult() + "\n" + design.describeMissingLetters()).trimEnd(), dontSendNotification);
}

String KelvaneTextSheetEditor::describeResult() const
{
    if (! result.isUsable() || result.pieces != 1)
        return result.error.isNotEmpty() ? result.error : result.warning;

    String line = "Connected sheet  |  ";

    if (design.textSheet.autoSupports)
        line << result.supports << " automatic supports";
    else
        line << (int) design.textSheet.bridges.size() << " editable supports";

    if (result.internalSupports > 0)
        line << " + " << result.internalSupports << " internal links";

    return line;
}
