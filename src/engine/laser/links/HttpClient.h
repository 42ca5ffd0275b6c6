#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

// A small, strict HTTP/1.0 client for the Falcon: one connection for each request, no redirects and no second tries.

/** The errors after which the device cannot have got the request. */
constexpr auto httpNotConnectedText = "No HTTP response. Check the address and Wi-Fi connection.";
constexpr auto httpNotSentText = "Could not send the device request.";

/** The body of the reply, or an empty text and the error. A cancel leaves the error alone, unless it comes while the
    request is being sent. */
String sendHttpRequest (const String& host, int port, const String& path, const CancelCallback&, String& error,
                        const String& body = {}, bool post = false);

/** The same for an endpoint as the user typed it; clears the error first. */
String falconRequest (const String& endpoint, const String& path, const String& body, bool post, const CancelCallback&,
                      String& error);
