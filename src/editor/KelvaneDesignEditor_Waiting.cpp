#include "editor/Canvas.h"

// Operations whose authors are at work: each moves into the file of its idea and leaves this one.

// Loops: lasso, capturing and simplifying, with the capture dialog
void KelvaneDesignEditor::addLassoShape (const std::vector<Point<float>>&) {}
void KelvaneDesignEditor::captureShape (const std::vector<Point<float>>&) {}
void KelvaneDesignEditor::simplifyLoop (const std::vector<Point<float>>&) {}
void KelvaneDesignEditor::closeCaptureDialog() {}
