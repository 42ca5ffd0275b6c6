#pragma once

#include "engine/design/KelvaneDesign.h"
#include "framework/core/NewestRequestWorker.h"
#include "studio/editor/canvas/SheetPictureParams.h"

/** Something that is put into a design before it is built. It takes too long to load for the message thread. */
struct SheetLoad
{
    enum Kind
    {
        drawing,
        shape, // of the catalogue
        wood   // for the sheet itself
    };

    Kind kind = drawing;
    String source;           // the drawing's text, or the name of the shape or wood; no name turns wood off
    String itemName;         // of a new item
    String itemId;           // whose outline is replaced; empty for a new item
    bool silhouette = false; // of a new item
};

struct SheetBuildRequest
{
    KelvaneDesign design;
    int generation = 0;
    std::optional<SheetLoad> load;

    bool fullBuild = true; // false: compose the outline only, and the picture of it
    SheetPictureParams picture;
    KelvaneBridgeList aboveBridges;

    std::optional<KelvaneSheetSolution> supportsToTry; // before new ones are planned
};

struct SheetBuildResponse
{
    KelvaneDesign design;
    KelvaneSheetResult result;
    int generation = 0;
    std::optional<SheetLoad> load; // the request's, with the id of the item that it is now
    String loadError;              // why the design was left as it is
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
