#pragma once

#include "CDbManager.h"
#include "IDBCompatible.h"

/// The tables as the first version had them; later steps build on them.
class CDbCompatibleBase : public IDBCompatible, public CDbManager
{
public:
    int Do() override;
    int UnDo() override { return 0; }
};
