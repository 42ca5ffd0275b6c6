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
    {
        response.generation = request.generation;
        response.loadWasAsked = request.loadsSomething();
    }

    SheetBuildResponse run()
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
            response.assetError = error.what();
        }

        buildSheet();

        if (! request.fullBuild && ! cancelled())
            response.sheetPicture = request.picture.render (response.result, request.design.colour);

        response.design = std::move (request.design);
        response.stampItem = std::move (request.stampItem);
        response.picture = std::move (request.picture);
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

            if (loadSvgOutlineOnly (request.svgText, outline, response.assetError, cancelled)
                && item.setOutlineFitted (outline, {}, {}, width, height))
                response.newItemId = item.id;
        };

        if (! request.svgAsNewItem)
        {
            for (auto& item : items)
                if (item.id == request.svgTargetId)
                    readInto (item);
        }
        else if (items.size() >= maximumItems)
        {
            response.assetError = tooManyItemsMessage;
        }
        else
        {
            auto item = makeDesignItem (KelvaneDesignItem::clipArt, width, height);
            item.id = request.svgTargetId;
            item.name = request.svgItemName;
            readInto (item);

            if (response.newItemId.isNotEmpty())
                items.push_back (std::move (item));
        }
    }

    void loadAsset()
    {
        if (request.assetCategory == "WoodTextures")
        {
            response.woodLoaded = request.design.setWood (request.assetName);

            if (! response.woodLoaded)
                response.assetError = "This wood could not be loaded.";
        }
        else if (request.assetCategory == "StampShapes")
        {
            auto& item = request.stampItem;

            if (item.loadShapeAsset (request.assetName, request.design.widthMM, request.design.heightMM,
                                     response.assetError, cancelled))
            {
                item.type = KelvaneDesignItem::clipArt;
                item.name =
                    request.assetName.fromLastOccurrenceOf ("/", false, false).upToLastOccurrenceOf (".", false, false);
                response.stampLoaded = true;
            }
        }
    }

    void buildSheet()
    {
        response.result = request.design.buildSheet (
            cancelled, request.fullBuild, request.supportsToTry.has_value() ? &*request.supportsToTry : nullptr,
            { [this] { return request.aboveBridges; } });
    }

    SheetBuildRequest& request;
    const CancelCallback cancelled;
    SheetBuildResponse response;
};
} // namespace

SheetBuildWorker::SheetBuildWorker (std::function<void()> buildEnded)
    : worker (
        "Design sheet geometry", [] (auto& request, auto& cancelled) { return SheetBuild (request, cancelled).run(); },
        std::move (buildEnded))
{
}

void SheetBuildWorker::post (std::unique_ptr<SheetBuildRequest> request)
{
    wantedGeneration = request->generation;
    worker.post (std::move (*request));
}

void SheetBuildWorker::setWantedGeneration (int generation)
{
    if (std::exchange (wantedGeneration, generation) != generation)
        worker.cancel();
}
