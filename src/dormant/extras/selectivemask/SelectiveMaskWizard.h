#pragma once

#include "dormant/extras/selectivemask/SelectiveMaskWizardCallback.h"
#include "dormant/extras/tools/SxBrushLineTool.h"
#include "framework/appframe/document/GenericAppDocumentPaintCallback.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/base/SxUIComponentCallback.h"
#include "framework/widgets/panels/SxSlideInComponentCallback.h"
#include "framework/widgets/tabs/SegmentControllerCallback.h"

class SelectiveMaskRenderThread;
class SelectiveMaskWizardUI;

/** A slide-in panel with which the user selects a part of the document's picture: by painting hints for what is in and
    what is out, which GrabCut grows into a mask, or by an automatic mask. The result lies over the document as a blue
    tint and goes to the owner as outlines. The owner deletes the wizard, at any time.

    Every change ends in a render, which runs on a thread while the message thread goes on behind the busy overlay.
    Meanwhile the render state is the job's alone; the document's paint reads only the two toolkit pictures. */
class SelectiveMaskWizard : public SxComponent,
                            public Button::Listener,
                            public SxControlChangedCallback,
                            public SegmentControllerCallback,
                            public SxUIComponentCallback,
                            public SxSlideInComponentCallback,
                            public GenericAppDocumentPaintCallback,
                            public MultiTimer,
                            public SxBrushLineToolCallback
{
public:
    explicit SelectiveMaskWizard (SelectiveMaskWizardCallback* owner);
    ~SelectiveMaskWizard() override;

    /** Slides the panel in, as wide as the component, and renders the selection to start from. The picture is borrowed
        until the panel has closed. */
    void begin (Component& component, const SxImageRgbaBytes* picture, SelectMaskData, const SelectiveMaskSettings&);

    void showPanel();
    void createBrushTools();

    /** Unless forced, only while the user has not switched them off. */
    virtual void showTips (bool forced);

    // On the render thread, unless a stroke waits for them
    virtual void replayStrokes();
    void renderMask();

    /** A render runs or waits for its timer. */
    bool isBusy() const { return isRendering() || isTimerRunning (renderTimer); }

    /** Null before the first render; not while one runs. */
    const SxImageAlphaByte* getResultMask() const { return resultMask.get(); }

    bool keyPressed (const KeyPress&) override;
    void buttonClicked (Button* button) override { controlChanged (button); }
    void uiControlChanged (Component* control) override { controlChanged (control); }
    void controlChanged (Component*) override;
    void timerCallback (int timerId) override;
    void slideInClosed (SxSlideInComponent*) override { close (true); }
    void slideInDismissed (SxSlideInComponent*) override { close (false); }
    void paintOverDocument (GenericAppDocument&, Graphics&) override;

    void drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint& from, SxBrush*, bool erases) override;
    void lineFinished (SxBrushLineTool*, const std::vector<SxPoint>& points) override;
    bool shouldRenderArea() override { return false; }
    bool canDrawLine (SxBrushLineTool*) override { return ! isRendering(); }

    // Children; null until the panel is shown.
    SelectiveMaskWizardUI* wizardPanel = nullptr;
    SxBrushLineTool *brushOnTool = nullptr, *brushOffTool = nullptr;

private:
    enum TimerId
    {
        renderTimer = 100,
        tipsTimer = 2000
    };

    struct Matrices;

    SxBrushLineTool* addBrushTool (const String& name, const String& picture, bool erases, const String& bounds);
    void applyBrushSize();
    void leaveDocument();
    void removeSlideIn();
    void close (bool applies);
    void reportResult();

    bool isRendering() const { return renderThread != nullptr; }

    // These return false when the wizard was deleted meanwhile.
    bool renderNow();
    bool renderIfWaiting() { return ! isTimerRunning (renderTimer) || renderNow(); }

    void startOver();
    void requestDetailMask();
    void requestSubjectMask();
    void invertMask();
    void resetMask();

    // Hints and overlays
    SxRef<SxImageAlphaByte> newMask() const;
    void clearHints();
    void fitBrushes (float brushDiameter);
    void stampHint (const SxPoint&, bool background);
    void showHintAt (const SxPoint&);
    void replayAutomaticStep (int marker);
    void tintResult (SxRgbaPixel tint);
    void publish (Image& shown, const SxImageRgbaBytes* overlay);

    // Steps of the render
    void makeEdgeOrDetailMask();
    bool makeSubjectHints();
    void refineMask();
    void traceCurves (const SxImageAlphaByte& mask);

    SelectiveMaskWizardCallback* const owner;
    SafePointer<SxSlideInComponent> slideIn;
    SafePointer<Component> tips; // both delete themselves when they close
    SelectiveMaskRenderThread* renderThread = nullptr;
    std::optional<bool> closeAfterRender; // the panel has gone during a render: whether by Apply

    float brushSize = 30;  // picture pixels
    bool painting = false; // a hint stroke is under way
    bool eraseMode = false;
    bool modified = false; // since begin

    // Render state
    const SxImageRgbaBytes* sourcePicture = nullptr;
    SelectMaskData maskData;
    SelectiveMaskSettings settings;
    SxRef<SxImageAlphaByte> hintMask, resultMask;
    SxRef<SxImageRgbaBytes> strokeOverlay, resultOverlay;
    std::unique_ptr<SxBrush> softBrush, hardBrush; // for the stroke overlay and for the hint mask
    bool replayPending = false, refinePending = false, autoDetailPending = false, autoSubjectPending = false;
    bool modelsValid = false; // the matrices hold the last refinement
    std::shared_ptr<Matrices> matrices;

    CriticalSection pictureLock;
    Image strokeOverlayPicture, resultOverlayPicture;
};
