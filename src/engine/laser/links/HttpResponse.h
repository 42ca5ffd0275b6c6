#pragma once

#include "framework/core/toolkit.h"

/** Looks at all that has been received of a reply. Only a small "200" with a plainly framed body is accepted.
    @returns 1 with the body when the reply is complete, 0 when more has to come, -1 with the error on a fault */
int readHttpResponse (std::string_view received, bool connectionClosed, String& body, String& error);
