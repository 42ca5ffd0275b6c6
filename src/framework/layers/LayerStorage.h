#pragma once

#include "framework/core/SxPropertySet.h"
#include "framework/layers/LayerSaveOptions.h"

class Layer;

// Layers in property sets. They come back by class name: whoever knows the classes registers a prototype of each, from
// which new layers are made.

/** Keeps the layer under its class name; the caller goes on owning it. A second one of the same class changes nothing.
 */
void registerLayerClassPrototype (Layer* prototype);

void clearLayerClassPrototypes();

/** The layer's settings with those of its sub-layers. */
SxPropertySet saveLayer (Layer&, LayerSaveOptions);

/** Replaces the layer's settings and its sub-layers. False when a sub-layer had to be left out. */
bool loadLayer (Layer&, SxPropertySet, LayerSaveOptions);

void saveLayers (const std::vector<Layer*>&, SxPropertySet&, LayerSaveOptions);

/** Makes the layers that saveLayers has written. Each goes to prepare before it is loaded and to add afterwards. False
    when one had to be left out. */
bool loadLayers (const SxPropertySet&, LayerSaveOptions, const std::function<void (Layer&)>& prepare,
                 const std::function<void (std::unique_ptr<Layer>)>& add);

// The slow half of saving and loading, for any thread: neither touches a layer.

/** Turns what was saved with packedLater into the values that a file holds. */
void packLayers (SxPropertySet&);

/** Parses the layers of a set from a file and inflates their pictures of that key, so that loading finds both ready. */
void unpackLayers (SxPropertySet&, const String& pictureKey);

/** Keeps a picture's place among the values, and the picture itself for packLayers. */
void savePictureLater (SxImageRgbaBytes&, SxPropertySet&, const String& key);

/** How many layers loadLayers makes at most, without their sub-layers. */
int countStoredLayers (const SxPropertySet&);
