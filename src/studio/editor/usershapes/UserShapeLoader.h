#pragma once

#include "framework/core/NewestRequestWorker.h"
#include "studio/editor/usershapes/UserShapeFolder.h"

#include <optional>

/** What became of an import, with the library as it is afterwards. Without an import only the latter. */
struct UserShapeLoadResult
{
    UserShapeScan library;
    bool importRequested = false;
    String importedName; // as in UserShapeEntry; empty when nothing was imported
    String importError;  // a line for the user
};

/** Reads the folder of user shapes and takes files into it, in the background. One request is worked on at a time, and
    the next one waits until its result was taken. */
class UserShapeLoader
{
public:
    explicit UserShapeLoader (const File& folder);

    void requestRescan();

    /** The file is read here unless its content is given; then it only lends its name. One import at a time. */
    void requestImport (const File&, MemoryBlock content);

    /** Null when there is none. */
    std::unique_ptr<UserShapeLoadResult> takeResult();

    const File folder;

private:
    struct Request
    {
        File file; // none: only look through the folder
        MemoryBlock content;
    };

    void postWaiting();
    UserShapeLoadResult serve (const Request&, const CancelCallback&);
    String importShape (const Request&, String& importedName, const CancelCallback&);

    std::optional<Request> waiting; // until the worker is free: what an import has to say must not get lost
    UserShapeCache cache;           // of the thread alone
    NewestRequestWorker<Request, UserShapeLoadResult> worker;
};
