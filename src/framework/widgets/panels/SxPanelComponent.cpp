#include "framework/widgets/panels/SxPanelComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/ColorComponent.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/HorizontalTileComponent.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
void addInset (Component& parent, const String& name, const String& picture, const String& bounds)
{
    auto* inset = new SxImageComponent (name);
    inset->setImage (getInterfaceImage (picture), RectanglePlacement::stretchToFit);
    parent.addAndMakeVisible (inset);
    setRelativeBounds (*inset, bounds);
}
} // namespace

SxPanelComponent::SxPanelComponent (bool withoutTitleBand, bool withExtraBottomMargin)
    : noTitleBand (withoutTitleBand)
    , extraBottomMargin (withExtraBottomMargin)
{
}

SxPanelComponent::~SxPanelComponent() { deleteAllChildren(); }

void SxPanelComponent::setTitle (const String& newTitle)
{
    title = newTitle;

    if (titleLabel != nullptr)
        titleLabel->setText (title, sendNotification);
}

void SxPanelComponent::buildFrame()
{
    auto* container = new SxComponent ("mainContainer");
    addAndMakeVisible (container);
    setRelativeBounds (*container, "0,0, left + parent.width, top + parent.height");

    buildDecoration (*container);

    addBand (*container, "ui_bpanel",
             noTitleBand ? "0, 0, left + parent.width, top + parent.height - 27"
                         : "0, 27, left + parent.width, top + parent.height - 27 - 27");
    addBand (*container, "ui_rpanel-bottom", "0, parent.height - 27, left + parent.width, top+27");

    // the body's well: two inset pictures under a flat dark ground
    const auto wellArea = [this] (const String& left, const String& width)
    {
        if (extraBottomMargin)
            return left + ", 27, left+parent.width - " + width + ", top+parent.height - 27 - 27 - 10";

        return noTitleBand ? left + ", 23, left+parent.width - " + width + ", top+parent.height - 27"
                           : left + ", 27, left+parent.width - " + width + ", top+parent.height - 27 - 27";
    };

    addInset (*container, "topInsetImgComp", "ui_inset-rpanel-top",
              noTitleBand ? "3, 23, left+parent.width - 6, top+27" : "3, 30, left+parent.width - 6, top+27");
    addInset (*container, "centerInsetImgComp", "ui_inset-rpanel-center", wellArea ("3", "6"));

    auto* ground = new ColorComponent();
    ground->colour = Colour (Palette::well);
    ground->setOpaque (true);
    container->addAndMakeVisible (ground);
    setRelativeBounds (*ground, wellArea ("5", "10"));
}

void SxPanelComponent::buildDecoration (Component& container)
{
    if (! noTitleBand)
        addBand (container, "ui_rpanel-top", "0, 0, left+parent.width, top+27");

    titleLabel = new Label ("SxPanelComponentTitleLabel", title);
    titleLabel->setColour (Label::textColourId, Colour (Palette::text));
    titleLabel->setJustificationType (Justification::centred);
    titleLabel->setSize (190, 23);
    addChildComponent (titleLabel);

    if (! noTitleBand)
    {
        titleLabel->setVisible (true);
        setRelativeBounds (*titleLabel, "(parent.width / 2) - (width / 2), 3, left + 190, top + 23");
    }
}
