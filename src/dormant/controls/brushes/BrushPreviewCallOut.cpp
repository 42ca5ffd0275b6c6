#include "dormant/controls/brushes/BrushPreviewCallOut.h"

#include "dormant/controls/brushes/SxBrushPreviewBox.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/dialogs/SxHorizontalCallOutBox.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"

static constexpr int previewSide = 150;
static constexpr int lingerMs = 1000;

BrushPreviewCallOut::BrushPreviewCallOut (Component& sliderRow)
    : target (sliderRow)
{
}

BrushPreviewCallOut::~BrushPreviewCallOut() { close(); }

SxBrushPreviewBox& BrushPreviewCallOut::show (const std::function<SxBrushPreviewBox*()>& make)
{
    if (callOutBox == nullptr)
    {
        previewContent = std::make_unique<SxColorComponent>();
        previewContent->setColour (toPixel (Colours::black));
        previewContent->setSize (previewSide, previewSide);

        previewBox = make();
        previewContent->addAndMakeVisible (previewBox);
        previewBox->setBounds (previewContent->getLocalBounds());

        auto* host = AppHost::getInstance();

        if (auto* main = host != nullptr ? host->getMainComponent() : nullptr)
        {
            callOutBox = new SxHorizontalCallOutBox (
                *previewContent, main->getLocalArea (&target, target.getLocalBounds()), main, false);
            callOutBox->setArrowSize (0.0f);
            callOutBox->reposition();
        }
    }

    startTimer (lingerMs);
    return *previewBox;
}

void BrushPreviewCallOut::close()
{
    stopTimer();
    callOutBox.deleteAndZero(); // before its content
    previewContent.reset();
    previewBox = nullptr;
}
