#pragma once

#include "engine/design/KelvaneDesign.h"
#include "studio/editor/canvas/SheetPictureParams.h"

/** A design to be built, and what is to be loaded into it first. */
struct SheetBuildRequest
{
    KelvaneDesign design;
    int generation = 0;

    // A drawing that becomes a new item with that id, or the outline of the item that has it
    String svgText, svgTargetId, svgItemName;
    bool svgAsNewItem = false;

    String assetCategory, assetName; // "WoodTextures" for the sheet or "StampShapes" for the stamp item
    KelvaneDesignItem stampItem;

    bool fullBuild = true; // false: compose the outline only, and the picture of it
    SheetPictureParams picture;
    KelvaneBridgeList aboveBridges;

    // The supports of the last complete build
    bool keepBridges = false;
    KelvaneSheetSolution keptBridges;
    int keptPieces = 0;
    bool verifyKeptBridges = false; // plan new ones when they do not hold the sheet together
};

struct SheetBuildResponse
{
    KelvaneDesign design;
    KelvaneSheetResult result;
    int generation = 0;
    String assetError;
    String newItemId; // that got a drawing
    bool woodLoaded = false, stampLoaded = false;
    KelvaneDesignItem stampItem;
    SheetPictureParams picture;
    Image sheetPicture; // null when none was asked for
    bool bridgesRegenerated = false;

    bool loadedSomething() const { return woodLoaded || stampLoaded || newItemId.isNotEmpty(); }
};

/** Builds sheets for the editor in the background. There is room for one request and one response; a newer request
   takes the place of a waiting one, and a build stops as soon as another generation is wanted. */
class SheetBuildWorker : private Thread
{
public:
    /** The callback runs on the worker's thread after every request, also a dropped one. */
    explicit SheetBuildWorker (std::function<void()> requestFinished);
    ~SheetBuildWorker() override;

    void post (std::unique_ptr<SheetBuildRequest>);

    /** The newest response, once; null when there is none. */
    std::unique_ptr<SheetBuildResponse> takeResponse();

    /** Forgets the waiting request and response. */
    void dropQueued();

    /** Builds of every other generation are given up from now on. */
    void setWantedGeneration (int generation) { wantedGeneration = generation; }
    int getWantedGeneration() const { return wantedGeneration; }

    /** A request was posted and its response not taken yet. */
    bool isOutstanding() const { return outstanding; }

    /** Of the last request that came to an end, from any thread. */
    int getLastFinishedGeneration() const { return lastFinished; }

private:
    void run() override;

    const std::function<void()> requestFinished;
    std::atomic<int> wantedGeneration { 0 }, lastFinished { 0 };
    std::atomic<bool> outstanding { false };

    void updateOutstanding() { outstanding = request != nullptr || response != nullptr || isBuilding; }

    CriticalSection lock; // guards what follows
    bool isBuilding = false;
    std::unique_ptr<SheetBuildRequest> request;
    std::unique_ptr<SheetBuildResponse> response;
};
