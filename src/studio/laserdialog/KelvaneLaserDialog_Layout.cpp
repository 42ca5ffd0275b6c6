#include "studio/laserdialog/KelvaneLaserDialog.h"

// Where the controls lie: the device and the preview on the left, the sheets on the right or, in a narrow window,
// below. In a low window the body scrolls.

namespace
{
constexpr int left = 48, gap = 12, buttonWidth = 112;
constexpr int labelHeight = LaserField::labelHeight, rowHeight = LaserField::height, belowLabel = 22;
constexpr int columnsTop = 58, columnGap = 20, twoColumnsFrom = 620, narrowestBody = 160;
}

void KelvaneLaserDialog::parentSizeChanged()
{
    if (auto* parent = getParentComponent())
        setBounds (parent->getLocalBounds().withSizeKeepingCentre (jmin (parent->getWidth(), 1000),
                                                                   jmin (parent->getHeight(), 900)));
}

void KelvaneLaserDialog::resized()
{
    SxRoundedComponent::resized();
    processOverlay.setBounds (getLocalBounds());

    const int content = jmax (getWidth() - 2 * left, narrowestBody);
    title.setBounds (left, 42, content, 32);
    bodyViewport.setBounds (left, 84, content, jmax (getHeight() - 222, 30));
    sheetStatus.setBounds (left, getHeight() - 132, content, 46);

    const Rectangle<int> firstButton (left, getHeight() - 78, buttonWidth, rowHeight);
    frameButton.setBounds (firstButton);
    startButton.setBounds (firstButton.translated (buttonWidth + gap, 0));
    // Last, as it comes and goes: a hand that is used to it must not find Start Sheet in its place.
    focusButton.setBounds (firstButton.translated (2 * (buttonWidth + gap), 0));
    closeButton.setBounds (firstButton.withX (getWidth() - left - buttonWidth));

    const int width = jmax (content - 14, narrowestBody), half = (width - gap) / 2;
    profileLabel.setBounds (0, 0, half, labelHeight);
    profileBox.setBounds (0, belowLabel, half, rowHeight);
    connectionLabel.setBounds (profileLabel.getBounds().withX (half + gap));
    connectionBox.setBounds (profileBox.getBounds().withX (half + gap));

    const bool hasTwoColumns = width >= twoColumnsFrom;
    const int deviceWidth = hasTwoColumns ? (width - columnGap) / 2 : width;
    const int sheetX = hasTwoColumns ? deviceWidth + columnGap : 0;
    const int deviceBottom = placeDeviceColumn (deviceWidth);
    const int sheetBottom = placeSheetColumn (sheetX, hasTwoColumns ? columnsTop : deviceBottom + 14, width - sheetX);
    body.setSize (width, jmax (deviceBottom, sheetBottom));
}

int KelvaneLaserDialog::placeDeviceColumn (int width)
{
    // In a narrow column the two buttons get a row of their own.
    const bool isNarrow = width < 394;
    const int shift = isNarrow ? 38 : 0;
    endpointField.placeBelowLabel (0, columnsTop, isNarrow ? width : width - 220, belowLabel);
    endpointField.label.setSize (width, labelHeight);
    findButton.setBounds (isNarrow ? 0 : width - 208, 80 + shift, 98, rowHeight);
    checkButton.setBounds (isNarrow ? 110 : width - 98, 80 + shift, 98, rowHeight);

    foundLabel.setBounds (0, 118 + shift, width, labelHeight);
    deviceList.setBounds (0, 140 + shift, width, rowHeight);
    deviceStatus.setBounds (0, 174 + shift, width, 52);

    const int bedColumn = jmin ((width - 140) / 2, 100), bedTop = 234 + shift;
    bedWidthField.placeBelowLabel (0, bedTop, bedColumn, belowLabel);
    bedHeightField.placeBelowLabel (bedColumn + gap, bedTop, bedColumn, belowLabel);
    scaleField.placeBelowLabel (2 * (bedColumn + gap), bedTop, 37, belowLabel);
    scaleField.label.setSize (72, labelHeight);

    const int previewHeight = jmin (jmax (bodyViewport.getHeight() - 386 - shift, 180), width, 340);
    previewTitle.setBounds (0, 300 + shift, width, labelHeight);
    preview.setBounds (0, 326 + shift, width, previewHeight);
    legend.setBounds (0, preview.getBottom() + 4, width, 48);
    return legend.getBottom() + 8;
}

int KelvaneLaserDialog::placeSheetColumn (int x, int y, int width)
{
    layersLabel.setBounds (x, y, width, labelHeight);

    // In a low window the list gives way, so that every number of the job shows without scrolling.
    constexpr int operationHeight = 212, lowestList = 3 * KelvaneSheetLayerList::rowHeight + 2;
    const int room = bodyViewport.getHeight() - columnsTop - belowLabel - operationHeight;
    sheetList.setBounds (x, y + belowLabel, width, jlimit (lowestList, 336, room));

    const int top = sheetList.getBottom() + gap;
    modeLabel.setBounds (x, top, 72, rowHeight);
    modeBox.setBounds (x + 78, top, width - 190, rowHeight);
    engraveBox.setBounds (x + width - 100, top, 100, rowHeight);
    operationFields.place (x, top + 34, width);
    engravingTitle.setBounds (x, top + 90, width, labelHeight);
    engravingFields.place (x, top + 110, width);

    const bool hasGroup = engravingTitle.isVisible();
    const int intervalTop = top + (hasGroup ? 168 : 92);
    intervalField.label.setBounds (x, intervalTop, 114, rowHeight);
    intervalField.setBounds (x + 120, intervalTop, 84, rowHeight);

    description.setBounds (x, intervalField.isVisible() ? intervalTop + 36 : top + 90, width, 32);
    return description.getBottom();
}
