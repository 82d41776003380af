/*
 * Compares the program's database version with the one stored in tbl_version and runs the
 * CDbM3M2B00 step forwards or backwards to fit. A version is packed into one number for passing
 * around and taken apart again for comparing.
 */
#include "CDbCompatible.h"

#include "CDbM3M2B00.h"
#include "CDbTransaction.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IRecordSet.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"

#include <cstdio>

namespace
{

constexpr int MinorShift = 8;
constexpr int PatchShift = 16;

unsigned packVersion(const char* text)
{
    unsigned major = 0;
    unsigned minor = 0;
    unsigned patch = 0;
    std::sscanf(text, "%u.%u.%u", &major, &minor, &patch);
    // "3.2.7" becomes 3 + 2 * 256 + 7 * 65536 = 459267. The major part sits lowest, so packed
    // values must not be compared as a whole: 1.9.0 gives 2305 but 2.0.0 only 2. Parts absent from
    // the text stay 0.
    return (major & 0xff) | (minor & 0xff) << MinorShift | patch << PatchShift;
}

} // namespace

int CDbCompatible::CheckVersion()
{
    const int difference = CompareVersion();
    // Programs before this one wrote the version down even when the step had failed.
    if (difference == 0 && CDbM3M2B00::IsDone())
        return DB_OK;
    m_pStep = std::make_unique<CDbM3M2B00>();
    // A negative difference means that a newer program has used the file, so the step is undone.
    // Equal versions get here only when the step is not done, and then it is run.
    return difference < 0 ? m_pStep->UnDo() : m_pStep->Do();
}

unsigned CDbCompatible::GetDbVersion()
{
    int tables = 0;
    // Without the table the query below could not run. Version 0 makes the file look older than
    // any real program version.
    if (GetTableCount("sqlite_master", &tables, "name='tbl_version'") != DB_OK || tables == 0)
        return 0;
    const std::unique_ptr<IStatement> statement(GetConnection()->OpenStatement("SELECT * from tbl_version"));
    const std::unique_ptr<IRecordSet> rows(statement->ExecuteQuery());
    return rows && rows->Next() ? packVersion(rows->GetString("fl_db_version")) : 0;
}

int CDbCompatible::UpdateVersion()
{
    int count = 0;
    if (const int result = GetTableCount("tbl_version", &count)) {
        LOG_ERROR("GetTableCount fail!");
        return result;
    }
    IConnection* connection = GetConnection();
    CDbTransaction transaction(connection);
    // Updating an existing row instead of adding one matters because GetDbVersion() reads only the
    // first row.
    const std::unique_ptr<IStatement> statement(
        connection->OpenStatement(count > 0 ? "UPDATE tbl_version SET fl_db_version=$1"
                                            : "INSERT INTO tbl_version(fl_db_version) VALUES($1)"));
    statement->BindText(1, Version);
    const long result = transaction.Execute(*statement);
    return int(result != DB_OK ? result : transaction.Commit());
}

int CDbCompatible::CompareVersion()
{
    const unsigned program = packVersion(Version);
    const unsigned file = GetDbVersion();
    // The signed casts come before the subtraction, or an older program would give a huge positive
    // value instead of a negative one.
    if (const int difference = int(program & 0xff) - int(file & 0xff))
        return difference;
    if (const int difference = int(program >> MinorShift & 0xff) - int(file >> MinorShift & 0xff))
        return difference;
    return int(program >> PatchShift) - int(file >> PatchShift);
}
