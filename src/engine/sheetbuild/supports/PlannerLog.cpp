#include "engine/sheetbuild/supports/PlannerLog.h"

#include "framework/core/Numbers.h"

PlannerLog::PlannerLog()
    : value (SystemStats::getEnvironmentVariable ("KELVANE_BRIDGE_DEBUG", {}))
    , on (value.isNotEmpty())
    , timing (SystemStats::getEnvironmentVariable ("KELVANE_BRIDGE_TIMING", {}).isNotEmpty())
{
    mark();
}

void PlannerLog::mark() { marks.push_back (Time::getMillisecondCounterHiRes()); }

void PlannerLog::writeTimings (size_t regions, size_t bars) const
{
    if (! timing || marks.size() != 7)
        return;

    const auto span = [this] (size_t from, size_t to) { return format (marks[to] - marks[from], 0); };

    write ("Strong supports: erode " + span (0, 1) + " ms, regions " + span (1, 5) + " ms (parts " + span (1, 2)
           + ", busy " + span (2, 3) + ", raster " + span (3, 4) + ", grids " + span (4, 5) + ") ms, reach "
           + span (5, 6) + " ms; " + String (regions) + " regions, " + String (bars) + " bars");
}

void PlannerLog::writeBars (const String& planner, const SupportJoins& bars, double bridgeMM) const
{
    if (! isOn())
        return;

    write (planner + " plan: " + String (bars.size()) + " bars");

    for (auto& bar : bars)
        write ("  piece " + String (bar.piece) + " to " + String (bar.holder) + " " + format (bar.start()) + "->"
               + format (bar.end()) + " width " + format (bar.width * bridgeMM, 2));
}

void PlannerLog::savePictures (const Image& solid, const Image& detail) const
{
    static std::atomic<int> counter { 0 };

    if (! value.startsWithChar ('/') || ! File (value).isDirectory())
        return;

    const auto number = ++counter;

    for (auto& raster : { std::make_pair ("solid", &solid), std::make_pair ("detail", &detail) })
    {
        const auto& image = *raster.second;
        Image picture (Image::RGB, image.getWidth(), image.getHeight(), true, SoftwareImageType());
        {
            const Image::BitmapData from (image, Image::BitmapData::readOnly);
            Image::BitmapData to (picture, Image::BitmapData::writeOnly);

            for (int y = 0; y < image.getHeight(); ++y)
                for (int x = 0; x < image.getWidth(); ++x)
                    if (*from.getPixelPointer (x, y) >= 128)
                        to.setPixelColour (x, y, Colours::white);
        }

        FileOutputStream out (File (value).getChildFile ("occupancy-" + String (number) + "-" + raster.first + ".png"));

        if (out.openedOk() && out.setPosition (0) && out.truncate().wasOk())
            PNGImageFormat().writeImageToStream (picture, out);
    }
}

String PlannerLog::format (double number, int decimals) { return fixedNumber (number, decimals); }

String PlannerLog::format (Point<float> p) { return "(" + format (p.x, 1) + "," + format (p.y, 1) + ")"; }

String PlannerLog::format (const Rectangle<double>& box)
{
    return format (box.getX(), 1) + "," + format (box.getY(), 1) + " " + format (box.getWidth(), 1) + "x"
           + format (box.getHeight(), 1);
}
