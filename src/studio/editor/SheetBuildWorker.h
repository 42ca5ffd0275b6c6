#pragma once

#include "engine/design/KelvaneDesign.h"
#include "framework/core/NewestRequestWorker.h"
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

    std::optional<KelvaneSheetSolution> supportsToTry; // before new ones are planned

    bool loadsSomething() const { return svgText.isNotEmpty() || assetCategory.isNotEmpty() || assetName.isNotEmpty(); }
};

struct SheetBuildResponse
{
    KelvaneDesign design;
    KelvaneSheetResult result;
    int generation = 0;
    bool loadWasAsked = false;
    String assetError;
    String newItemId; // that got a drawing
    bool woodLoaded = false, stampLoaded = false;
    KelvaneDesignItem stampItem;
    SheetPictureParams picture;
    Image sheetPicture; // null when none was asked for
};

/** Builds sheets for the editor in the background. There is room for one request and one response; a newer request
   takes the place of a waiting one, and a build stops as soon as another generation is wanted. */
class SheetBuildWorker
{
public:
    /** The callback runs on the worker's thread after every build, also one that was given up. */
    explicit SheetBuildWorker (std::function<void()> buildEnded);

    /** Its generation is the wanted one from now on. */
    void post (std::unique_ptr<SheetBuildRequest>);

    /** The newest response, once; null when there is none. */
    std::unique_ptr<SheetBuildResponse> takeResponse() { return worker.takeResult(); }

    /** Request, build and response of another generation are given up. */
    void setWantedGeneration (int generation);

    /** A request was posted and its response not taken yet. */
    bool isOutstanding() const { return worker.isBusy(); }

    /** From any thread. */
    bool isBuilding() const { return worker.isWorking(); }

private:
    int wantedGeneration = 0;
    NewestRequestWorker<SheetBuildRequest, SheetBuildResponse> worker;
};
