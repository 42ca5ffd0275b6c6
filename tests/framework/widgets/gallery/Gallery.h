#pragma once

#include "../Stage.h"

/** One page that shows every control in every state, for the eye. */
class Gallery
{
public:
    /** A row with the control made anew for each state: idle, under the mouse, pressed, focused by Tab, disabled. */
    void addControl (const String& title, int width, int height, std::function<Component*()> make);

    /** Something larger in one state; the scene gets a main component of that size and some time to settle. */
    void addScene (const String& title, int width, int height, std::function<void (Stage&)> build,
                   int milliseconds = 700);

    void write (const File& target, int scale) const;

private:
    struct Row
    {
        String title;
        int height;
        std::vector<std::pair<Image, Image>> pictures; /**< at scale 1 and 2 */
    };

    void add (Row&, Component& component, Rectangle<int> area);

    std::vector<Row> rows;
};

void addBasicControls (Gallery&);
void addRowControls (Gallery&);
