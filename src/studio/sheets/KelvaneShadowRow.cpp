#include "studio/sheets/KelvaneShadowRow.h"

#include "studio/sheets/SegmentIcons.h"

KelvaneShadowRow::KelvaneShadowRow (const String& name)
    : KelvaneTextSegmentRow (name, { { " ", "No drop shadow under the Design layers." },
                                     { " ", "Drop shadow straight down under every Design layer." },
                                     { " ", "Drop shadow down and to the right under every Design layer." } })
{
    addSegmentIcons (*segments.segmentController, icons,
                     { "icon_segment_shadow_none", "icon_segment_shadow_down", "icon_segment_shadow_downright" },
                     { "No drop shadow", "Drop shadow down", "Drop shadow down-right" });
}

void KelvaneShadowRow::resized()
{
    KelvaneTextSegmentRow::resized();
    layOutSegmentIcons (*segments.segmentController, icons);
}

void KelvaneShadowRow::segmentChosen (int index)
{
    if (onShadowChosen)
        onShadowChosen (jlimit (0, 2, index));
}
