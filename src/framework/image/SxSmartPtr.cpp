#include "framework/image/SxSmartPtr.h"

void SxSmartPtr::retain() const { ++refCount; }

void SxSmartPtr::release() const
{
    if (--refCount == 0)
        delete this;
}
