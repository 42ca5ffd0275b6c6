#include "dormant/extras/selectivemask/SelectiveMaskWizard.h"

#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"
#include "dormant/extras/selectivemask/SelectiveMaskRenderThread.h"
#include "dormant/extras/selectivemask/SelectiveMaskResources.h"
#include "dormant/extras/selectivemask/SelectiveMaskWizardUI.h"
#include "framework/appframe/GenericAppComponent.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/Resources.h"
#include "framework/tools/SxInfoWizardController.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/panels/SxSlideInComponentDocumentActive.h"

namespace
{
constexpr int renderDelayMs = 100, styleRenderDelayMs = 500, tipsDelayMs = 500;
constexpr SxRgbaPixel resetTint { 191, 0, 0, 255 };

GenericAppDocument* getView()
{
    auto* app = GenericAppComponent::getInstance();
    return app != nullptr ? app->documentView : nullptr;
}

void activateTool (SxTool* tool)
{
    if (auto* app = GenericAppComponent::getInstance())
        app->setActiveTool (tool);
}

void removePanel (Component* panel)
{
    if (auto* host = AppHost::getInstance(); host != nullptr && panel != nullptr)
        host->endModalPanel (panel);

    delete panel;
}

void repaintViewLater() { (new RepaintMaskCallback())->post(); }
} // namespace

SelectiveMaskWizard::SelectiveMaskWizard (SelectiveMaskWizardCallback* ownerToTell)
    : owner (ownerToTell)
{
}

SelectiveMaskWizard::~SelectiveMaskWizard()
{
    if (isRendering())
        renderThread->waitForThreadToExit (-1);

    leaveDocument();
    removePanel (tips);
    removeSlideIn();
    deleteAllChildren(); // the slider is bound to a member
}

// Opening and closing

void SelectiveMaskWizard::begin (Component& component, const SxImageRgbaBytes* picture, SelectMaskData data,
                                 const SelectiveMaskSettings& settingsToUse)
{
    if (picture == nullptr || picture->getNumPixels() == 0 || isRendering())
        return;

    sourcePicture = picture;
    maskData = std::move (data);
    settings = settingsToUse;
    replayPending = true;
    autoDetailPending = autoSubjectPending = modified = false;
    clearHints();
    publish (resultOverlayPicture, nullptr);

    if (auto* view = getView())
        view->paintCallback = this;

    removeSlideIn();
    setRelativeBounds (*this, "0, 0, " + String (component.getWidth()) + ", parent.height");
    showPanel();

    slideIn = new SxSlideInComponentDocumentActive ("maskSlideinComponent", this);
    slideIn->showContent ("Selective Mask", this, "Apply", true);

    if (renderNow())
        fitBrushes (brushSize);
}

void SelectiveMaskWizard::showPanel()
{
    if (wizardPanel == nullptr)
    {
        wizardPanel = new SelectiveMaskWizardUI();
        wizardPanel->uiCallback = this;
        addAndMakeVisible (wizardPanel);
        setRelativeBounds (*wizardPanel, "0,0, parent.width, parent.height");
    }

    createBrushTools();
    startTimer (tipsTimer, tipsDelayMs);
}

void SelectiveMaskWizard::createBrushTools()
{
    if (wizardPanel == nullptr)
        return;

    activateTool (nullptr);
    delete std::exchange (brushOnTool, nullptr);
    delete std::exchange (brushOffTool, nullptr);

    brushOnTool = addBrushTool ("brushOnTool", "icon_Mtab_brush-on", false, "48, 10, left + 50, top + 27");
    brushOffTool = addBrushTool ("brushOffTool", "icon_Mtab_eraser", true, "106, 10, left + 50, top + 27");

    wizardPanel->brushSizeSlider->setModelValue (&brushSize);
    wizardPanel->updateComponent();
    activateTool (brushOnTool);
}

SxBrushLineTool* SelectiveMaskWizard::addBrushTool (const String& name, const String& picture, bool erases,
                                                    const String& bounds)
{
    const auto normal = getInterfaceImage (picture);

    auto* tool = new SxBrushLineTool (name, normal, normal, getInterfaceImage (picture + "_active"), erases);
    tool->setBrushSoftness (0.2f);
    tool->setBrushSize (brushSize);
    tool->lineCallback = this;
    tool->maskPreviewHidden = true;
    tool->documentView = getView();
    tool->setTooltip ({});
    wizardPanel->scrollContent->addAndMakeVisible (tool);
    setRelativeBounds (*tool, bounds);
    return tool;
}

