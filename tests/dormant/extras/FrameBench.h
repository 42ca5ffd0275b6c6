#pragma once

#include "TestFrame.h"
#include "support/TestView.h"

/** The frame's window for tests of panels. With KELVANE_PICTURES naming a folder, keepPicture writes into it. */
class FrameBench : public Frame
{
protected:
    /** Paints the whole window, and does so again at another width. */
    void keepPicture (const String& name)
    {
        const auto folder = SystemStats::getEnvironmentVariable ("KELVANE_PICTURES", {});
        const auto size = app->getLocalBounds();

        for (const int width : { size.getWidth() - 200, size.getWidth() })
        {
            app->setSize (width, size.getHeight());
            const auto picture = app->createComponentSnapshot (app->getLocalBounds());

            if (MemoryOutputStream png; folder.isNotEmpty() && PNGImageFormat().writeImageToStream (picture, png))
                File (folder + "/" + name + String (width) + ".png").replaceWithData (png.getData(), png.getDataSize());
        }
    }

    MouseEvent mouseAt (Point<float> place) const { return eventSource.event (place); }

    static void click (Button& button)
    {
        button.triggerClick();
        runMessages (10);
    }

    /** The first of that name, at any depth. */
    template <class Type = Button>
    static Type* find (Component& parent, const String& name)
    {
        for (auto* child : parent.getChildren())
            if (auto* found = child->getName() == name ? dynamic_cast<Type*> (child) : find<Type> (*child, name))
                return found;

        return nullptr;
    }

private:
    TestView eventSource;
};
