#include "dormant/controls/SxBrushSizeSlider.h"

#include "dormant/controls/SxBrushTexturePreviewBox.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/dialogs/SxHorizontalCallOutBox.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"

static constexpr int closeTimer = 1000;

SxBrushSizeSlider::SxBrushSizeSlider (const String& name)
    : SxSlider (name, nullptr)
{
    slider->setRange (0.0, 1.0, 0.01);
    slider->setScrollWheelEnabled (false);
    slider->setTextBoxStyle (Slider::NoTextBox, false, 0, 0);
    slider->setChangeNotificationOnlyOnRelease (false);
    slider->addMouseListener (this, true);
    addSliderListener (this);
}

SxBrushSizeSlider::~SxBrushSizeSlider() { closePreview(); }

SxBrushPreviewBox* SxBrushSizeSlider::createPreviewBox (int diameterInPixels)
{
    if (textureSource == nullptr)
        return new SxBrushPreviewBox (diameterInPixels);

    auto* box = new SxBrushTexturePreviewBox (diameterInPixels);
    box->textureSource = textureSource;
    box->textureOptionA = textureOptionA;
    box->textureOptionB = textureOptionB;
    return box;
}

SxBrushPreviewBox& SxBrushSizeSlider::showPreview (const std::function<SxBrushPreviewBox*()>& make)
{
    if (callOutBox == nullptr)
    {
        closePreview();

        previewContent = std::make_unique<SxColorComponent>();
        previewContent->setColour (toPixel (0xFF000000));
        previewContent->setBounds (0, 0, 150, 150);

        previewBox = make();
        previewContent->addAndMakeVisible (previewBox);
        previewBox->setBounds (0, 0, 150, 150);

        auto* host = AppHost::getInstance();

        if (auto* main = host != nullptr ? host->getMainComponent() : nullptr)
        {
            callOutBox =
                new SxHorizontalCallOutBox (*previewContent, main->getLocalArea (this, getLocalBounds()), main, false);
            callOutBox->setArrowSize (0.0f);
            callOutBox->reposition();
        }
    }

    startTimer (closeTimer, 1000);
    return *previewBox;
}

void SxBrushSizeSlider::sliderValueChanged (Slider*)
{
    const auto diameter = (int) slider->getValue();
    auto& preview = showPreview ([&] { return createPreviewBox (diameter); });
    preview.setBrushDiameter (diameter);
    preview.repaint();
}

void SxBrushSizeSlider::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID == closeTimer)
        closePreview();
}

void SxBrushSizeSlider::closePreview()
{
    if (callOutBox != nullptr)
        callOutBox->mouseUpAttemptWhenModal();

    callOutBox.deleteAndZero();
    previewContent.reset();
    previewBox = nullptr;
}
