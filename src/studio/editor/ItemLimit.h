#pragma once

/** Items that a design may hold, and what the user is told when it is full. */
constexpr int maximumItems = 256;
constexpr const char* tooManyItemsMessage = "A design can contain up to 256 items.";
