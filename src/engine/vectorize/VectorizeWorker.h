#pragma once

#include "engine/vectorize/KelvaneVectorizer.h"
#include "engine/vectorize/VectorizeRecords.h"
#include "framework/core/NewestRequestWorker.h"

#include <optional>

/** The vectorise panel's background thread: loads a picture, finds its subject and traces it. Only the newest request
   counts: older ones are dropped and their results never seen. The public operations are for the message thread. */
class VectorizeWorker
{
public:
    VectorizeWorker();

    /** Requests of any other generation are given up from now on. */
    void setCurrentGeneration (int generation);

    /** Takes the place of a request that has not begun. */
    void postRequest (const VectorizeRequest&);

    /** The newest result, once; null when there is none. */
    std::unique_ptr<VectorizeResult> takeResult() { return worker.takeResult(); }

    /** Forgets the waiting request, the result and everything kept from earlier pictures. */
    void reset();

private:
    int currentGeneration = 0;
    std::atomic<bool> resetCaches { false };

    // What the last request left behind; the thread's own.
    Image preparedImage, cachedSource, cachedMask;
    Rectangle<float> cachedCrop;
    int cachedDetail = 0;
    std::shared_ptr<KelvaneVectorizer::SmartAnalysis> selectionAnalysis;
    std::shared_ptr<const KelvaneVectorizer::Analysis> traceAnalysis;

    // A request without content only wakes the thread.
    NewestRequestWorker<std::optional<VectorizeRequest>, VectorizeResult> worker;

    // These end with Cancelled once the request has been overtaken.
    VectorizeResult run (std::optional<VectorizeRequest>&, const CancelCallback&);
    void serve (VectorizeRequest&, VectorizeResult&, const CancelCallback&);
    void selectSubject (const VectorizeRequest&, VectorizeResult&, const CancelCallback&);
    void prepareImage (const Image& source, const Image& mask, Rectangle<float> crop, int detail,
                       const CancelCallback&);
};

/** The picture as the tracer shall see it: cut to the crop, shrunk to the detail (256 to 1600 pixels), and transparent
   where the mask leaves it out. Without mask and crop it is the source itself; null when cancelled. */
Image prepareTraceImage (const Image& source, const Image& mask, Rectangle<float> crop, int detail,
                         const CancelCallback& cancelled);
