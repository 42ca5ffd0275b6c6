#pragma once

#include "framework/core/NewestRequestWorker.h"

/** The pictures that lie beside presets, often photographs at full size. Each is read once in the background and kept
    small, until its file changes. Message thread. */
class SidePictures : private AsyncUpdater
{
public:
    explicit SidePictures (std::function<void (const File&)> pictureRead);
    ~SidePictures() override { cancelPendingUpdate(); }

    /** Null when there is none, and as long as it is being read. */
    Image find (const File&);

private:
    struct Entry
    {
        Time written;
        Image picture;
    };

    void handleAsyncUpdate() override;
    void readNext();

    const std::function<void (const File&)> onRead;
    std::map<File, Entry> entries;
    std::vector<File> waiting;
    File underWay;
    std::unique_ptr<NewestRequestWorker<File, Image>> worker; // once there is something to read
};

/** Halved until no side is more than twice as long. The toolkit blends only neighbouring pixels, so thin lines survive
    only in halves. */
Image halvedTowards (int side, Image);
