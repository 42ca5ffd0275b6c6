#pragma once

#include "framework/widgets/base/SxComponent.h"

class KelvaneEffect;

/** The controls of one sheet layer in the column beside the canvas. They write into the layer and belong to its
    settings page. updateComponent shows what depends on other settings, such as which controls are enabled.

    Some of what they do builds the page anew, so they touch nothing of theirs after it. */
std::unique_ptr<SxComponent> createSheetInspector (KelvaneEffect&);
