#include "studio/sheets/KelvaneBridgesRow.h"

#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "engine/sheetbuild/SupportModes.h"
#include "studio/sheets/SheetHost.h"

namespace
{
enum SegmentIndex
{
    unknown = -1,
    none,
    smart,
    strong
};
} // namespace

KelvaneBridgesRow::KelvaneBridgesRow (const String& name)
    : KelvaneTextSegmentRow (
        name, { { "None", "No bridges on any sheet, for stickers or vinyl. Hand-drawn bridges come back with Smart or "
                          "Strong." },
                { "Smart", "Automatic bridges on every sheet: the fewest needed, sized to each piece. Hand-drawn "
                           "bridges stay." },
                { "Strong", "Automatic bridges on every sheet: more of them, sized to each piece. Hand-drawn bridges "
                            "stay." } })
{
}

void KelvaneBridgesRow::updateFromSheets (Label& label)
{
    KelvaneTextSheet settings;
    auto* host = SheetHost::getInstance();
    const auto common = host != nullptr ? host->getCommonBridgesMode (&settings) : CommonBridges::noSheets;
    int segment = unknown;
    String text ("Bridges");

    if (common == CommonBridges::noSheets)
        segment = smart;
    else if (common == CommonBridges::none)
        segment = none;
    else if (common == CommonBridges::different)
        text << ": Per sheet";
    else if (! settings.autoSupports)
        text << ": Manual supports";
    else if (settings.supportPattern == SupportPattern::smart)
        segment = smart;
    else if (settings.supportPattern == SupportPattern::strong)
        segment = strong;
    else
        text << ": " << getSupportPatternLabel (settings.supportPattern);

    setEnabled (common != CommonBridges::noSheets);
    selectSegment (segment);
    label.setEnabled (isEnabled());
    label.setText (text, dontSendNotification);
}

void KelvaneBridgesRow::segmentChosen (int index)
{
    // the inspector may be built anew in the call
    if (const auto report = onModeChosen)
        report (index == none ? noBridgesMode
                              : getModeOfPattern (index == strong ? SupportPattern::strong : SupportPattern::smart));
}
