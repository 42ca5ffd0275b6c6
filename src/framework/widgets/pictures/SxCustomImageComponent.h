#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/pictures/SxCustomImageComponentCallback.h"

class SxImageAlphaByte;
class SxImageButton;

/** A row where the user supplies a picture: by a click on the thumbnail, or by dropping a file on the row. */
class SxCustomImageComponent : public SxComponent,
                               public SxControlChangedCallback,
                               public Button::Listener,
                               public FileDragAndDropTarget
{
public:
    /** The name is not used: owners keep a pointer. */
    SxCustomImageComponent (const String& name, const String& captionText);
    ~SxCustomImageComponent() override;

    /** Shows a picture, or the placeholder for null, and tells nobody. */
    void setImage (SxImageRgbaBytes*);
    void setAlphaImage (SxImageAlphaByte*);
    /** Loads an existing file; any other path clears the row. */
    void setImageFile (const String& path, bool notify);
    void loadImage (const String& path, bool notify);
    void clearImage();
    void browseForImage();

    std::vector<SxCustomImageComponentCallback*> listeners; /**< told in order */
    bool hasImage = false;

    void updateComponent() override {}
    void controlChanged (Component*) override {}
    void buttonClicked (Button*) override;
    bool isInterestedInFileDrag (const StringArray& files) override;
    void filesDropped (const StringArray& files, int x, int y) override;

    Label* caption;                 /**< child */
    SxImageButton* thumbnailButton; /**< child */
    SxImageButton* closeButton;     /**< child, shown with a picture */

private:
    void showThumbnail (const Image&);

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxCustomImageComponent)
};
