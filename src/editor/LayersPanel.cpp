#include "editor/LayersPanel.h"

KelvaneDesignEditor::LayersPanel::LayersPanel (KelvaneDesignEditor& owner)
    : editor (owner)
{
    setName ("designLayers");
}

KelvaneDesignEditor::LayersPanel::~LayersPanel() = default;

void KelvaneDesignEditor::LayersPanel::rebuildRows() {}

void KelvaneDesignEditor::LayersPanel::refreshRows() {}
