#include "studio/sheets/PlacementOutlineWorker.h"

PlacementOutlineWorker::PlacementOutlineWorker (std::function<void()> ready)
    : Thread ("Placement outline")
    , pictureReady (std::move (ready))
{
    startThread (Priority::low);
}

PlacementOutlineWorker::~PlacementOutlineWorker() { stopThread (-1); }

void PlacementOutlineWorker::post (std::unique_ptr<OutlineRequest> request)
{
    {
        const ScopedLock holder (lock);
        newestId = request->id;
        pending = std::move (request);
        picture = {};
        pictureId = -1;
    }

    notify();
}

void PlacementOutlineWorker::cancel()
{
    const ScopedLock holder (lock);
    newestId = -1;
    pending = nullptr;
    picture = {};
    pictureId = -1;
}

Image PlacementOutlineWorker::takePicture (int id)
{
    const ScopedLock holder (lock);
    return pictureId == id ? std::exchange (picture, {}) : Image();
}

bool PlacementOutlineWorker::isOutlineRequestStale (int id) const { return threadShouldExit() || newestId != id; }

void PlacementOutlineWorker::run()
{
    while (! threadShouldExit())
    {
        std::unique_ptr<OutlineRequest> request;

        {
            const ScopedLock holder (lock);
            request = std::move (pending);
        }

        if (request == nullptr)
        {
            wait (-1);
            continue;
        }

        auto drawn = draw (*request);
        bool stored = false;

        {
            const ScopedLock holder (lock);
            stored = drawn.isValid() && ! isOutlineRequestStale (request->id);

            if (stored)
            {
                picture = std::exchange (drawn, {});
                pictureId = request->id;
            }
        }

        if (stored)
            pictureReady();
    }
}

Image PlacementOutlineWorker::draw (const OutlineRequest& request) const
{
    const auto isStale = [&] { return isOutlineRequestStale (request.id); };
    const auto outline = decimateOutline (request.outline, request.transform, request.tolerance, isStale);

    if (isStale())
        return {};

    Image image (Image::ARGB, request.width, request.height, true, SoftwareImageType());
    Graphics g (image);
    g.setColour (Colours::black.withAlpha (0.65f));
    g.strokePath (outline, PathStrokeType (request.haloWidth));

    if (isStale())
        return {};

    g.setColour (Colour (placementColour));
    g.strokePath (outline, PathStrokeType (request.lineWidth));
    return image;
}

Path decimateOutline (const Path& path, const AffineTransform& transform, float tolerance,
                      const CancelCallback& cancelled)
{
    Path result;
    Point<float> last, skipped;
    bool isOpen = false, hasSkipped = false;

    const auto drawTo = [&] (Point<float> point)
    {
        result.lineTo (point);
        last = point;
        hasSkipped = false;
    };

    const auto finishOpenPart = [&]
    {
        if (isOpen && hasSkipped)
            drawTo (skipped);
    };

    for (PathFlatteningIterator segment (path, transform, tolerance); segment.next();)
    {
        if (cancelled && cancelled())
            return {};

        if (segment.subPathIndex == 0)
        {
            finishOpenPart();
            last = { segment.x1, segment.y1 };
            result.startNewSubPath (last);
            isOpen = true;
            hasSkipped = false;
        }

        const Point<float> end (segment.x2, segment.y2);

        if (end.getDistanceFrom (last) >= tolerance)
        {
            drawTo (end);
        }
        else
        {
            skipped = end;
            hasSkipped = true;
        }

        if (segment.closesSubPath)
        {
            finishOpenPart();
            result.closeSubPath();
            isOpen = false;
        }
    }

    finishOpenPart();
    return result;
}
