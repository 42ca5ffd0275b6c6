#pragma once

#include "framework/core/toolkit.h"

/** Some drawing programs clip whole drawings by their page. That cuts nothing, and is taken out: a clip by one
   rectangle that covers the view box. Links and switches must be groups by then. */
void removePageClips (XmlElement& root);
