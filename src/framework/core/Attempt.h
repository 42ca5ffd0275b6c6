#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

#include <new>

/** The reason of a failure, for the user. */
inline String describeFailure (const std::exception& failure)
{
    return dynamic_cast<const std::bad_alloc*> (&failure) != nullptr ? "There is not enough memory." : failure.what();
}

/** Does work that may find no memory and no thread. False when it broke off, with a line in the log unless it was
    cancelled; on a worker the exception would end the program. */
template <class Work>
bool attempt (const char* consequence, Work&& work)
{
    try
    {
        work();
        return true;
    }
    catch (const Cancelled&)
    {
        return false;
    }
    catch (const std::exception& e)
    {
        Logger::writeToLog (String (consequence) + ": " + e.what());
        return false;
    }
}
