#include "sheets/KelvaneEffect.h"

#include "widgets/SxComboBox.h"
#include "widgets/SxMainTabComponent.h"

template <class Action>
static void forEachDescendant (Component& parent, const Action& action)
{
    for (auto* child : parent.getChildren())
    {
        action (*child);
        forEachDescendant (*child, action);
    }
}

void KelvaneEffect::refreshInspectorState()
{
    constexpr int imported = KelvaneDesignItem::importedShape;
    const bool hasArtwork = sourcePicture != nullptr || svgDrawable != nullptr;

    const auto refresh = [&] (Component& control)
    {
        const auto id = control.getName();

        if (auto* shapes = dynamic_cast<SxComboBox*> (&control); shapes != nullptr && id == "kelvaneShape")
        {
            shapes->setItemEnabled (imported, hasArtwork || shape == imported);
            shapes->setSelectedId (hasArtwork ? imported : shape, dontSendNotification);
        }
        else if (auto* note = dynamic_cast<Label*> (&control); note != nullptr && id == "kelvaneNote")
        {
            note->setText (svgDrawable != nullptr ? "SVG colors and curves are preserved. Choose a shape to replace "
                                                    "the imported artwork."
                                                  : "Choose a shape, import SVG, or vectorize an image into grouped "
                                                    "pieces. Use Selection to move, resize and rotate.",
                           dontSendNotification);
        }
        else if (id == "kelvaneColor")
        {
            control.setEnabled (! hasArtwork);
        }
        else if (id == "kelvaneShadowSoftnessDistance" || id == "kelvaneShadowOpacity")
        {
            control.setEnabled (shadowEnabled);
        }
    };

    for (auto* page : tabComponents)
        forEachDescendant (*page, refresh);
}
