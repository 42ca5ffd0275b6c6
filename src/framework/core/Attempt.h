#pragma once

#include "framework/core/toolkit.h"

/** Does work that may find no memory and no thread. False, with a line in the log, when it broke off; on a worker the
    exception would end the program. */
template <class Work>
bool attempt (const char* consequence, Work&& work)
{
    try
    {
        work();
        return true;
    }
    catch (const std::exception& e)
    {
        Logger::writeToLog (String (consequence) + ": " + e.what());
        return false;
    }
}
