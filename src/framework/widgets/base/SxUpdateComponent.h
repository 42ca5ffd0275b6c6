#pragma once

/** Something that shows model values. updateComponent reads them again and tells nobody. */
class SxUpdateComponent
{
public:
    virtual ~SxUpdateComponent() = default;
    virtual void updateComponent() {}
};
