#pragma once

#include "CDbManager.h"
#include "IDBCompatible.h"

#include <memory>

/// Compares the version of the tables with the program's and runs the step between them.
class CDbCompatible : public CDbManager
{
public:
    static constexpr const char* Version = "3.2.0";

    /// DB_OK when the tables are as this program needs them.
    int CheckVersion();
    /// Major in bits 0 to 7, minor in bits 8 to 15, patch above; 0 when the file has none.
    unsigned GetDbVersion();
    int UpdateVersion();
    /// Above 0 when the program is newer than the file.
    int CompareVersion();

private:
    std::unique_ptr<IDBCompatible> m_pStep;
};
