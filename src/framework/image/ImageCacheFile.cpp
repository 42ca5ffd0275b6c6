#include "framework/image/ImageCacheFile.h"

#include "framework/core/ProductFolder.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/ImageEncoder.h"

class ImageCacheFile::Pimpl : private Timer, private DeletedAtShutdown
{
public:
    ~Pimpl() override
    {
        stopTimer();
        folder.deleteRecursively();
        instance = nullptr;
    }

    static Pimpl& get()
    {
        if (instance == nullptr)
            instance = new Pimpl();

        return *instance;
    }

    Image find (const String& key)
    {
        const ScopedLock scope (lock);

        // The newest comes first.
        for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
            if (entry->key == key)
                return entry->image;

        auto image = decodeImage (getFile (key));

        if (image.isValid())
            remember (image, key);

        return image;
    }

    void add (const Image& image, const String& key)
    {
        const auto file = getFile (key);
        file.deleteFile();
        folder.createDirectory();

        if (FileOutputStream stream (file); stream.openedOk())
            encodeRawImage (image, stream);

        const ScopedLock scope (lock);
        remember (image, key);
    }

    void releaseUnused()
    {
        const ScopedLock scope (lock);
        removeIf ([] (const Entry& entry) { return ! isInUse (entry); });
    }

    std::atomic<uint32> timeoutMs { 2000 };

private:
    struct Entry
    {
        Image image;
        String key;
        uint32 lastUse;
    };

    Pimpl() { folder.deleteRecursively(); }

    static bool isInUse (const Entry& entry) { return entry.image.getReferenceCount() > 1; }

    // Whatever stands in a key, its file lies in the folder.
    File getFile (const String& key) const { return folder.getChildFile (URL::addEscapeChars (key, true) + ".jpg"); }

    void remember (const Image& image, const String& key)
    {
        constexpr int periodMs = 2000;

        if (! isTimerRunning())
            startTimer (periodMs);

        entries.push_back ({ image, key, Time::getApproximateMillisecondCounter() });
    }

    template <class Condition>
    void removeIf (Condition&& condition)
    {
        entries.erase (std::remove_if (entries.begin(), entries.end(), condition), entries.end());
    }

    void timerCallback() override
    {
        const auto now = Time::getApproximateMillisecondCounter();
        const ScopedLock scope (lock);

        removeIf (
            [&] (Entry& entry)
            {
                if (isInUse (entry))
                    entry.lastUse = now;

                // Earlier than the last use: the counter has started again.
                return now > entry.lastUse + timeoutMs || now + 1000 < entry.lastUse;
            });

        if (entries.empty())
            stopTimer();
    }

    static Pimpl* instance;

    const File folder = getProductFolder().getChildFile ("ImageCache");
    std::vector<Entry> entries;
    CriticalSection lock;
};

ImageCacheFile::Pimpl* ImageCacheFile::Pimpl::instance = nullptr;

Image ImageCacheFile::getFromCache (const String& key) { return key.isEmpty() ? Image() : Pimpl::get().find (key); }

void ImageCacheFile::addImageToCache (const Image& image, const String& key)
{
    if (image.isValid())
        Pimpl::get().add (image, key);
}

void ImageCacheFile::setCacheTimeout (int milliseconds) { Pimpl::get().timeoutMs = (uint32) jmax (0, milliseconds); }

void ImageCacheFile::releaseUnusedImages() { Pimpl::get().releaseUnused(); }
