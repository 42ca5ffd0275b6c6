#pragma once

class SxImageRgbaBytes;
class SxTool;

/** What a layer asks of the document that it belongs to. */
class LayerCallback
{
public:
    virtual ~LayerCallback() = default;

    virtual void pushUndoState() = 0;

    /** The document's working image, or null. */
    virtual SxImageRgbaBytes* getSourceImage() = 0;

    /** Makes the tool the application's active one; null switches the active tool off. */
    virtual void setActiveTool (SxTool*) = 0;
};
