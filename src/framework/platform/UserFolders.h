#pragma once

#include "framework/core/toolkit.h"

/** The folder for things that live as long as the user's login session, such as sockets. A file that does not exist
    when the system offers none. */
File getUserRuntimeFolder();
