#pragma once

#include "framework/core/NewestRequestWorker.h"

/** Draws the pictures of catalogue shapes in the background, one at a time. */
class StampThumbnails
{
public:
    struct Job
    {
        String category, entry; // of the content pack
        int item = 0;           // of the list that asked, as it was in that generation
        int generation = 0;
    };

    struct Result
    {
        Job job;
        Image thumbnail; // null when the entry shows nothing
    };

    StampThumbnails();

    /** From the request until its result was taken. */
    bool isBusy() const { return worker.isBusy(); }
    void request (Job job) { worker.post (std::move (job)); }

    /** Null when there is none. */
    std::unique_ptr<Result> takeResult() { return worker.takeResult(); }

private:
    NewestRequestWorker<Job, Result> worker;
};

/** The picture of a shape, 200 x 200, from the folder of pictures drawn earlier or drawn now and kept there. Null when
    the data show nothing. */
Image makeStampThumbnail (const String& category, const String& entry, const MemoryBlock& data,
                          const File& cacheFolder);
