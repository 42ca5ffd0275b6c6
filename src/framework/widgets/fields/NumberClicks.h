#pragma once

#include "framework/core/toolkit.h"

/** Makes each click on a field select all of it: whoever clicks a number wants to type another. Of itself a field puts
    the caret into its text at the second click, and takes a part of "3.0 mm" or "50.5" at a double click. */
void selectAllOnClick (TextEditor&);
