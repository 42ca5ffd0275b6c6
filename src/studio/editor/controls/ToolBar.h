#pragma once

#include "framework/widgets/base/SxControlChangedCallback.h"
#include "studio/editor/KelvaneDesignEditor.h"

class SxCheckbox;
class SxImageButton;

/** The editor's tools, and beside them the options of the one that is in use. */
class KelvaneDesignEditor::ToolBar : public SxComponent, private SxControlChangedCallback
{
public:
    explicit ToolBar (KelvaneDesignEditor&);

    /** Shows the tools that this kind of edit has. */
    void showTools();

    /** Shows the present tool and the options as they are for the selection. */
    void refresh();

    /** Places everything within a width; returns the height that it takes. */
    int layOut (int width);

    bool showsAlignmentGuides() const;
    bool capturesAllLayers() const;
    void setResetBridgesEnabled (bool);

private:
    SxImageButton* addButton (const String& name, const String& title, const String& tooltip, const Image& idle,
                              const Image& active, std::function<void()> clicked);
    SxCheckbox* addCheck (const String& name, const String& caption, const String& tooltip);
    std::vector<Component*> getOptions (Tool) const;
    void controlChanged (Component*) override;
    void flipItem (bool KelvaneDesignItem::*flag);
    void setSilhouette (bool);
    void setLassoCuts (bool);

    KelvaneDesignEditor& editor;

    struct ToolButton
    {
        Tool tool;
        SxImageButton* button;
    };

    // Children
    std::vector<ToolButton> tools;
    Component* divider;
    SxImageButton *flipHorizontal, *flipVertical, *lassoAdd, *lassoCut, *resetBridges;
    SxCheckbox *allLayers, *alignmentGuides, *silhouette;
};
