#include "framework/presets/PresetImageButtonHoverOverComponent.h"

#include "framework/presets/PresetImageListButton.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/Caption.h"

PresetImageButtonHoverOverComponent::PresetImageButtonHoverOverComponent (const String& name,
                                                                          PresetImageListButton& button)
{
    setName (name);
    setSize (HoverPreview::side, HoverPreview::side);
    setColour ({ 255, 52, 52, 52 });

    // Centred: stretched into the room under the name, every circle of a design would be oval.
    auto* view = new ImageComponent();
    view->setImage (button.getPicture(), RectanglePlacement::centred);
    addAndMakeVisible (view);
    setRelativeBounds (*view, "0, 22, parent.width, parent.height");

    auto* label = addCaption (*this, "presetHoverOverLabel", button.presetFile.getFileNameWithoutExtension(),
                              "(parent.width / 2) - (250 / 2), 3, left + 250, top + 45", Justification::centredTop);
    label->setFont (Font (17.0f));
    label->setMinimumHorizontalScale (1.0f);
}
