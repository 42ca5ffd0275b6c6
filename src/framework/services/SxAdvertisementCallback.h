#pragma once

#include "framework/core/toolkit.h"

/** Opens the links of the maker's messages. */
class SxAdvertisementCallback
{
public:
    virtual ~SxAdvertisementCallback() = default;
    virtual bool canOpenAdvertisements() { return true; }
    virtual void openAdvertisementURL (const String& address) = 0;
};
