#include "studio/editor/SheetBuildWorker.h"

#include "engine/design/SvgArtwork.h"
#include "studio/editor/ItemLimit.h"

namespace
{
/** What the worker does for one request, up to the response. */
class SheetBuild
{
public:
    SheetBuild (SheetBuildRequest& requestToServe, CancelCallback cancelCallback)
        : request (requestToServe)
        , cancelled (std::move (cancelCallback))
        , response (std::make_unique<SheetBuildResponse>())
    {
        response->generation = request.generation;
    }

    std::unique_ptr<SheetBuildResponse> run()
    {
        try
        {
            if (request.svgText.isNotEmpty() && ! cancelled())
                readDrawing();

            if (request.assetName.isNotEmpty() || request.assetCategory.isNotEmpty())
                if (! cancelled())
                    loadAsset();
        }
        catch (const std::exception& error)
        {
            response->assetError = error.what();
        }

        buildSheet();

        if (! request.fullBuild && ! cancelled())
            response->sheetPicture = request.picture.render (response->result, request.design.colour);

        response->design = std::move (request.design);
        response->stampItem = std::move (request.stampItem);
        response->picture = std::move (request.picture);
        return std::move (response);
    }

private:
    void readDrawing()
    {
        auto& items = request.design.items;
        const auto width = request.design.widthMM, height = request.design.heightMM;

        // The artwork keeps its proportions, and a replaced item its longer side.
        const auto readInto = [&] (KelvaneDesignItem& item)
        {
            Path outline;

            if (loadSvgOutlineOnly (request.svgText, outline, response->assetError, cancelled)
                && item.setOutlineFitted (outline, {}, {}, width, height))
                response->newItemId = item.id;
        };

        if (! request.svgAsNewItem)
        {
            for (auto& item : items)
                if (item.id == request.svgTargetId)
                    readInto (item);
        }
        else if (items.size() >= maximumItems)
        {
            response->assetError = tooManyItemsMessage;
        }
        else
        {
            auto item = makeDesignItem (KelvaneDesignItem::clipArt, width, height);
            item.id = request.svgTargetId;
            item.name = request.svgItemName;
            readInto (item);

            if (response->newItemId.isNotEmpty())
                items.push_back (std::move (item));
        }
    }

    void loadAsset()
    {
        if (request.assetCategory == "WoodTextures")
        {
            response->woodLoaded = request.design.setWood (request.assetName);

            if (! response->woodLoaded)
                response->assetError = "This wood could not be loaded.";
        }
        else if (request.assetCategory == "StampShapes")
        {
            auto& item = request.stampItem;

            if (item.loadShapeAsset (request.assetName, request.design.widthMM, request.design.heightMM,
                                     response->assetError, cancelled))
            {
                item.type = KelvaneDesignItem::clipArt;
                item.name =
                    request.assetName.fromLastOccurrenceOf ("/", false, false).upToLastOccurrenceOf (".", false, false);
                response->stampLoaded = true;
            }
        }
    }

    void buildSheet()
    {
        const auto build = [&] (const KelvaneSheetSolution* kept)
        { return request.design.buildSheet (cancelled, request.fullBuild, kept, &request.aboveBridges); };

        const bool keeps = request.keepBridges && request.fullBuild && request.design.textSheet.autoSupports;
        response->result = build (keeps ? &request.keptBridges : nullptr);

        const auto holds = [&]
        { return response->result.error.isEmpty() && response->result.pieces == request.keptPieces; };

        if (keeps && request.verifyKeptBridges && ! cancelled() && ! holds())
        {
            response->result = build (nullptr);
            response->bridgesRegenerated = true;
        }
    }

    SheetBuildRequest& request;
    const CancelCallback cancelled;
    std::unique_ptr<SheetBuildResponse> response;
};
} // namespace

SheetBuildWorker::SheetBuildWorker (std::function<void()> requestFinishedCallback)
    : Thread ("Design sheet geometry")
    , requestFinished (std::move (requestFinishedCallback))
{
    startThread (Priority::low);
}

SheetBuildWorker::~SheetBuildWorker()
{
    signalThreadShouldExit();
    notify();
    stopThread (-1);
}

void SheetBuildWorker::post (std::unique_ptr<SheetBuildRequest> newRequest)
{
    {
        const ScopedLock scoped (lock);
        std::swap (request, newRequest); // the old one is deleted outside the lock
        updateOutstanding();
    }

    notify();
}

std::unique_ptr<SheetBuildResponse> SheetBuildWorker::takeResponse()
{
    const ScopedLock scoped (lock);
    auto taken = std::move (response);
    updateOutstanding();

    // It may have been ready just before a newer request came.
    return taken != nullptr && taken->generation == wantedGeneration ? std::move (taken) : nullptr;
}

void SheetBuildWorker::dropQueued()
{
    const ScopedLock scoped (lock);
    request = nullptr;
    response = nullptr;
    updateOutstanding();
}

void SheetBuildWorker::run()
{
    while (! threadShouldExit())
    {
        std::unique_ptr<SheetBuildRequest> current;

        {
            const ScopedLock scoped (lock);
            current = std::move (request);
            isBuilding = current != nullptr;
        }

        if (current == nullptr)
        {
            wait (-1);
            continue;
        }

        const int generation = current->generation;
        auto built =
            SheetBuild (*current, [this, generation] { return threadShouldExit() || wantedGeneration != generation; })
                .run();

        {
            const ScopedLock scoped (lock);

            if (! threadShouldExit() && wantedGeneration == generation)
                std::swap (response, built);

            isBuilding = false;
            updateOutstanding();
        }

        lastFinished = generation;
        requestFinished();
    }
}
