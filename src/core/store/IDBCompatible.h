#pragma once

/// One step between two versions of the tables.
class IDBCompatible
{
public:
    virtual ~IDBCompatible() = default;
    virtual int Do() = 0;
    virtual int UnDo() = 0;
};
