#include "editor/ShapeShelf.h"

KelvaneDesignEditor::ShapeShelf::ShapeShelf (KelvaneDesignEditor& owner)
    : editor (owner)
{
    setName ("designShapeShelf");
    setColour ({ 255, 0x22, 0x22, 0x22 });
}

KelvaneDesignEditor::ShapeShelf::~ShapeShelf() = default;

void KelvaneDesignEditor::ShapeShelf::setDock (Rectangle<int> smallBounds, int) { setBounds (smallBounds); }

void KelvaneDesignEditor::ShapeShelf::reset() {}

bool KelvaneDesignEditor::ShapeShelf::isImporting() const { return false; }

void KelvaneDesignEditor::ShapeShelf::importGraphicFile (const File&) {}

void KelvaneDesignEditor::ShapeShelf::importTrace (const KelvaneTraceResult&, const String&) {}
