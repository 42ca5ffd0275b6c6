#include "studio/vectorpanel/BackgroundDrawing.h"

BackgroundDrawing::BackgroundDrawing (const String& threadName, std::function<void()> changedToUse)
    : changed (std::move (changedToUse))
    , worker (
          threadName, makeDrawing, [this] { triggerAsyncUpdate(); }, Thread::Priority::normal)
{
}

void BackgroundDrawing::setContent (Content newContent, bool standIn)
{
    content = std::move (newContent);
    ++contentNumber;

    if (! standIn || content == nullptr)
        sharp = whole = {};

    worker.cancel();
}

void BackgroundDrawing::order (const Drawing& drawing)
{
    if (content == nullptr || ordered.isLike (drawing))
        return;

    ordered = drawing;
    worker.postAfterCurrent ({ content, drawing });
}

BackgroundDrawing::Drawing BackgroundDrawing::makeDrawing (Job& job, const CancelCallback&)
{
    auto& drawing = job.drawing;
    drawing.image = job.content (drawing.part, drawing.size.x, drawing.size.y);
    return drawing;
}

void BackgroundDrawing::handleAsyncUpdate()
{
    const auto drawing = worker.takeResult();

    if (drawing == nullptr)
        return;

    sharp = *drawing;

    if (sharp.part.contains (Rectangle<float> (1, 1)))
        whole = sharp;

    changed();
}

void BackgroundDrawing::paint (Graphics& g, Rectangle<float> area, Rectangle<int> visible)
{
    const auto seen = area.getIntersection (visible.toFloat());
    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto pixels = (seen * scale).getSmallestIntegerContainer();

    if (seen.isEmpty())
        return;

    Drawing wanted { contentNumber,
                     pixels.toFloat() / scale - area.getPosition(),
                     { pixels.getWidth(), pixels.getHeight() } };
    wanted.part /= Point<float> (area.getWidth(), area.getHeight());

    if (! sharp.isLike (wanted))
        order (wanted);

    const auto place = sharp.draw (g, area, scale);

    if (! place.contains (seen))
    {
        const Graphics::ScopedSaveState state (g);
        g.excludeClipRegion (place.getSmallestIntegerContainer());
        whole.draw (g, area, scale);
    }
}

Rectangle<float> BackgroundDrawing::Drawing::draw (Graphics& g, Rectangle<float> area, float scale) const
{
    if (image.isNull())
        return {};

    const auto place = part * Point<float> (area.getWidth(), area.getHeight()) + area.getPosition();
    const auto pixels = (place * scale).toNearestInt();

    if (pixels.getWidth() == size.x && pixels.getHeight() == size.y)
    {
        g.drawImageTransformed (image,
                                AffineTransform::translation (pixels.getPosition().toFloat()).scaled (1.0f / scale));
        return pixels.toFloat() / scale;
    }

    g.setImageResamplingQuality (Graphics::lowResamplingQuality);
    g.drawImage (image, place);
    return place;
}
