#pragma once

#include "editor/KelvaneDesignEditor.h"
#include "widgets/SxColorComponent.h"

/** The strip along the lower edge of the Sheet Editor with the shapes of the catalogue and the user's own. It grows
    upwards over the canvas when the user wants to see more of them. */
class KelvaneDesignEditor::ShapeShelf : public SxColorComponent
{
public:
    explicit ShapeShelf (KelvaneDesignEditor&);
    ~ShapeShelf() override;

    /** Where it lies while it is small, and the highest place that it may grow to. */
    void setDock (Rectangle<int> smallBounds, int topLimit);

    /** For a new edit: nothing selected, small at once. */
    void reset();

    bool isImporting() const;

    /** Takes a drawing into the user's shapes; a picture is traced first. */
    void importGraphicFile (const File&);

    /** Makes a traced picture a shape of the user's; nothing while another import is under way. */
    void importTrace (const KelvaneTraceResult&, const String& name);

private:
    KelvaneDesignEditor& editor;
};
