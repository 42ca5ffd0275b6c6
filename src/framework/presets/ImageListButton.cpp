#include "framework/presets/ImageListButton.h"

#include "framework/widgets/colour/ColorComponent.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/host/AppHost.h"

namespace
{
constexpr int previewSize = 300;
constexpr int closeTimer = 1;
constexpr int longestPreviewMs = 10000;

Component* createPreview (const Image& picture)
{
    auto* preview = new ColorComponent();
    preview->colour = Colour::greyLevel (52.0f / 255.0f);
    preview->setName ("hoverOverComponent");
    preview->setSize (previewSize, previewSize);

    auto* view = new ImageComponent();
    view->setImage (picture, RectanglePlacement::stretchToFit);
    view->setBounds (preview->getLocalBounds());
    preview->addAndMakeVisible (view);
    return preview;
}

/** Lies in the main component and owns its content. */
class PreviewBox : public SxCallOutBox
{
public:
    PreviewBox (ImageListButton& item, Component& parent)
        : SxCallOutBox (*createPreview (item.getNormalImage()), parent.getLocalArea (&item, item.getLocalBounds()),
                        &parent, false)
        , button (&item)
    {
    }

    ~PreviewBox() override { deleteAllChildren(); }

    const ImageListButton* const button;
};

Component::SafePointer<PreviewBox> openPreview;

void closePreview()
{
    if (openPreview != nullptr)
        openPreview->mouseUpAttemptWhenModal();

    openPreview.deleteAndZero();
}
} // namespace

ImageListButton::ImageListButton (const String& name)
    : SxImageButton (name)
{
}

ImageListButton::~ImageListButton()
{
    auto* host = AppHost::getInstance();

    // while the program ends, the main component deletes the preview
    if (openPreview != nullptr && openPreview->button == this && (host == nullptr || ! host->isQuitRequested()))
        closePreview();
}

void ImageListButton::mouseEnter (const MouseEvent& event)
{
    SxImageButton::mouseEnter (event);
    closePreview();

    auto* host = AppHost::getInstance();
    auto* parent = host != nullptr ? host->getMainComponent() : getTopLevelComponent();

    if (parent != nullptr)
        openPreview = new PreviewBox (*this, *parent);

    startTimer (closeTimer, longestPreviewMs);
}

void ImageListButton::mouseExit (const MouseEvent& event)
{
    timerCallback (closeTimer);
    SxImageButton::mouseExit (event);
}

void ImageListButton::mouseUp (const MouseEvent& event)
{
    timerCallback (closeTimer);
    SxImageButton::mouseUp (event);
}

void ImageListButton::timerCallback (int timerId)
{
    stopTimer (timerId);
    closePreview();
}
