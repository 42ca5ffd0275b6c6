#include "studio/vectorpanel/BackgroundDrawing.h"

BackgroundDrawing::BackgroundDrawing (const String& threadName, std::function<void()> changedToUse)
    : Thread (threadName)
    , changed (std::move (changedToUse))
{
    startThread();
}

BackgroundDrawing::~BackgroundDrawing()
{
    signalThreadShouldExit();
    notify();
    stopThread (-1);
}

void BackgroundDrawing::setContent (Content newContent, bool standIn)
{
    content = std::move (newContent);
    ++contentNumber;

    if (! standIn || content == nullptr)
        sharp = whole = {};

    const ScopedLock scope (lock);
    waiting = nullptr;
    done = nullptr;
}

void BackgroundDrawing::order (const Drawing& drawing)
{
    if (content == nullptr || ordered.isLike (drawing))
        return;

    ordered = drawing;
    const ScopedLock scope (lock);
    waiting = std::make_unique<Job> (Job { content, drawing });
    notify();
}

void BackgroundDrawing::run()
{
    while (! threadShouldExit())
    {
        std::unique_ptr<Job> job;

        {
            const ScopedLock scope (lock);
            job = std::move (waiting);
        }

        if (job == nullptr)
        {
            wait (-1);
            continue;
        }

        auto& drawing = job->drawing;
        drawing.image = job->content (drawing.part, drawing.size.x, drawing.size.y);

        const ScopedLock scope (lock);
        done = std::move (job);
        triggerAsyncUpdate();
    }
}

void BackgroundDrawing::handleAsyncUpdate()
{
    std::unique_ptr<Job> job;

    {
        const ScopedLock scope (lock);
        job = std::move (done);
    }

    if (job == nullptr || job->drawing.content != contentNumber)
        return;

    sharp = job->drawing;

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
