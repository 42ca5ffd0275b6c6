#pragma once

#include "editor/KelvaneDesignEditor.h"
#include "layers/LayerController.h"

/** The items of the edited design as rows, with the sheet itself at the bottom and the document in front of it on
    top. */
class KelvaneDesignEditor::LayersPanel : public LayerController
{
public:
    explicit LayersPanel (KelvaneDesignEditor&);
    ~LayersPanel() override;

    /** After the list of items changed. */
    void rebuildRows();

    /** After a change of selection, names, operations, visibility or opacity. */
    void refreshRows();

private:
    KelvaneDesignEditor& editor;
};
