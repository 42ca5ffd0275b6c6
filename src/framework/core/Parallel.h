#pragma once

#include <functional>
#include <stdexcept>

/** Asked now and then by long computations; true means that the caller no longer wants the result. Empty: never. */
using CancelCallback = std::function<bool()>;

/** Thrown by a long computation whose result the caller no longer wants. */
struct Cancelled : std::runtime_error
{
    explicit Cancelled (const char* text = "Cancelled")
        : std::runtime_error (text)
    {
    }
};

/** Ends a long computation with Cancelled when the callback says so. */
void throwIfCancelled (const CancelCallback& cancelled);

/** Calls body (0) .. body (count - 1), each once, on all cores and in no order. Returns after the last call has ended;
    the first exception thrown by a body then reaches the caller, and calls that had not begun are left out.
    Calls inside a body run in that body's own thread. */
void parallelFor (int count, const std::function<void (int)>& body);
