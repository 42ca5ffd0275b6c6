#pragma once

/** Tells the window manager that a window belongs to another one and stays above it. Both are native handles. */
void setWindowOwner (void* window, void* owner);
