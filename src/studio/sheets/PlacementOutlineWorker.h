#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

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
class PlacementOutlineWorker : public Thread
{
public:
    /** Calls ready on the worker's thread whenever a picture can be taken. */
    explicit PlacementOutlineWorker (std::function<void()> ready);

    /** Waits for the drawing under way. */
    ~PlacementOutlineWorker() override;

    void post (std::unique_ptr<OutlineRequest>);

    /** Drops the request and the picture there are. */
    void cancel();

    /** Hands over the picture of that request; null while there is none. */
    Image takePicture (int id);

    void run() override;

private:
    bool isOutlineRequestStale (int id) const;
    Image draw (const OutlineRequest&) const;

    const std::function<void()> pictureReady;
    std::atomic<int> newestId { -1 };

    CriticalSection lock; // guards what follows
    std::unique_ptr<OutlineRequest> pending;
    Image picture;
    int pictureId = -1;
};

/** The transformed outline in straight segments. Points closer to the one before than the tolerance are left out, but
    every part keeps its first and last one. */
Path decimateOutline (const Path&, const AffineTransform&, float tolerance, const CancelCallback& = {});
