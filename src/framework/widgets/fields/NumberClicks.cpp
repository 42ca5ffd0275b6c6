#include "framework/widgets/fields/NumberClicks.h"

void selectAllOnClick (TextEditor& field)
{
    struct Clicks : MouseListener
    {
        void mouseUp (const MouseEvent& event) override
        {
            if (! event.mouseWasDraggedSinceMouseDown() && ! event.mods.isPopupMenu())
                selectAll (event);
        }

        void mouseDoubleClick (const MouseEvent& event) override { selectAll (event); }

        static void selectAll (const MouseEvent& event)
        {
            if (auto* clicked = dynamic_cast<TextEditor*> (event.eventComponent))
                clicked->selectAll();
        }
    };

    static auto* clicks = new Clicks; // fields may outlive every static object
    field.addMouseListener (clicks, false);
}
