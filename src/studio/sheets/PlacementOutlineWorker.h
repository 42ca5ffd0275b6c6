#pragma once

#include "framework/core/NewestRequestWorker.h"

/** Of the outline and of the rubber band. */
constexpr uint32 placementColour = 0xFF51C4D4;

/** An outline to be drawn for the placement tool. */
struct OutlineRequest
{
    Path outline;
    AffineTransform transform; // from the outline to the pixels of the picture
    int width = 0, height = 0; // of the picture
    int id = 0;
    float haloWidth = 3.0f;
    float lineWidth = 1.5f;
    float tolerance = 0.3f; // of the flattened outline, and the shortest step drawn
};

/** Draws the outline of what the user drags on a thread of its own. Only the newest request counts: it makes the worker
    give up the one before, and no other picture is ever handed back. */
class PlacementOutlineWorker
{
public:
    /** Calls ready on the worker's thread whenever there may be a picture to take. */
    explicit PlacementOutlineWorker (std::function<void()> ready);

    void post (std::unique_ptr<OutlineRequest>);

    /** Drops the request and the picture there are. */
    void cancel() { worker.cancel(); }

    /** Hands over the picture of that request; null while there is none. */
    Image takePicture (int id);

private:
    int newestId = -1;
    NewestRequestWorker<OutlineRequest, Image> worker;
};

/** The transformed outline in straight segments. Points closer to the one before than the tolerance are left out, but
    every part keeps its first and last one. */
Path decimateOutline (const Path&, const AffineTransform&, float tolerance, const CancelCallback& = {});
