#pragma once

#include "framework/core/NewestRequestWorker.h"

struct StampThumbnailJob
{
    String category, entry; // of the content pack
    int item = 0;           // of the list that asked, as it was in that generation
    int generation = 0;
};

struct StampThumbnailResult
{
    StampThumbnailJob job;
    Image thumbnail; // null when the entry shows nothing
};

/** Draws the pictures of catalogue shapes in the background, one at a time. */
class StampThumbnails
{
public:
    StampThumbnails();

    /** From the request until its result was taken. */
    bool isBusy() const { return worker.isBusy(); }
    void request (StampThumbnailJob job) { worker.post (std::move (job)); }

    /** Null when there is none. */
    std::unique_ptr<StampThumbnailResult> takeResult() { return worker.takeResult(); }

private:
    NewestRequestWorker<StampThumbnailJob, StampThumbnailResult> worker;
};

/** The picture of a shape, 200 x 200, from the folder of pictures drawn earlier or drawn now and kept there. Null when
    the data show nothing. */
Image makeStampThumbnail (const String& category, const String& entry, const MemoryBlock& data,
                          const File& cacheFolder);
