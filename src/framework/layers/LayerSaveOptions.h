#pragma once

/** For what a layer is saved or loaded. */
struct LayerSaveOptions
{
    /** An undo state, which lives in memory only. */
    bool undoSnapshot = false;

    /** Loaded into another stack than the document's. */
    bool otherLoader = false;

    /** A copy within the document: the new layer gets an identity of its own. */
    bool copyOfLayer = false;

    bool presetFile = false;

    /** For a file, but nothing is encoded yet: that is left to packLayers, which a worker can run. */
    bool packedLater = false;
};
