#include "framework/widgets/panels/SxLayoutController.h"

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxSlider.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

namespace
{
StringArray getBoundsTerms (Component& panel) { return StringArray::fromTokens (getRelativeBounds (panel), ",", {}); }

/** The flag counts only for a panel that has an expression to keep. */
bool keepsOwnBounds (bool flag, Component& panel) { return flag && getBoundsTerms (panel).size() == 4; }
}

SxLayoutController::SxLayoutController (int spacingToUse)
    : spacing (spacingToUse)
    , fader (std::make_unique<EaseComponentAnimator>())
{
}

SxLayoutController::~SxLayoutController() { deleteAllChildren(); }

size_t SxLayoutController::indexOf (const Component* panel) const
{
    auto found = std::find_if (panels.begin(), panels.end(),
                               [panel] (const Panel& p) { return p.component.getComponent() == panel; });
    return (size_t) (found - panels.begin());
}

bool SxLayoutController::isHidden (const Panel& panel) const
{
    return std::find (hiddenPanels.begin(), hiddenPanels.end(), panel.component.getComponent()) != hiddenPanels.end();
}

void SxLayoutController::insertPanel (size_t index, Component* panel, bool keepsBounds)
{
    if (panel != nullptr)
        panels.insert (panels.begin() + (std::ptrdiff_t) jmin (index, panels.size()), Panel { panel, keepsBounds });
}

void SxLayoutController::addPanel (Component* panel) { appendPanel (panel, false); }

void SxLayoutController::appendPanel (Component* panel, bool keepsBounds)
{
    insertPanel (panels.size(), panel, keepsBounds);
}

void SxLayoutController::addFullWidthPanel (Component* panel, bool keepsBounds)
{
    if (panel == nullptr)
        return;

    panel->setPositioner (nullptr);
    panel->setSize (getWidth(), panel->getHeight() == 0 ? 45 : panel->getHeight());
    appendPanel (panel, keepsBounds);
}

void SxLayoutController::combine (const std::vector<Component*>& parts, const StringArray& horizontalTerms,
                                  bool keepsBounds)
{
    auto* row = new SxComponent;
    auto height = 0;

    for (size_t i = 0; i < parts.size(); ++i)
    {
        if (parts[i] == nullptr)
            continue;

        auto partHeight = parts[i]->getHeight();
        height = jmax (height, partHeight);
        row->addAndMakeVisible (parts[i]);
        setRelativeBounds (*parts[i], horizontalTerms[(int) i] + ", top + " + String (partHeight));
    }

    row->setSize (getWidth(), height);
    addAndMakeVisible (row); // owned from now on, also when it never gets laid out
    appendPanel (row, keepsBounds);
}

void SxLayoutController::combinePanels (Component* left, Component* right, bool keepsBounds)
{
    combine ({ left, right },
             { "0, 0, left + (parent.width/2) - 5", "(parent.width/2) + 5, 0, left + parent.width - left" },
             keepsBounds);
}

void SxLayoutController::combineThreePanels (Component* first, Component* second, Component* third, bool keepsBounds)
{
    const String width ("((parent.width - 20) / 3)");
    combine ({ first, second, third },
             { "0, 0, left + " + width, width + " + 10, 0, left + " + width,
               "(" + width + " * 2) + 20, 0, left + parent.width - left" },
             keepsBounds);
}

void SxLayoutController::insertPanelAfter (Component* panel, Component* after, bool keepsBounds)
{
    insertPanel (indexOf (after) + 1, panel, keepsBounds);
}

void SxLayoutController::insertPanelBefore (Component* panel, Component* before, bool keepsBounds)
{
    insertPanel (indexOf (before), panel, keepsBounds);
}

void SxLayoutController::insertPanelAtTop (Component* panel, bool keepsBounds) { insertPanel (0, panel, keepsBounds); }

