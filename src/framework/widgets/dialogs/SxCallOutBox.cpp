#include "framework/widgets/dialogs/SxCallOutBox.h"

#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

SxCallOutBox::SxCallOutBox (Component& content, const Rectangle<int>& area, Component* parent, bool onlyVertical)
    : CallOutBox (content, area, parent)
    , ComponentMovementWatcher (this)
    , targetArea (area)
    , availableArea (parent != nullptr ? parent->getLocalBounds()
                                       : Desktop::getInstance().getDisplays().getDisplayForRect (area)->userArea)
    , verticalOnly (onlyVertical)
{
    if (verticalOnly)
        reposition();
}

SxCallOutBox::~SxCallOutBox() = default;

Component* SxCallOutBox::findParentFor (Component& target)
{
    auto* host = AppHost::getInstance();
    auto* window = host != nullptr ? host->getMainWindow() : nullptr;
    return window != nullptr ? window : target.getTopLevelComponent();
}

void SxCallOutBox::beginModal()
{
    if (auto* host = AppHost::getInstance())
        host->beginModalPanel (this, 0);
    else
        enterModalState (false);
}

void SxCallOutBox::endModal()
{
    if (auto* host = AppHost::getInstance())
        host->endModalPanel (this);
    else
        exitModalState (0);
}

void SxCallOutBox::mouseUpAttemptWhenModal()
{
    closed = true;

    if (AppHost::getInstance() != nullptr && AppHost::getInstance()->isQuitRequested())
        return;

    endModal();
    setVisible (false);

    // Nothing after this: the listener may delete the box.
    if (auto* listener = std::exchange (closeListener, nullptr))
        listener->controlChanged (this);
}

void SxCallOutBox::inputAttemptWhenModal()
{
    auto* parent = getParentComponent();
    auto mouse = parent != nullptr ? parent->getMouseXYRelative() : Desktop::getMousePosition();

    // A click on the control that opened the box only closes it: the press stays blocked until it is over.
    if (swallowsClosingClick || targetArea.contains (mouse))
        dismiss();
    else
        mouseUpAttemptWhenModal();
}

// Posted, since the listener may delete the box and the window may just be going down.
void SxCallOutBox::componentVisibilityChanged()
{
    if (! closed && ! isShowing())
        MessageManager::callAsync (
            [self = SafePointer<SxCallOutBox> (this)]
            {
                if (self != nullptr && ! self->closed && ! self->isShowing())
                    self->mouseUpAttemptWhenModal();
            });
}

bool SxCallOutBox::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey)
        return false;

    mouseUpAttemptWhenModal();
    return true;
}

bool SxCallOutBox::canModalEventBeSentToComponent (const Component* target)
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getDocumentHost() : nullptr;
    return documentPassThrough && document != nullptr && target == &document->getViewComponent();
}

void SxCallOutBox::childBoundsChanged (Component*) { reposition(); }

void SxCallOutBox::setArrowSize (float newSize)
{
    arrowSize = newSize;
    CallOutBox::setArrowSize (newSize);
}

void SxCallOutBox::reposition() { updatePosition (targetArea, availableArea); }

void SxCallOutBox::updatePosition (const Rectangle<int>& newTargetArea, const Rectangle<int>& newAvailableArea)
{
    if (verticalOnly)
        place (newTargetArea, newAvailableArea, { Side::below, Side::above });
    else
        place (newTargetArea, newAvailableArea, { Side::below, Side::right, Side::left, Side::above });
}

void SxCallOutBox::place (const Rectangle<int>& newTargetArea, const Rectangle<int>& newAvailableArea,
                          std::initializer_list<Side> sides)
{
    targetArea = newTargetArea;
    availableArea = newAvailableArea;

    auto* content = getChildComponent (0);

    if (content == nullptr)
        return;

    const auto border = getBorderSize();
    const auto halfWidth = (content->getWidth() + border * 2) / 2, halfHeight = (content->getHeight() + border * 2) / 2;
    const auto overlap = (float) border - arrowSize;
    const auto centres = availableArea.reduced (halfWidth, halfHeight).toFloat();
    const auto targetCentre = targetArea.getCentre().toFloat();

    auto nearest = std::numeric_limits<float>::max();
    Point<float> tip, centre;

    for (auto side : sides)
    {
        // The tip of the arrow, and the line on which the middle of the box may lie.
        const auto vertical = side == Side::below || side == Side::above;
        const auto direction = side == Side::below || side == Side::right ? 1.0f : -1.0f;
        const auto area = targetArea.toFloat();
        const auto candidate = side == Side::below   ? Point<float> (targetCentre.x, area.getBottom())
                               : side == Side::above ? Point<float> (targetCentre.x, area.getY())
                               : side == Side::right ? Point<float> (area.getRight(), targetCentre.y)
                                                     : Point<float> (area.getX(), targetCentre.y);
        const auto away = direction * ((float) (vertical ? halfHeight : halfWidth) - overlap);
        const auto along = (float) ((vertical ? halfWidth : halfHeight) - border * 2);
        const auto offset = vertical ? Point<float> (0.0f, away) : Point<float> (away, 0.0f);
        const auto reach = vertical ? Point<float> (along, 0.0f) : Point<float> (0.0f, along);
        const Line<float> line (candidate + offset - reach, candidate + offset + reach);

        const auto middle =
            Line<float> (centres.getConstrainedPoint (line.getStart()), centres.getConstrainedPoint (line.getEnd()))
                .findNearestPointTo (targetCentre);
        // Near an edge the box moves along its target; only a side without room for it is out of the question.
        const auto start = line.getStart();
        const auto hasRoom = vertical ? start.y >= centres.getY() && start.y <= centres.getBottom()
                                      : start.x >= centres.getX() && start.x <= centres.getRight();
        const auto distance = middle.getDistanceFrom (candidate) + (hasRoom ? 0.0f : 1000.0f);

        if (distance < nearest)
        {
            nearest = distance;
            tip = candidate;
            centre = middle;
        }
    }

    // The toolkit's box keeps the tip to itself. A target that is one point leaves it no choice.
    CallOutBox::updatePosition (Rectangle<int> (tip.toInt(), tip.toInt()), availableArea);
    setTopLeftPosition ((int) (centre.x - (float) halfWidth), (int) (centre.y - (float) halfHeight));
    resized(); // draws the arrow anew
}
