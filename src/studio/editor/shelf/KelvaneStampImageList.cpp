#include "studio/editor/shelf/KelvaneStampImageList.h"

#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/panels/SxScroller.h"
#include "studio/editor/shelf/ShapeThumbnail.h"

static constexpr int thumbnailTimer = 7801;

KelvaneStampImageList::KelvaneStampImageList()
    : GenericImageList (false, false, {}, false)
{
    startTimer (thumbnailTimer, 25);
}

KelvaneStampImageList::~KelvaneStampImageList() { stopTimer (thumbnailTimer); }

String KelvaneStampImageList::stampAssetPath (const String& category, const String& name)
{
    return category == "Essentials" ? name : category + "/" + name;
}

void KelvaneStampImageList::setCategory (const String& groupName)
{
    ++generation;
    setItemSource (groupName, {});
    requested.assign ((size_t) itemCount, false);
}

Image KelvaneStampImageList::getItemImage (int index)
{
    if (const auto found = made.find (getAssetPath (index)); found != made.end())
    {
        requested[(size_t) index] = true;
        return found->second;
    }

    static const Image placeholder (Image::RGB, shapeThumbnailSize, shapeThumbnailSize, true);
    return placeholder;
}

void KelvaneStampImageList::refreshItems()
{
    GenericImageList::refreshItems();

    for (auto* button : itemButtons)
        button->setBufferedToImage (false); // its picture will change
}

void KelvaneStampImageList::timerCallback (int timerId)
{
    if (timerId != thumbnailTimer)
        return GenericImageList::timerCallback (timerId);

    takeThumbnail();

    if (! thumbnails.isBusy() && isShowing() && scroller != nullptr)
        requestNextThumbnail();
}

void KelvaneStampImageList::takeThumbnail()
{
    const auto result = thumbnails.takeResult();

    if (result == nullptr || result->thumbnail.isNull())
        return;

    const auto& job = result->job;
    made[stampAssetPath (job.category, job.entry)] = result->thumbnail;

    if (job.generation == generation)
        setItemThumbnail (job.item, result->thumbnail);
}

void KelvaneStampImageList::requestNextThumbnail()
{
    for (int i = 0; i < (int) jmin (itemButtons.size(), requested.size()); ++i)
    {
        if (requested[(size_t) i] || ! itemButtons[(size_t) i]->getBounds().intersects (scroller->getViewArea()))
            continue;

        requested[(size_t) i] = true;

        if (const auto found = made.find (getAssetPath (i)); found != made.end())
            setItemThumbnail (i, found->second);
        else
            return thumbnails.request ({ source, itemNames[i], i, generation });
    }
}

void KelvaneStampImageList::setItemThumbnail (int index, const Image& picture)
{
    if (! isPositiveAndBelow (index, (int) itemButtons.size()))
        return;

    itemButtons[(size_t) index]->setImages (false, true, true, picture, 1.0f, {}, picture, 1.0f, {}, picture, 0.7f, {});
    repaint();
}
