#include "framework/widgets/host/BrowseForImage.h"

#include "framework/image/ImageFiles.h"
#include "framework/widgets/host/AppHost.h"

void browseForImageFile (std::function<void (const File&)> chosen)
{
    if (auto* host = AppHost::getInstance())
        host->chooseFile ("Image Selection", "*.jpg;*.jpeg;*.png;*.tiff;*.tif", std::move (chosen));
    else
        chosen ({});
}

void browseAndLoadImageFile (std::function<void (SxRef<SxImageRgbaBytes>)> loaded)
{
    browseForImageFile ([loaded = std::move (loaded)] (const File& file)
                        { loaded (file != File() ? loadImageFile (file) : nullptr); });
}
