#include "framework/presets/SidePictures.h"

#include "framework/image/ImageDecoder.h"
#include "framework/presets/HoverPreview.h"

Image halvedTowards (int side, Image picture)
{
    while (jmin (picture.getWidth(), picture.getHeight()) > 2 * side)
        picture = picture.rescaled (picture.getWidth() / 2, picture.getHeight() / 2, Graphics::highResamplingQuality);

    return picture;
}

SidePictures::SidePictures (std::function<void (const File&)> pictureRead)
    : onRead (std::move (pictureRead))
{
}

Image SidePictures::find (const File& file)
{
    const auto written = file.getLastModificationTime();
    auto& entry = entries[file];

    if (entry.written != written)
    {
        entry = { written, {} };
        waiting.push_back (file);
        readNext();
    }

    return entry.picture;
}

void SidePictures::readNext()
{
    if (underWay != File() || waiting.empty())
        return;

    if (worker == nullptr)
        worker = std::make_unique<NewestRequestWorker<File, Image>> (
            "Side pictures",
            [] (File& file, const CancelCallback&) { return halvedTowards (HoverPreview::side, decodeImage (file)); },
            [this] { triggerAsyncUpdate(); });

    underWay = waiting.front();
    waiting.erase (waiting.begin());
    worker->post (underWay);
}

void SidePictures::handleAsyncUpdate()
{
    const auto file = std::exchange (underWay, {});

    if (const auto picture = worker->takeResult())
        entries[file].picture = *picture;

    readNext();
    onRead (file);
}
