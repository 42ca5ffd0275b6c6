#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/SxPropertySet.h"

/** One message of the maker: a picture, and the page that a click on it opens. */
struct SxTamsoNotification
{
    /** Asks the address in notificationURL; any failure leaves the message without an identifier. */
    void loadFromFeed (const CancelCallback&);

    /** Fetches the picture when the message is to be shown and has none yet; true when it can be shown then. */
    bool prepare (const String& bundleIdentifier, const CancelCallback&);

    bool isBlacklisted (const String& bundleIdentifier) const;

    void loadFromPropertySet (const SxPropertySet&);
    void saveToPropertySet (SxPropertySet&) const;

    // The folder of reminders, and the list of the messages that the user has seen.
    static File getCacheFolder();
    void takeFromCache(); // its picture, when it lies there; the files go
    bool wasShown() const;
    void markShown() const;

    String notificationURL;
    String notificationID; // serves as a file's name
    Image image;
    String imageURL;
    String navigateToURL;
    String productID;
    String blacklist;             // products that it is not meant for, as the feed has them
    StringArray blacklistEntries; // of a message from the feed only

private:
    File getCacheFile (const char* extension) const;
    void deleteCacheFiles() const;
};
