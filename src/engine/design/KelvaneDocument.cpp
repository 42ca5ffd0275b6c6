#include "engine/design/KelvaneDocument.h"

#include "framework/core/Numbers.h"
#include "framework/core/SxPropertySet.h"

#include <cmath>

namespace
{
constexpr double minimumSideMM = 1.0, maximumSideMM = 10000.0;
constexpr double wantedPixels = 4000000.0;
constexpr double maximumPixelsPerMM = 150.0 / 25.4;
constexpr double defaultDpi = 300.0;
constexpr int projectVersion = 5;

bool isPossibleSide (double mm) { return std::isfinite (mm) && mm >= minimumSideMM && mm <= maximumSideMM; }

double readSideFromDpi (const SxPropertySet& set, const char* key, int pixels)
{
    const auto dpi = finiteNumber (set.getValue (key), defaultDpi);
    return pixels * 25.4 / (dpi > 0 ? dpi : defaultDpi);
}
}

bool KelvaneDocument::isPossiblePixelSize (Point<int> size)
{
    return jmin (size.x, size.y) >= minimumSidePixels && jmax (size.x, size.y) <= maximumSidePixels
           && size.x * size.y <= maximumPixels;
}

KelvaneDocument KelvaneDocument::load (const SxPropertySet& set, int imageWidth, int imageHeight)
{
    KelvaneDocument document;
    document.showGridAndRulers = set.getBoolValue ("KelvaneShowGridAndRulers", true);
    document.laserSetup = set.getValue ("KelvaneLaserSetup");

    if (set.getIntValue ("KelvaneProjectVersion", 1) < 2)
    {
        document.widthMM = readSideFromDpi (set, "doc_WidthDPI", imageWidth);
        document.heightMM = readSideFromDpi (set, "doc_HeightDPI", imageHeight);
    }
    else
    {
        document.widthMM = finiteNumber (set.getValue ("KelvaneWidthMM"), document.widthMM);
        document.heightMM = finiteNumber (set.getValue ("KelvaneHeightMM"), document.heightMM);
        document.displayUnit = set.getIntValue ("KelvaneDisplayUnit", 0) == 1 ? 1 : 0;
    }

    return document;
}

void KelvaneDocument::save (SxPropertySet& set) const
{
    set.setIntValue ("KelvaneProjectVersion", projectVersion);
    set.setValue ("KelvaneWidthMM", fixedNumber (widthMM, 15));
    set.setValue ("KelvaneHeightMM", fixedNumber (heightMM, 15));
    set.setIntValue ("KelvaneDisplayUnit", displayUnit);
    set.setBoolValue ("KelvaneShowGridAndRulers", showGridAndRulers);
    set.setValue ("KelvaneLaserSetup", laserSetup);
}

Point<int> KelvaneDocument::getPixelSize() const
{
    if (! std::isfinite (widthMM) || ! std::isfinite (heightMM) || widthMM <= 0 || heightMM <= 0)
        return {};

    // The short side's lower bound wins over everything.
    auto scale = std::sqrt (wantedPixels / (widthMM * heightMM));
    scale = jmin (scale, maximumSidePixels / jmax (widthMM, heightMM), maximumPixelsPerMM);
    scale = jmax (scale, minimumSidePixels / jmin (widthMM, heightMM));

    const auto toPixels = [=] (double mm) { return (int) jmin (1.0e6, std::nearbyint (mm * scale)); };
    return { toPixels (widthMM), toPixels (heightMM) };
}

bool KelvaneDocument::isValid() const
{
    return isPossibleSide (widthMM) && isPossibleSide (heightMM) && isPossiblePixelSize (getPixelSize());
}
