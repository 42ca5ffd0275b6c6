#pragma once

#include "engine/laser/links/FalconLink.h"
#include "engine/laser/links/FalconReplies.h"
#include "engine/laser/links/HttpClient.h"

/** Of a request that ended with this error, or with none. */
inline bool mayHaveArrived (const String& error) { return error != httpNotConnectedText && error != httpNotSentText; }

/** Requests to one Falcon under one cancel callback. A request that failed or was cancelled has an empty reply, which
    no reader of replies takes for a yes. */
struct FalconSession
{
    const KelvaneFalconRequest& request;
    CancelCallback cancel;
    String error; // of the latest request

    String get (const char* path) { return send (path, {}, false); }
    String post (const char* path, const String& body) { return send (path, body, true); }
    int getState() { return readFalconState (get ("/work/state")); }

    /** Why the latest request, which had this reply, did not succeed. */
    String explain (const String& reply) const { return error.isNotEmpty() ? error : checkFalconReply (reply); }

    /** What the latest request starts may still begin, although the device stands. */
    bool mayActLater (const String& reply) const { return reply.isEmpty() && mayHaveArrived (error); }

    String send (const char* path, const String& body, bool isPost)
    {
        error.clear();
        const auto reply = request (path, body, isPost, cancel, error);
        return error.isEmpty() ? reply : String();
    }
};
