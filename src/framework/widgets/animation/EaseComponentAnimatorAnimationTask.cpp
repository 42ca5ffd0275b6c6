#include "framework/widgets/animation/EaseComponentAnimatorAnimationTask.h"

#include "framework/widgets/animation/EaseValue.h"

/** A picture of the component that moves or fades in its place. */
class EaseComponentAnimatorAnimationTask::ProxyComponent : public Component
{
public:
    explicit ProxyComponent (Component& original)
        : snapshot (original.createComponentSnapshot (original.getLocalBounds()))
    {
        setBounds (original.getBounds());
        setTransform (original.getTransform());
        setAlpha (original.getAlpha());
        setInterceptsMouseClicks (false, false);

        if (auto* parent = original.getParentComponent())
            parent->addAndMakeVisible (this);
        else if (original.isOnDesktop() && original.getPeer() != nullptr)
            addToDesktop (original.getPeer()->getStyleFlags() | ComponentPeer::windowIgnoresKeyPresses);

        setVisible (true);
        toBehind (&original);
    }

    void paint (Graphics& g) override { g.drawImage (snapshot, getLocalBounds().toFloat()); }

private:
    Image snapshot;
};

EaseComponentAnimatorAnimationTask::EaseComponentAnimatorAnimationTask (Component* c)
    : component (c)
{
}
EaseComponentAnimatorAnimationTask::~EaseComponentAnimatorAnimationTask() { proxy.deleteAndZero(); }

void EaseComponentAnimatorAnimationTask::reset (const Rectangle<int>& finalBounds, float finalAlpha, int milliseconds,
                                                bool useProxy, int type)
{
    msElapsed = 0;
    msTotal = jmax (1, milliseconds);
    easingType = type;
    destination = finalBounds;
    destinationAlpha = finalAlpha;

    const auto now = component->getBounds();
    isMoving = now != destination;
    startAlpha = component->getAlpha();
    isChangingAlpha = finalAlpha != component->getAlpha();

    left = now.getX();
    top = now.getY();
    right = now.getRight();
    bottom = now.getBottom();

    proxy.deleteAndZero();

    if (useProxy)
        proxy = new ProxyComponent (*component);

    component->setVisible (! useProxy);
}

float EaseComponentAnimatorAnimationTask::ease (double start, double end) const
{
    return easeValue (easingType, (float) msElapsed, (float) start, (float) (end - start), (float) msTotal);
}

Rectangle<int> EaseComponentAnimatorAnimationTask::getBoundsNow() const
{
    return Rectangle<int>::leftTopRightBottom ((int) ease (left, destination.getX()),
                                               (int) ease (top, destination.getY()),
                                               (int) std::ceil (ease (right, destination.getRight())),
                                               (int) std::ceil (ease (bottom, destination.getBottom())));
}

bool EaseComponentAnimatorAnimationTask::update (int elapsed)
{
    Component* target = proxy != nullptr ? proxy.getComponent() : component.getComponent();
    msElapsed += elapsed;

    if (target == nullptr || msElapsed < 0 || msElapsed >= msTotal)
    {
        moveToFinalDestination();
        return false;
    }

    const Component::SafePointer<Component> guard (target);
    bool busy = false;

    if (isMoving)
    {
        const auto bounds = getBoundsNow();
        busy = bounds != destination || ! endsOnArrival();

        if (busy)
            target->setBounds (bounds);
    }

    if (isChangingAlpha && guard != nullptr)
    {
        target->setAlpha (ease (startAlpha, destinationAlpha));
        return true;
    }

    if (! busy)
        moveToFinalDestination();

    return busy;
}

void EaseComponentAnimatorAnimationTask::moveToFinalDestination()
{
    if (component == nullptr)
        return;

    component->setAlpha ((float) destinationAlpha);
    component->setBounds (getFinalBounds());

    if (proxy != nullptr && component != nullptr)
        component->setVisible (destinationAlpha > 0);
}
