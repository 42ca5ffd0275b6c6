#pragma once

#include "dormant/extras/tools/SxBrushLineTool.h"
#include "framework/layers/AddonCallback.h"

/** The tools of an add-on that keeps what is painted as a list of strokes: a brush and an eraser that record lines. */
class LineBrushAddon : public SxBrushLineToolCallback, public AddonCallback
{
public:
    /** What renderMask draws. The line that is being drawn counts only until it is finished. */
    enum MaskMode
    {
        finishedStrokes,
        recentPart, // of the line, since it was last drawn or taken
        currentLine,
        everything
    };

    /** Whatever an owner has worked out from the strokes for a picture of one size. */
    struct Cache
    {
        virtual ~Cache() = default;
    };

    ~LineBrushAddon() override;

    /** The add-on has each segment's area rendered itself. */
    bool shouldRenderArea() override { return false; }

    virtual std::vector<SxPoint>& takeRecentPoints (std::vector<SxPoint>& points);

    /** Painted and erased change places, and so does the ground. */
    virtual void invertStrokes() = 0;

    /** Draws over what the mask holds: the owner lays the ground, 255 with a fill state and else 0. */
    virtual void renderMask (SxImageAlphaByte&, int mode) = 0;

    /** True when the key was used. */
    virtual bool keyPressed (int keyCode) = 0;

    virtual void refreshActiveTool();

    void sourceImageChanged (SxImageRgbaBytes*, bool) override;
    void destroyEffectUI() override;

    int fillState;
    bool drawing = false;
    std::unique_ptr<Cache> cachedObject;
    std::vector<SxPoint> recentPoints;

    /** The layer owns them once the add-on is attached. */
    Component::SafePointer<SxBrushLineTool> brushOnTool, brushOffTool;

protected:
    LineBrushAddon (Layer*, int fillState);

    virtual void clearStrokes() = 0;

    void createBrushes (float softness, const String& paintTooltip, const String& eraseTooltip,
                        const String& paintPicture = "icon_Mtab_brush-on");

    /** Makes a tool one of the add-on's. */
    void keepTool (SxTool*);

    /** False when the layer has them already. */
    bool addToolsTo (Layer&);

    void setBrushes (float size);
    void setBrushes (float size, float opacity);

    /** Makes it the application's active tool and the layer's current one. */
    void selectTool (SxTool*);

    /** 'B' and 'O' switch the brush on, 'E' the eraser. */
    void selectBrushByKey (int keyCode);
    static bool isLetter (int keyCode, char capital);

    /** Fill, Clear and Invert */
    void useMaskButton (const String& name);

    void resetStrokes();
    void renderAround (const SxPoint&, float radius) const;

    static void saveBrushSettings (SxPropertySet&, float size, float opacity, int tool);
    static void loadBrushSettings (const SxPropertySet&, float& size, float& opacity, int& tool, Range<int> tools);

private:
    std::vector<SxBrushLineTool*> getBrushes() const;

    std::vector<Component::SafePointer<SxTool>> ownTools;
};
