#include "../make_resources/InterfacePictures.h"

// make_tips FILE FILE FILE writes the three pages of the selective mask's tips, at double size: a heading, a picture
// before and after, and what the buttons do.

namespace
{
constexpr int pageWidth = 1360, pageHeight = 954, margin = 60;
const Colour ground (0xFF2D2D2D), light (0xFFFAFAFA), accent (0xFF4FC3D4);

/** What lies over the example picture. */
enum Marks
{
    none = 0,
    hints = 1,
    subjectSelected = 2,
    groundSelected = 4
};

struct Tip
{
    const char *icon, *text;
};

struct Page
{
    const char* heading;
    int before, after;
    std::vector<Tip> tips;
};

const Page pages[] = { { "Paint what you want to select",
                         hints,
                         subjectSelected,
                         { { "brush", "Brush a green line over the subject. It need not reach the edges." },
                           { "auto_fix_normal", "Mark in red what should stay out. The selection shows in blue." } } },
                       { "Let the program find it",
                         none,
                         subjectSelected,
                         { { "highlight_alt", "Auto Select Subject looks for the main subject of the picture." },
                           { "shuffle", "Randomize Mask selects by edges or by detail. Click again for another." } } },
                       { "Turn it round, or start again",
                         subjectSelected,
                         groundSelected,
                         { { "invert_colors", "Invert Mask selects everything that was left out." },
                           { "undo", "Reset clears the selection. Press Apply when you like what you see." } } } };

/** A tree on a hill. */
void drawExample (Graphics& g, Rectangle<float> area, int marks)
{
    const Graphics::ScopedSaveState saved (g);
    g.addTransform (AffineTransform::scale (area.getHeight() / 100).translated (area.getPosition()));

    Path frame;
    frame.addRoundedRectangle (0, 0, 100 * area.getAspectRatio(), 100, 3);
    g.reduceClipRegion (frame);

    g.setGradientFill (ColourGradient::vertical (Colour (0xFFBFD9E8), 0, Colour (0xFFF6E7C8), 80));
    g.fillAll();
    g.setColour (Colour (0xFFC2B280));
    g.fillEllipse (-40, 76, 200, 80);

    Path tree;
    tree.addRectangle (57, 58, 6, 26);
    tree.addEllipse (33, 14, 54, 48);
    g.setColour (Colour (0xFF9A5B34));
    g.fillPath (tree);

    g.setColour (Colours::blue.withAlpha (0.65f));

    if ((marks & subjectSelected) != 0)
        g.fillPath (tree);

    if ((marks & groundSelected) != 0)
    {
        g.fillAll();
        g.setColour (Colour (0xFF9A5B34));
        g.fillPath (tree);
    }

    if ((marks & hints) != 0)
    {
        const PathStrokeType brush (6, PathStrokeType::curved, PathStrokeType::rounded);
        g.setColour (Colours::lime.withAlpha (0.7f));
        g.strokePath (Drawable::parseSVGPath ("M 44 38 C 54 18, 84 30, 62 52"), brush);
        g.setColour (Colours::red.withAlpha (0.7f));
        g.strokePath (Drawable::parseSVGPath ("M 20 16 C 8 40, 12 70, 34 90"), brush);
    }
}

Image drawPage (const Page& page)
{
    auto image = newPicture (pageWidth, pageHeight);
    Graphics g (image);
    g.fillAll (ground);

    auto area = image.getBounds().reduced (margin).toFloat();
    g.setColour (light);
    g.setFont (Font (52.0f));
    g.drawText (page.heading, area.removeFromTop (110), Justification::centredTop);

    auto examples = area.removeFromTop (480);
    drawExample (g, examples.removeFromLeft (570), page.before);
    drawExample (g, examples.removeFromRight (570), page.after);
    g.setColour (accent);
    g.fillPath (iconPath ("chevron_right", examples.getCentre(), 80));

    area.removeFromTop (50);
    g.setFont (Font (32.0f));

    for (auto& tip : page.tips)
    {
        auto line = area.removeFromTop (90);
        g.setColour (accent);
        g.fillPath (iconPath (tip.icon, line.removeFromLeft (80).getCentre().translated (-12, 0), 52));
        g.setColour (light);
        g.drawFittedText (tip.text, line.toNearestInt(), Justification::centredLeft, 2);
    }

    return image;
}
} // namespace

int main (int argc, char** argv)
{
    if (argc != 1 + (int) std::size (pages))
    {
        std::cerr << "usage: make_tips FILE FILE FILE" << std::endl;
        return 1;
    }

    ScopedJuceInitialiser_GUI toolkit;

    for (auto& page : pages)
    {
        MemoryOutputStream jpeg;
        JPEGImageFormat().writeImageToStream (drawPage (page), jpeg);

        const auto file = File::getCurrentWorkingDirectory().getChildFile (String::fromUTF8 (*++argv));

        if (! file.replaceWithData (jpeg.getData(), jpeg.getDataSize()))
        {
            std::cerr << "make_tips: cannot write " << file.getFullPathName() << std::endl;
            return 1;
        }
    }

    return 0;
}
