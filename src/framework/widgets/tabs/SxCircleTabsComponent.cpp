#include "framework/widgets/tabs/SxCircleTabsComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxCircleTabsComponent::SxCircleTabsComponent (int numberOfDots)
    : count (numberOfDots)
{
}

SxCircleTabsComponent::~SxCircleTabsComponent() { deleteAllChildren(); }

void SxCircleTabsComponent::selectCircle (int index)
{
    for (int i = 0; i < (int) dots.size(); ++i)
        dots[(size_t) i]->setImage (getInterfaceImage (i == index ? "swipe_dot_active" : "swipe_dot_normal"));
}

void SxCircleTabsComponent::buildCircles()
{
    if (getWidth() == 0)
        return;

    static constexpr int dotSize = 7, step = dotSize + 5, height = dotSize + 3;
    const auto width = step * count;

    dots.clear();
    holder = new SxComponent ("circleTabHolderComponent");
    addAndMakeVisible (holder);
    setRelativeBounds (*holder, String::formatted ("(parent.width / 2) - %d, (parent.height / 2) - %d, left + %d, "
                                                   "top + %d",
                                                   width / 2, height / 2, width, height));

    for (int i = 0; i < count; ++i)
    {
        auto* dot = new SxImageComponent();
        dot->setImagePlacement (RectanglePlacement::stretchToFit);
        dot->setBounds (i * step, 0, dotSize, dotSize);
        holder->addAndMakeVisible (dot);
        dots.push_back (dot);
    }

    selectCircle (0);
}

void SxCircleTabsComponent::setCount (int newCount)
{
    deleteAllChildren();
    dots.clear();
    holder = nullptr;
    count = newCount;
    buildCircles();
}
