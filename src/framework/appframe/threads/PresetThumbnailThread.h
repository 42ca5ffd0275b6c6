#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** Renders every preset on a small copy of the document's picture, at low priority, until it is deleted. */
class PresetThumbnailThread : public Thread
{
public:
    using Receiver = std::function<void (const File&, SxRef<SxImageRgbaBytes>)>;

    /** Starts at once. The receiver is called on the message thread, never after the thread was deleted there. */
    PresetThumbnailThread (std::vector<File> presets, const SxImageRgbaBytes& picture, Receiver);
    ~PresetThumbnailThread() override;

private:
    void run() override;

    const std::vector<File> presets;
    const SxRef<SxImageRgbaBytes> picture;
    const std::shared_ptr<Receiver> receiver;
    const float renderScale;
};