void SelectiveMaskWizard::showTips (bool forced)
{
    if (tips != nullptr && tips->isShowing())
        return;

    std::vector<Image> pages;

    for (auto* number : { "01", "02", "03" })
    {
        const void* data;
        int size;
        getSelectiveMaskResource (String ("SelectiveMask_WizardPage_") + number, data, size);
        pages.push_back (ImageCache::getFromMemory (data, size));
    }

    tips = new SxInfoWizardController (std::move (pages), "SelectiveMaskTips", forced, "Selective Mask Tips",
                                       { 680, 477 });
}

void SelectiveMaskWizard::leaveDocument()
{
    for (auto* tool : { brushOnTool, brushOffTool })
        if (tool != nullptr && tool->isActive())
            activateTool (nullptr);

    if (auto* view = getView(); view != nullptr && view->paintCallback == this)
    {
        view->paintCallback = nullptr;
        view->repaint();
    }
}

/** Takes the wizard out of the slide-in panel, which would delete it, and deletes a panel that is still open. */
void SelectiveMaskWizard::removeSlideIn()
{
    if (auto* parent = getParentComponent())
        parent->removeChildComponent (this);

    removePanel (slideIn);
}

void SelectiveMaskWizard::close (bool applies)
{
    slideIn = nullptr; // it deletes itself next
    removeSlideIn();
    stopTimer (tipsTimer);
    activateTool (nullptr);
    leaveDocument();

    // The panel takes half a second to slide out, in which a render can begin.
    if (isRendering())
    {
        closeAfterRender = applies;
        return;
    }

    if (applies && ! renderIfWaiting())
        return;

    stopTimer (renderTimer);
    repaintViewLater();

    if (owner != nullptr && applies && modified)
        reportResult();
    else if (owner != nullptr)
        owner->maskUnchanged();
}

void SelectiveMaskWizard::reportResult()
{
    if (! maskData.strokes.empty() || (settings.Mode != SelectiveMaskSettings::byHand && settings.SourceStamp == 0))
        settings.reset();

    // The first call may delete the wizard.
    auto* const receiver = owner;
    const auto finalSettings = settings;
    receiver->applyMaskData (maskData);
    receiver->applySettings (&finalSettings);
}

bool SelectiveMaskWizard::keyPressed (const KeyPress& key)
{
    // In its slide-in panel the key is the panel's, which tells the owner.
    if (key.getKeyCode() != KeyPress::escapeKey || slideIn != nullptr)
        return false;

    if (auto* parent = getParentComponent())
        parent->removeChildComponent (this);

    return true;
}

// Rendering

bool SelectiveMaskWizard::renderNow()
{
    stopTimer (renderTimer);

    if (sourcePicture == nullptr || isRendering())
        return true;

    const SafePointer<SelectiveMaskWizard> self (this);

    {
        SelectiveMaskRenderThread thread (*this);
        renderThread = &thread;
        thread.runThread();
    }

    if (self == nullptr)
        return false;

    renderThread = nullptr;

    if (const auto applies = std::exchange (closeAfterRender, std::nullopt))
        close (*applies);

    return self != nullptr;
}

void SelectiveMaskWizard::timerCallback (int timerId)
{
    // The overlay or the tips would cut short what the mouse has begun: the timer goes on until it is let go.
    if (isMouseDragging())
        return;

    stopTimer (timerId);

    if (timerId == renderTimer)
        renderNow();
    else if (timerId == tipsTimer)
        showTips (false);
}

void SelectiveMaskWizard::paintOverDocument (GenericAppDocument& view, Graphics& g)
{
    const auto draw = [&] (const Image& picture)
    {
        const auto from = view.imageToView ({ 0, 0 });
        const auto to = view.imageToView ({ (float) picture.getWidth(), (float) picture.getHeight() });
        g.drawImage (picture, Rectangle<float>::leftTopRightBottom (from.x, from.y, to.x, to.y));
    };

    {
        const ScopedLock lock (pictureLock);
        g.setOpacity (1.0f);
        draw (resultOverlayPicture);
        draw (strokeOverlayPicture);
    }

    for (auto* tool : { brushOnTool, brushOffTool })
        if (tool != nullptr && tool->isActive())
            tool->paintCursor (g, view.getImageViewRect());
}

// Painting hints

