#pragma once

#include "studio/sheets/KelvaneTextSegmentRow.h"

/** Chooses where the shadow of the Design sheets falls: 0 nowhere, 1 straight down, 2 down and to the right. */
class KelvaneShadowRow : public KelvaneTextSegmentRow
{
public:
    explicit KelvaneShadowRow (const String& name);

    void segmentChosen (int index) override;
    void resized() override;

    std::function<void (int index)> onShadowChosen;

private:
    std::array<ImageComponent, 3> icons;
};
