#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/SxPropertySet.h"

// What the maker's web services share. Every address is a user setting and empty at first; with an empty one nothing is
// sent. Replies are outside text: they are limited in time and size and never name a file.

/** A user setting of the main component; empty without one. Message thread. */
String getServiceSetting (const String& key);

/** Only these are asked for or opened. */
bool isWebAddress (const String& address);

enum class HttpMethod
{
    get,
    post
};

/** The body of a successful reply; empty after any failure, after a few seconds, and once cancelled. */
MemoryBlock requestFromWeb (const URL&, HttpMethod = HttpMethod::get, const CancelCallback& = {});

/** Empty when the reply is no property list. */
SxPropertySet downloadPropertyList (const String& address, const CancelCallback&);

/** Null when the reply is no picture. */
Image downloadPicture (const String& address, HttpMethod, const CancelCallback&);

/** Empty when the file is missing or holds something else. */
SxPropertySet readPropertyList (const File&);

/** Where the services keep their files. It is not created here. */
File getServiceFolder (const String& name);

/** An identifier from the network, or an empty text when it could not serve as a file's name. */
String asFileIdentifier (const String& identifier);

/** The items of a list of products that something is not meant for, trimmed. */
StringArray splitBlacklist (const String& commaSeparated);

/** Whether the identifier holds one of the items, in any case; an empty item is in every identifier. */
bool isOnBlacklist (const String& bundleIdentifier, const StringArray& items);
