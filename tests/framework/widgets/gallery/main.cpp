#include "Gallery.h"

// widgets_gallery FOLDER writes gallery-1x.png and gallery-2x.png there.
class GalleryApplication : public JUCEApplication
{
public:
    const String getApplicationName() override { return "KelvaneStudioGallery"; }
    const String getApplicationVersion() override { return "1"; }
    bool moreThanOneInstanceAllowed() override { return true; }

    void initialise (const String& folder) override
    {
        MessageManager::callAsync (
            [folder]
            {
                Gallery gallery;
                addBasicControls (gallery);
                addRowControls (gallery);

                const auto target = File::getCurrentWorkingDirectory().getChildFile (folder.unquoted());
                gallery.write (target.getChildFile ("gallery-1x.png"), 1);
                gallery.write (target.getChildFile ("gallery-2x.png"), 2);
                quit();
            });
    }

    void shutdown() override {}
};

START_JUCE_APPLICATION (GalleryApplication)
