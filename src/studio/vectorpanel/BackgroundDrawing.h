#pragma once

#include "framework/core/NewestRequestWorker.h"

/** Something that takes too long to draw while the user drags or zooms. A thread of its own draws the part that is
   seen; until that is ready the last drawings stand in for it, moved and stretched. */
class BackgroundDrawing : private AsyncUpdater
{
public:
    /** Draws a part, in fractions of the whole, into a new image of that size. The part can reach over the edges by a
        pixel. Called on the thread. */
    using Content = std::function<Image (Rectangle<float> part, int width, int height)>;

    /** @param changed  called on the message thread when there is something new to paint */
    BackgroundDrawing (const String& threadName, std::function<void()> changed);

    /** @param standIn  whether the old content may be seen until the new one is drawn */
    void setContent (Content, bool standIn);

    /** Whether painting would show anything yet. */
    bool isReady() const { return sharp.image.isValid(); }

    /** @param area     where the whole of it lies
        @param visible  the part of the component that can be seen */
    void paint (Graphics&, Rectangle<float> area, Rectangle<int> visible);

private:
    struct Drawing
    {
        int content = 0; // number of the content it shows
        Rectangle<float> part;
        Point<int> size;
        Image image;

        bool isLike (const Drawing& other) const
        {
            return content == other.content && part == other.part && size == other.size;
        }

        /** Draws it where it belongs when the whole fills that area.
            @returns what it covers */
        Rectangle<float> draw (Graphics&, Rectangle<float> area, float pixelScale) const;
    };

    struct Job
    {
        Content content;
        Drawing drawing;
    };

    static Drawing makeDrawing (Job&, const CancelCallback&);
    void handleAsyncUpdate() override;
    void order (const Drawing&);

    const std::function<void()> changed;
    Content content;
    int contentNumber = 0;
    Drawing sharp; // the last one
    Drawing whole; // the last one that shows everything: for what comes into view
    Drawing ordered;

    NewestRequestWorker<Job, Drawing> worker;

    JUCE_DECLARE_NON_COPYABLE (BackgroundDrawing)
};