void SxLayoutController::removePanel (Component* panel)
{
    panels.erase (std::remove_if (panels.begin(), panels.end(),
                                  [panel] (const Panel& p)
                                  { return p.component == nullptr || p.component.getComponent() == panel; }),
                  panels.end());
}

void SxLayoutController::clearPanels() { panels.clear(); }

void SxLayoutController::setPanelTopSpace (Component* panel, int pixels)
{
    for (auto& p : panels)
        if (p.component.getComponent() == panel)
            p.topSpace = pixels;
}

void SxLayoutController::setPanelBottomSpace (Component* panel, int pixels)
{
    for (auto& p : panels)
        if (p.component.getComponent() == panel)
            p.bottomSpace = pixels;
}

SxSlider* SxLayoutController::findSliderById (const String& componentID) const
{
    for (auto& panel : panels)
        if (panel.component != nullptr && panel.component->getComponentID() == componentID)
            if (auto* slider = dynamic_cast<SxSlider*> (panel.component.getComponent()))
                return slider;

    return nullptr;
}

void SxLayoutController::place (Panel& panel, int y)
{
    auto& component = *panel.component;

    if (keepsOwnBounds (panel.keepsBounds, component))
    {
        auto terms = getBoundsTerms (component);
        terms.set (1, String (y));
        setRelativeBounds (component, terms.joinIntoString (","));
        return;
    }

    component.setPositioner (nullptr);
    component.setBounds (0, y, getWidth(), component.getHeight());
}

void SxLayoutController::layoutPanels()
{
    removePanel (nullptr);
    contentHeight = 0;
    auto y = topMargin;

    for (auto& panel : panels)
    {
        auto& component = *panel.component;
        fader->cancelAnimation (&component, true);

        // Children in list order, without taking the keyboard focus from the one that has it.
        if (component.getParentComponent() == this)
            component.toFront (false);
        else if (isHidden (panel))
        {
            component.setVisible (false);
            addChildComponent (component);
        }
        else
            addAndMakeVisible (component);

        if (isHidden (panel))
            continue;

        place (panel, y + panel.topSpace);
        contentHeight = component.getBottom();
        y += panel.topSpace + component.getHeight() + panel.bottomSpace + spacing;
    }
}

int SxLayoutController::computeContentHeight (bool skipHiddenPanels)
{
    removePanel (nullptr);
    contentHeight = 0;
    auto y = topMargin;

    for (auto& panel : panels)
    {
        if (skipHiddenPanels && isHidden (panel))
            continue;

        auto* component = panel.component.getComponent();
        auto height = component->getHeight();

        if (auto* column = dynamic_cast<SxLayoutComponent*> (component))
            height = column->controller->contentHeight;
        else if (auto* nested = dynamic_cast<SxLayoutController*> (component))
            height = nested->contentHeight;

        contentHeight = y + panel.topSpace + height;
        y = contentHeight + panel.bottomSpace + spacing;
    }

    return contentHeight;
}

void SxLayoutController::applyPanelVisibility (int milliseconds, bool layOutAgain)
{
    removePanel (nullptr);
    const auto atOnce = milliseconds <= 5;

    for (auto& panel : panels)
        if (isHidden (panel))
        {
            if (atOnce)
                panel.component->setVisible (false);
            else if (panel.component->isVisible())
                fader->fadeOut (panel.component, milliseconds);
        }

    // Between the two, because a running fade ends where it began.
    if (layOutAgain)
        layoutPanels();

    for (auto& panel : panels)
        if (! isHidden (panel))
        {
            if (atOnce)
            {
                panel.component->setAlpha (1.0f);
                panel.component->setVisible (true);
            }
            else
                fader->fadeIn (panel.component, milliseconds);
        }
}

void SxLayoutController::resized()
{
    for (auto& panel : panels)
        if (panel.component != nullptr && panel.component->getParentComponent() == this
            && panel.component->getPositioner() == nullptr && ! keepsOwnBounds (panel.keepsBounds, *panel.component))
            panel.component->setSize (getWidth(), panel.component->getHeight());
}
