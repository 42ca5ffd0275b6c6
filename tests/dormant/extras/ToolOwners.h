#pragma once

#include "dormant/extras/tools/SxCreaseTool.h"
#include "dormant/extras/tools/SxEllipseTool.h"
#include "dormant/extras/tools/SxLightTool.h"
#include "dormant/extras/tools/SxPointListLineTool.h"
#include "dormant/extras/tools/SxSegmentTool.h"
#include "dormant/shading/relief/SxShading.h"
#include "framework/tools/SxPlacementToolCallback.h"

// Owners that hold what a tool edits and write down what it tells them.

struct SegmentOwner : SxSegmentToolCallback
{
    std::vector<SxSegment>& getSegments() override { return lines; }
    void segmentChanged (int index) override { heard << "changed " << index << ";"; }
    void segmentSelected (int index) override { heard << "selected " << index << ";"; }

    std::vector<SxSegment> lines { { { 40, 60 }, { 200, 60 } }, { { 40, 150 }, { 200, 180 } } };
    String heard;
};

struct CreaseOwner : SxCreaseToolCallback
{
    std::vector<SxSegment>* getSegments() override { return &lines; }
    std::vector<SxCreaseData>* getCreaseData() override { return &records; }
    void creaseChanged (int index) override { heard << "changed " << index << ";"; }
    void segmentSelected (int index) override { heard << "selected " << index << ";"; }

    std::vector<SxSegment> lines { { { 40, 60 }, { 200, 60 } } };
    std::vector<SxCreaseData> records { 1 };
    String heard;
};

struct EllipseOwner : SxEllipseToolCallback
{
    std::vector<SxEllipseShape>& getEllipses() override { return ellipses; }
    void ellipsesChanged() override { ++changes; }

    std::vector<SxEllipseShape> ellipses { { { 100, 100 }, { 70, 50 }, 0.5, 0, true }, { { 250, 50 }, { 30, 30 } } };
    int changes = 0;
};

struct LightOwner : SxLightToolCallback
{
    void lightChanged (SxLight*) override { heard << "changed;"; }
    void lightSelected (SxLight*) override { heard << "selected;"; }

    SxShading shading;
    String heard;
};

struct ItemOwner : SxPlacementToolCallback
{
    std::vector<SxPlacement*>& getItems (SxPlacementTool*) override { return placed; }
    void deleteRequested (SxPlacementTool*) override { placed.erase (placed.begin()); }

    void itemTransformed (SxPlacementTool*, SxPlacement* item, SxPlacement previous, bool final) override
    {
        heard << previous.center.x << ">" << item->center.x << (final ? ";" : ",");
    }

    SxPlacement first { { 100, 100 }, { 80, 60 } }, second { { 240, 60 }, { 40, 40 } };
    std::vector<SxPlacement*> placed { &first, &second };
    String heard;
};

/** The first visible or hidden component of that kind and name in or below another one; null without one. */
template <class Kind = Component>
Kind* findControl (Component& parent, const String& name)
{
    if (auto* match = dynamic_cast<Kind*> (&parent); match != nullptr && parent.getName() == name)
        return match;

    for (auto* child : parent.getChildren())
        if (auto* match = findControl<Kind> (*child, name))
            return match;

    return nullptr;
}
