#include "framework/tools/ColorHistoryAddon.h"

#include "framework/core/ProductFolder.h"
#include "framework/widgets/colour/ColorHistoryChangedCallback.h"

#include <gtest/gtest.h>

TEST (ColorHistory, KeepsTheLastColoursAndTheirFile)
{
    struct Receiver : ColorHistoryChangedCallback
    {
        void colorHistoryChanged (std::vector<SxRgbaPixel> colours, bool edited) override
        {
            last = colours;
            ++(edited ? edits : loads);
        }

        std::vector<SxRgbaPixel> last;
        int edits = 0, loads = 0;
    };

    const File folder = File::getSpecialLocation (File::tempDirectory).getNonexistentChildFile ("history", {});
    setProductFolder (folder);

    Receiver receiver;
    ColorHistoryAddon history;
    history.setChangedCallback (&receiver);
    history.loadFile();
    EXPECT_EQ (receiver.loads, 0);

    for (int i = 0; i < 28; ++i)
        history.addColour ({ 255, (uint8) i, 0, 0 });

    history.addColour ({ 255, 5, 0, 0 });
    EXPECT_EQ (receiver.edits, 28);
    EXPECT_EQ (history.getColours().size(), 27u);
    EXPECT_EQ (history.getColours().front().red, 27);
    EXPECT_EQ (history.getColours().back().red, 1);

    history.removeColour ({ 255, 27, 0, 0 });
    EXPECT_EQ (history.getColours().size(), 27u);
    EXPECT_EQ (history.getColours().front().red, 26);

    ColorHistoryAddon next;
    next.setChangedCallback (&receiver);
    next.loadFile();
    EXPECT_EQ (receiver.loads, 1);
    EXPECT_EQ (next.getColours(), history.getColours());
    EXPECT_EQ (receiver.last, history.getColours());

    folder.deleteRecursively();
}
