#pragma once

#include "studio/editor/usershapes/UserShapeFolder.h"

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
class UserShapeLoader : private Thread
{
public:
    explicit UserShapeLoader (const File& folder);
    ~UserShapeLoader() override;

    void requestScan();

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

    void run() override;
    std::unique_ptr<Request> takeRequest();
    String importShape (const Request&, String& importedName);

    UserShapeCache cache; // of the thread alone

    CriticalSection lock; // for what follows
    std::unique_ptr<Request> waiting;
    std::unique_ptr<UserShapeLoadResult> result;
};
