#pragma once

#include "framework/core/toolkit.h"

/** A frame may draw its preview on a thread, which reads the layers and all that they own without a lock. That thread
    starts only between two messages, and whoever changes such data calls this first: it returns when no preview is
    being drawn, and none begins before the message ends. Controls do so before they write to their models, the frame
    before a tool gets a gesture or a key, and Layer in its own operations.

    On any other thread than the message thread it does nothing. */
void waitForPreview();

/** For the frame; null once the thread has ended. The thread must never wait for the message thread. */
void setPreviewThread (const Thread*);
