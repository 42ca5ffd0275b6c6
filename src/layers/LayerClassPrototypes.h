#pragma once

#include "core/toolkit.h"

class Layer;

// Layers come back from files by class name: the stack finds the prototype of that class and makes a new one from it.

/** Keeps the layer under its class name; the caller goes on owning it. A second one of the same class changes nothing.
 */
void registerLayerClassPrototype (Layer* prototype);

void clearLayerClassPrototypes();

/** The layer's run-time class without namespaces and the like: "KelvaneEffect". */
String layerClassName (const Layer&);

/** A new layer of that class, or null when no prototype is known. */
Layer* createLayerOfClass (const String& className);
