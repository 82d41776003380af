#pragma once

#include "CDbCompatibleBase.h"

/// The migration that introduces projects: each device lists those it is in. Devices from before go to
/// "Historical Project" and are numbered anew from 1.
class CDbM3M2B00 : public CDbCompatibleBase
{
public:
    /// True when the tables already have all that this step adds.
    static bool IsDone();

    int Do() override;
    int UnDo() override;
    int InnerDo();
};
