#pragma once

#include "framework/core/toolkit.h"

/** The program's icon: a layered landscape in wood, seen into a lit round frame. */
Image drawAppIcon (int size);
