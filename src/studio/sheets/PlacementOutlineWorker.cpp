#include "studio/sheets/PlacementOutlineWorker.h"

#include "framework/core/CheckedImage.h"

static Image drawOutline (const OutlineRequest& request, const CancelCallback& cancelled)
{
    const auto outline = decimateOutline (request.outline, request.transform, request.tolerance, cancelled);

    if (cancelled())
        return {};

    Image image = createCheckedImage (Image::ARGB, request.width, request.height, true);
    Graphics g (image);
    g.setColour (Colours::black.withAlpha (0.65f));
    g.strokePath (outline, PathStrokeType (request.haloWidth));

    if (cancelled())
        return {};

    g.setColour (Colour (placementColour));
    g.strokePath (outline, PathStrokeType (request.lineWidth));
    return image;
}

PlacementOutlineWorker::PlacementOutlineWorker (std::function<void()> ready)
    : worker ("Placement outline", drawOutline, std::move (ready))
{
}

void PlacementOutlineWorker::post (std::unique_ptr<OutlineRequest> request)
{
    newestId = request->id;
    worker.post (std::move (*request));
}

Image PlacementOutlineWorker::takePicture (int id)
{
    const auto picture = id == newestId ? worker.takeResult() : nullptr;
    return picture != nullptr ? *picture : Image();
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
