#pragma once

#include "framework/widgets/base/SxComponent.h"

class EaseComponentAnimator;
class SxSlider;

/** Places panels one below the other.

    The flag that every adding operation takes means: the panel keeps its own horizontal bounds, from its bounds
    expression. Other panels get the controller's whole width. Nothing moves before layoutPanels.
*/
class SxLayoutController : public SxComponent
{
public:
    explicit SxLayoutController (int spacing);
    ~SxLayoutController() override;

    int topMargin = 0;
    int contentHeight = 0;                /**< lower end of the last panel; set by the two operations below */
    std::vector<Component*> hiddenPanels; /**< what applyPanelVisibility fades out */

    void layoutPanels();
    /** The height that layoutPanels would give, without moving anything. */
    int computeContentHeight (bool skipHiddenPanels);
    /** Fades the hidden panels out and the others in, then lays them out again when asked. */
    void applyPanelVisibility (int milliseconds, bool layOutAgain);

    void addPanel (Component* panel);
    void appendPanel (Component* panel, bool keepsBounds);
    void addFullWidthPanel (Component* panel, bool keepsBounds);
    void combinePanels (Component* left, Component* right, bool keepsBounds);
    void combineThreePanels (Component* first, Component* second, Component* third, bool keepsBounds);
    void insertPanelAfter (Component* panel, Component* after, bool keepsBounds);
    void insertPanelBefore (Component* panel, Component* before, bool keepsBounds);
    void insertPanelAtTop (Component* panel, bool keepsBounds);

    /** Takes the panel off the list; it stays a child and is not deleted. */
    void removePanel (Component* panel);
    void clearPanels();

    void setPanelTopSpace (Component* panel, int pixels);
    void setPanelBottomSpace (Component* panel, int pixels);

    /** The panel of this component ID when it is a slider, or null. */
    SxSlider* findSliderById (const String& componentID) const;

    void resized() override;

private:
    struct Panel
    {
        Component::SafePointer<Component> component;
        bool keepsBounds = false;
        int topSpace = 0, bottomSpace = 0;
    };

    void insertPanel (size_t index, Component* panel, bool keepsBounds);
    size_t indexOf (const Component* panel) const;
    bool isHidden (const Panel&) const;
    void combine (const std::vector<Component*>& parts, const StringArray& horizontalTerms, bool keepsBounds);
    void place (Panel&, int y);

    int spacing;
    std::vector<Panel> panels;
    std::unique_ptr<EaseComponentAnimator> fader;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLayoutController)
};
