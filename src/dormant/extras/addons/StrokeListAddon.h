#pragma once

#include "dormant/effects/records/SxStroke.h"
#include "dormant/extras/addons/LineBrushAddon.h"

/** The strokes of such an add-on, in pixels of the picture that is being rendered. They are not saved with the layer.
 */
template <class Stroke>
class StrokeListAddon : public LineBrushAddon
{
public:
    /** The style of the strokes that do not erase. */
    virtual int paintStyle() const { return SxStroke::paintStyle; }

    void invertStrokes() override
    {
        fillState = fillState == 0 ? 1 : 0;

        for (auto& stroke : strokes)
            stroke.strokeStyle = stroke.strokeStyle == SxStroke::eraseStyle ? paintStyle() : SxStroke::eraseStyle;
    }

    void renderMask (SxImageAlphaByte& mask, int mode) override { drawInto (mask, takeStrokesFor (mode)); }

    void beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full) override
    {
        cachedObject = nullptr;
        previewStrokes = strokes;

        for (auto& stroke : strokes)
            stroke.rescale ({ (float) full->width, (float) full->height },
                            { (float) preview->width, (float) preview->height });
    }

    void endFullResolution (SxImageRgbaBytes*, SxImageRgbaBytes*) override
    {
        cachedObject = nullptr;
        strokes = std::exchange (previewStrokes, {});
    }

    std::vector<Stroke> strokes;
    Stroke currentStroke;

protected:
    using LineBrushAddon::LineBrushAddon;

    virtual void drawInto (SxImageAlphaByte&, const std::vector<Stroke>&) const = 0;

    void clearStrokes() override { strokes.clear(); }

    int styleOf (const SxBrushLineTool* tool) const
    {
        return tool == brushOffTool.getComponent() ? SxStroke::eraseStyle : paintStyle();
    }

    void extendCurrentStroke (const SxBrushLineTool* tool, const SxPoint& point, float diameter)
    {
        drawing = true;
        currentStroke.mDiameter = diameter;
        currentStroke.strokeStyle = styleOf (tool);
        currentStroke.mLine.push_back (point);
        recentPoints.push_back (point);
    }

    void endCurrentStroke (Stroke finished)
    {
        strokes.push_back (std::move (finished));
        drawing = false;
        currentStroke.mLine.clear();
        recentPoints.clear();
    }

private:
    std::vector<Stroke> takeStrokesFor (int mode)
    {
        auto list = mode == finishedStrokes || mode == everything ? strokes : std::vector<Stroke>();

        if (drawing && mode != finishedStrokes)
            list.push_back (currentStroke);

        if (drawing && mode == recentPart)
            list.back().mLine = recentPoints;

        if (mode == recentPart || mode == currentLine)
            recentPoints.clear();

        return list;
    }

    std::vector<Stroke> previewStrokes; // wait here during a render at full size
};
