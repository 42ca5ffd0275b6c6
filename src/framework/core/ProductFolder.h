#pragma once

#include "framework/core/toolkit.h"

/** The program's own folder inside the user's application-data folder: swap files, stores, caches, presets.
    It is not created here. */
File getProductFolder();

/** The main component names the folder after the product once, at the start; tests point it to a scratch folder. */
void setProductFolder (const File&);
