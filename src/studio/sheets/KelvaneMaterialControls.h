#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "framework/widgets/host/GenericImageListCallback.h"

struct KelvaneDesign;
class GenericImageList;
class SxColorChipSelectionSlider;
class SxLabelColorPicker;
class SxLabelImageList;
class SxLabelSegmentController;
class SxLabelSlider;

/** Edits the material of a design: a plain colour or a wood, its grain and tint, and the depth of the surface.

    Everything but the wood is written into the design at once. The panel is lower while it shows a colour. Owners may
    delete it in any callback but have to wait with that for a later message while a control of it is being used. */
class KelvaneMaterialControls : public SxComponent,
                                public SxControlChangedCallback,
                                public SxColorPickerCallback,
                                public Slider::Listener,
                                public GenericImageListCallback
{
public:
    /** The controls' names begin with the prefix. The design must outlive the panel. */
    KelvaneMaterialControls (const String& prefix, KelvaneDesign&);
    ~KelvaneMaterialControls() override;

    /** Shows the design. A wood that the owner is still to load is shown in place of the design's own. */
    void updateFromDesign (const String* pendingWood = nullptr);
    void refreshColour();

    bool showsWood() const { return woodMode; }
    int getPreferredHeight() const { return woodMode ? 222 : 108; }

    void closeWoodList();

    std::function<void (bool sliding)> onChanged; // sliding: a drag that goes on, of a slider or through the colours
    std::function<void (const String& library, const String& wood)> onWoodChosen; // an empty wood turns wood off
    std::function<void()> onSliderPressed, onSliderReleased;
    std::function<void()> onLayoutChanged; // the preferred height is another one

    void updateComponent() override { updateFromDesign(); }
    void resized() override;
    void controlChanged (Component*) override;
    void colourChanged (Component*, SxRgbaPixel) override;
    void sliderValueChanged (Slider*) override;
    void sliderDragStarted (Slider*) override;
    void sliderDragEnded (Slider*) override;
    void imageListItemSelected (Component*, int index) override;

private:
    void addWoodNames();
    void materialChosen();
    void changed (bool sliding);

    KelvaneDesign& design;
    SxRgbaPixel colourModel, tintModel;
    bool woodMode = false;

    // children
    SxLabelSegmentController *material, *grain;
    SxLabelColorPicker* colour;
    SxLabelImageList* woodChooser;
    SxColorChipSelectionSlider* tint;
    SxLabelSlider* surface;
    std::array<ImageComponent, 2> materialIcons, grainIcons;
};

/** "white_oak_t" is "White Oak" to the user. */
String getWoodCaption (const String& name);