void SelectiveMaskWizard::drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint&, SxBrush*, bool erases)
{
    if (sourcePicture == nullptr)
        return;

    // Not behind the busy overlay: a message that ran meanwhile could end the stroke, or delete its tool under us.
    if (autoDetailPending || autoSubjectPending)
    {
        stopTimer (renderTimer);
        renderMask();
        repaintViewLater();
    }

    modified = painting = true;
    eraseMode = erases;
    settings.reset();

    fitBrushes (brushSize);
    stampHint (to, erases);
    showHintAt (to);
}

void SelectiveMaskWizard::showHintAt (const SxPoint& point)
{
    const float radius = brushSize / 2;
    SxRect area (point.x - radius, point.y - radius, point.x + radius, point.y + radius);
    area.clipTo ({ 0, 0, (float) hintMask->width - 1, (float) hintMask->height - 1 });

    if (strokeOverlayPicture.isNull())
        publish (strokeOverlayPicture, strokeOverlay.get());
    else
        strokeOverlay->writeToJuceImage (strokeOverlayPicture, area, true);

    if (auto* view = getView())
    {
        const auto shown = view->imageRectToView (area);
        view->repaint (Rectangle<int> ((int) shown.left, (int) shown.top, (int) (shown.right - shown.left) + 1,
                                       (int) (shown.bottom - shown.top) + 1)
                           .expanded (2));
    }
}

void SelectiveMaskWizard::lineFinished (SxBrushLineTool*, const std::vector<SxPoint>& points)
{
    auto& stroke = maskData.strokes.emplace_back (points, SxRgbaPixel (255, 255, 255, 255), 1.0f);
    stroke.setDiameter (brushSize);
    stroke.setSoftness (1);
    stroke.strokeStyle = eraseMode ? SxStroke::eraseStyle : SxStroke::paintStyle;

    painting = false;
    modified = refinePending = true;
    settings.reset();
    startTimer (renderTimer, renderDelayMs);
}

// The panel's controls

void SelectiveMaskWizard::controlChanged (Component* control)
{
    if (wizardPanel == nullptr || isRendering())
        return;

    const auto name = control->getName();

    if (name == "brushSizeSlider")
        applyBrushSize();
    else if (name == "gridImageButton")
        wizardPanel->updateComponent();
    else if (name == "infoButton")
        showTips (true);
    else if (name == "maskStyleSegment")
    {
        startTimer (renderTimer, styleRenderDelayMs);
        createBrushTools();
    }
    else if (sourcePicture == nullptr)
        return;
    else if (name == "randomizeButton")
        requestDetailMask();
    else if (name == "autoSelectButton")
        requestSubjectMask();
    else if (name == "invertButton")
        invertMask();
    else if (name == "resetButton")
        resetMask();
}

void SelectiveMaskWizard::applyBrushSize()
{
    fitBrushes (brushSize);

    for (auto* tool : { brushOnTool, brushOffTool })
    {
        tool->setBrushSize (brushSize);
        tool->refreshToolState();
    }
}

void SelectiveMaskWizard::startOver()
{
    stopTimer (renderTimer);
    refinePending = autoDetailPending = autoSubjectPending = false;
    modified = true;
    settings.reset();
    maskData.clear();
    clearHints();
    resultMask = newMask();
}

void SelectiveMaskWizard::requestDetailMask()
{
    startOver();
    resultOverlay = nullptr;
    publish (resultOverlayPicture, nullptr);

    autoDetailPending = true;
    startTimer (renderTimer, renderDelayMs);
}

/** What the user has selected so far goes only when a subject has been found. */
void SelectiveMaskWizard::requestSubjectMask()
{
    autoSubjectPending = true;
    startTimer (renderTimer, renderDelayMs);
}

void SelectiveMaskWizard::resetMask()
{
    startOver();
    tintResult (resetTint);
    repaintViewLater();
}

void SelectiveMaskWizard::invertMask()
{
    if (! renderIfWaiting())
        return;

    maskData.invertCurves (sourcePicture->width, sourcePicture->height);
    maskData.strokes.clear();
    modified = true;

    const bool isWholeSubject =
        settings.Mode == SelectiveMaskSettings::subject && settings.BandCount == 1 && settings.Intersect == 0;

    if (settings.Mode == SelectiveMaskSettings::edgesOrDetail || isWholeSubject)
        settings.Invert = ! settings.Invert;
    else
        settings.reset();

    replayPending = refinePending = autoDetailPending = autoSubjectPending = false;
    clearHints();
    renderNow();
}
