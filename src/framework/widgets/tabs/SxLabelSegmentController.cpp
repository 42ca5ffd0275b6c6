#include "framework/widgets/tabs/SxLabelSegmentController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/tabs/SegmentController.h"

SxLabelSegmentController::SxLabelSegmentController (const String& name, const String& captionText, int* index,
                                                    bool captionIsInline, bool compact)
    : SxComponent (name)
    , segmentController (new SegmentController (1))
    , caption (new SxLabel ("SxLabelSegmentControllerLabel", captionText))
    , inlineCaption (captionIsInline)
    , intModel (index)
{
    const auto height = compact ? 22 : 27;
    setSize (0, inlineCaption ? height : height + 20); // for columns that keep a control's own height

    caption->setFont (Font (12.0f));
    caption->setColour (Label::textColourId, Colour (Palette::text));
    caption->setJustificationType (Justification::left);
    caption->setInterceptsMouseClicks (false, false);
    caption->setBounds (0, inlineCaption ? 3 : 0, 190, 20);
    addAndMakeVisible (caption);

    const String width (caption->getRequiredWidth());
    segmentController->setName ("presetSegmentController");
    segmentController->callback = this;
    addAndMakeVisible (segmentController);
    setRelativeBounds (*segmentController,
                       (inlineCaption ? width + " + 5, 0, left + parent.width - " + width + " - 5, top + "
                                      : String ("8, 20, left + parent.width - 8, top + "))
                           + String (height));
}

SxLabelSegmentController::~SxLabelSegmentController() { deleteAllChildren(); }

void SxLabelSegmentController::setModelValue (int* index) { intModel = index; }
void SxLabelSegmentController::setFontHeight (int height) { segmentController->fontHeight = height; }
void SxLabelSegmentController::setControllerText (const String& text) { segmentController->text = text; }

void SxLabelSegmentController::addSegments (const String& text, int count)
{
    segmentController->addSegments (text, count);
}

void SxLabelSegmentController::addSegmentTooltip (const String& text) { segmentController->addSegmentTooltip (text); }
void SxLabelSegmentController::clearSegments() { segmentController->clearSegments(); }
void SxLabelSegmentController::rebuildSegments() { segmentController->rebuildButtons(); }
void SxLabelSegmentController::setSegmentsFromText (const String& text)
{
    StringArray labels;

    for (auto rest = text; rest.isNotEmpty(); rest = rest.fromFirstOccurrenceOf (",", false, false))
        labels.add (rest.upToFirstOccurrenceOf (",", false, false));

    if (labels.size() < 2)
        labels.addArray ({ " ", " " });

    clearSegments();

    for (const auto& label : labels)
        addSegments (label, 1);

    rebuildSegments();
}

String SxLabelSegmentController::getSegmentsText() const { return segmentController->labels.joinIntoString (","); }

void SxLabelSegmentController::setSelectedSegment (int index) { segmentController->setSelectedSegment (index); }

void SxLabelSegmentController::segmentSelected (int index, SegmentController*)
{
    waitForPreview();
    selectedIndex = index;

    if (intModel != nullptr)
        *intModel = index;

    if (changeListener != nullptr)
        changeListener->controlChanged (this);
}

void SxLabelSegmentController::updateComponent()
{
    selectedIndex = intModel != nullptr ? *intModel : 0;

    if (intModel != nullptr)
        segmentController->setSelectedSegment (selectedIndex);
}
