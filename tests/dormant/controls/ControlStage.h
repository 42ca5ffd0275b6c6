#pragma once

#include "framework/widgets/Stage.h"
#include "framework/core/ProductFolder.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/widgets/colour/SxColorPickerCallback.h"
#include "support/TestPack.h"

#include <gtest/gtest.h>

/** All components of a kind in and below another one. */
template <class Kind>
std::vector<Kind*> findAll (Component& parent)
{
    std::vector<Kind*> found;

    if (auto* match = dynamic_cast<Kind*> (&parent))
        found.push_back (match);

    for (auto* child : parent.getChildren())
        for (auto* match : findAll<Kind> (*child))
            found.push_back (match);

    return found;
}

template <class Kind = Component>
Kind& findNamed (Component& parent, const String& name)
{
    for (auto* match : findAll<Kind> (parent))
        if (match->getName() == name)
            return *match;

    throw std::runtime_error ("no component " + name.toStdString());
}

inline Image paint (Component& component) { return component.createComponentSnapshot (component.getLocalBounds()); }

/** A stage with a column for rows, a product folder of its own, a colour history and a pack of three pictures. */
struct ControlStage : testing::Test, SxControlChangedCallback, SxColorPickerCallback, Slider::Listener
{
    static constexpr SxRgbaPixel red { 255, 200, 30, 40 }, green { 255, 40, 160, 70 }, blue { 255, 30, 90, 220 };

    ControlStage()
    {
        setProductFolder (folder);
        stage.getEffectControlPanel()->setVisible (true);
    }

    ~ControlStage() override
    {
        column->deleteAllChildren();
        runFor (5); // some parts are deleted from a posted call
        setProductFolder (usualFolder);
        folder.deleteRecursively();
    }

    template <class Row>
    Row* add (Row* row)
    {
        column->addAndMakeVisible (row);
        return row;
    }

    void drag (Component& target, Point<int> from, std::initializer_list<Point<int>> steps)
    {
        stage.pressMouse (target, from);

        for (auto step : steps)
        {
            stage.dragMouse (target, step);
            runFor (5);
        }

        stage.releaseMouse (stage.main.getLocalPoint (&target, *std::prev (steps.end())));
        runFor (5);
    }

    void controlChanged (Component* control) override { told.add (control->getName()); }
    void colourChanged (Component* source, SxRgbaPixel colour) override
    {
        told.add (source->getName() + "=" + String::toHexString (colour.getPacked()));
    }
    void sliderValueChanged (Slider* slider) override { told.add (slider->getName()); }

    /** What the owner was told since the last call. */
    String takeTold() { return std::exchange (told, {}).joinIntoString (" "); }

    const File usualFolder = getProductFolder(), folder = File::createTempFile ("controls");
    const TestPack pack = makePackOfWoods();
    ColorHistoryAddon history;
    std::array<SxRgbaPixel, 7> colours { red, green, blue, red, green, blue, red };
    StringArray told;
    Stage stage;
    Component* column = stage.show (new Component(), { 20, 20, 300, 400 });
};
