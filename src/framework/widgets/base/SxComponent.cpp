#include "framework/widgets/base/SxComponent.h"

namespace
{
// Waits for the end of the press that a modal component blocked.
class ReleaseWatcher : private Timer, private DeletedAtShutdown
{
public:
    ~ReleaseWatcher() override { clearSingletonInstance(); }

    void add (Component& component, std::function<void()> hook)
    {
        for (const auto& entry : waiting)
            if (entry.component == &component)
                return;

        waiting.push_back ({ &component, std::move (hook) });
        startTimer (10);
    }

    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (ReleaseWatcher)

private:
    struct Entry
    {
        Component::SafePointer<Component> component;
        std::function<void()> hook;
    };

    void timerCallback() override
    {
        if (isMouseDragging())
            return;

        stopTimer();

        for (auto& entry : std::exchange (waiting, {}))
            if (entry.component != nullptr && entry.component->isCurrentlyModal (false))
                entry.hook();
    }

    std::vector<Entry> waiting;
};

JUCE_IMPLEMENT_SINGLETON (ReleaseWatcher)
} // namespace

bool isMouseDragging() { return Desktop::getInstance().getNumDraggingMouseSources() > 0; }

void callWhenMouseIsReleased (Component& modalComponent, std::function<void()> hook)
{
    // window managers report attempts to activate the window in the same way; no release follows those
    if (isMouseDragging())
        ReleaseWatcher::getInstance()->add (modalComponent, std::move (hook));
}

SxComponent::SxComponent (const String& name)
    : Component (name)
{
}

SxComponent::~SxComponent() { deleteAllChildren(); }

void SxComponent::inputAttemptWhenModal()
{
    Component::inputAttemptWhenModal();
    callWhenMouseIsReleased (*this, [this] { mouseUpAttemptWhenModal(); });
}

void SxComponent::mouseUpAttemptWhenModal()
{
    if (inputCallback != nullptr)
        inputCallback->inputOutsideModal (this);
}
