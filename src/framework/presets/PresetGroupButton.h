#pragma once

#include "framework/core/toolkit.h"

/** Shows the name of the chosen group of presets, its button text, behind an arrow. */
class PresetGroupButton : public Button
{
public:
    explicit PresetGroupButton (Colour textColour);

    static Font getFont() { return { 14.0f, Font::bold }; }

    void paintButton (Graphics&, bool over, bool down) override;

private:
    const Colour textColour;
};
