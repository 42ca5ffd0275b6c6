#include "Gallery.h"

#include "framework/widgets/looks/Palette.h"

static constexpr int titleWidth = 150, margin = 16, headHeight = 26;

void Gallery::add (Row& row, Component& component, Rectangle<int> area)
{
    row.pictures.emplace_back (component.createComponentSnapshot (area, true, 1.0f),
                               component.createComponentSnapshot (area, true, 2.0f));
}

void Gallery::addControl (const String& title, int width, int height, std::function<Component*()> make)
{
    Row row { title, height + 12, {} };

    for (int state = 0; state < 5; ++state)
    {
        Stage stage (400, 300);
        const auto area = Rectangle<int> (30, 30, width, height);
        auto* neighbour = stage.show (new TextButton, { 300, 250, 20, 20 });
        auto* control = make();
        stage.main.addAndMakeVisible (control);
        neighbour->setExplicitFocusOrder (1);
        control->setExplicitFocusOrder (2);
        control->setPositioner (nullptr);
        control->setBounds (area);
        stage.moveMouse (stage.main, { 390, 290 });

        if (state == 1)
            stage.moveMouse (*control, control->getLocalBounds().getCentre());
        else if (state == 2)
            stage.pressMouse (*control, control->getLocalBounds().getCentre());
        else if (state == 3)
        {
            neighbour->grabKeyboardFocus();
            neighbour->moveKeyboardFocusToSibling (true);
        }
        else if (state == 4)
            control->setEnabled (false);

        runFor (30);
        add (row, stage.main, area.expanded (6));
        stage.releaseMouse ({ 390, 290 });
        runFor (10);
    }

    rows.push_back (std::move (row));
}

void Gallery::addScene (const String& title, int width, int height, std::function<void (Stage&)> build,
                        int milliseconds)
{
    Row row { title, height, {} };
    Stage stage (width, height);
    build (stage);
    runFor (milliseconds);
    add (row, stage.main, stage.main.getLocalBounds());
    stage.releaseMouse ({});
    rows.push_back (std::move (row));
}

void Gallery::write (const File& target, int scale) const
{
    int width = 0, height = margin + headHeight;

    for (const auto& row : rows)
    {
        int rowWidth = titleWidth + margin;

        for (const auto& [normal, large] : row.pictures)
            rowWidth += normal.getWidth() + 8;

        width = jmax (width, rowWidth);
        height += row.height + 8;
    }

    Image page (Image::RGB, (width + margin) * scale, (height + margin) * scale, true);
    Graphics g (page);
    g.addTransform (AffineTransform::scale ((float) scale));
    g.fillAll (Colour (Palette::panel));
    g.setFont (12.0f);
    int y = margin + headHeight;

    for (const auto& row : rows)
    {
        int x = titleWidth + margin;
        g.setColour (Colour (0xFFB0B0B0));
        g.drawFittedText (row.title, margin, y, titleWidth - 8, row.height, Justification::centredLeft, 3);

        for (const auto& [normal, large] : row.pictures)
        {
            g.drawImage (scale == 1 ? normal : large, x, y, normal.getWidth(), normal.getHeight(), 0, 0,
                         normal.getWidth() * scale, normal.getHeight() * scale);
            x += normal.getWidth() + 8;
        }

        y += row.height + 8;
    }

    target.deleteFile();
    FileOutputStream out (target);
    PNGImageFormat().writeImageToStream (page, out);
}
