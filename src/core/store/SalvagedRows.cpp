#include "SalvagedRows.h"

#include "base/Common.h"
#include "base/Scramble.h"

#include <QSet>

#include <sqlite3.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

namespace
{

using Statement = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;

Statement prepare(sqlite3* db, const std::string& sql)
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(db, sql.c_str(), -1, &statement, nullptr);
    return {statement, sqlite3_finalize};
}

/// Hands over the rows that can be read and begin with an id. Most of them come twice.
void forEachRow(sqlite3* from, const std::string& columns, const std::string& table,
                const std::function<void(sqlite3_stmt*)>& take)
{
    constexpr sqlite3_int64 HighestLikelyId = 1 << 24;

    // From both ends, so that a broken page hides only its own rows.
    for (const char* order : {"ASC", "DESC"}) {
        const Statement rows =
            prepare(from, "SELECT " + columns + " FROM " + table + " ORDER BY rowid " + order);
        while (rows && sqlite3_step(rows.get()) == SQLITE_ROW) {
            const bool isNumber = sqlite3_column_type(rows.get(), 0) == SQLITE_INTEGER;
            const sqlite3_int64 id = sqlite3_column_int64(rows.get(), 0);
            if (isNumber && id >= 1 && id <= HighestLikelyId)
                take(rows.get());
        }
    }
}

void execute(sqlite3_stmt* change, sqlite3_stmt* row, std::initializer_list<int> columns)
{
    int parameter = 0;
    for (const int column : columns)
        sqlite3_bind_value(change, ++parameter, sqlite3_column_value(row, column));
    sqlite3_step(change);
    sqlite3_reset(change);
}

void addMissingRows(sqlite3* from, const std::string& table, sqlite3* to)
{
    std::string columns;
    std::string values;
    const Statement all = prepare(to, "SELECT * FROM " + table);
    for (int column = 0; column < sqlite3_column_count(all.get()); ++column) {
        columns += (column > 0 ? "," : "") + std::string(sqlite3_column_name(all.get(), column));
        values += column > 0 ? ",?" : "?";
    }
    const Statement insert = prepare(to, "INSERT OR IGNORE INTO " + table + " VALUES(" + values + ")");
    forEachRow(from, columns, table, [&](sqlite3_stmt* row) {
        for (int column = 0; column < sqlite3_column_count(row); ++column)
            sqlite3_bind_value(insert.get(), column + 1, sqlite3_column_value(row, column));
        sqlite3_step(insert.get());
        sqlite3_reset(insert.get());
    });
}

enum Column { Id, SerialNum, Mac, User, Password, Ip, Port, Projects };
const char Columns[] = "fl_dev_uuid,fl_dev_serialnum,fl_dev_mac,fl_dev_loginuser,fl_dev_loginpswd,fl_dev_ip,"
                       "fl_dev_port,fl_dev_pjtid";

/// Empty also for what no text of the program can be.
QString textOf(sqlite3_stmt* row, int column)
{
    if (sqlite3_column_type(row, column) != SQLITE_TEXT)
        return {};
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(row, column)),
                                           sqlite3_column_bytes(row, column));
    const auto isBroken = [](QChar c) {
        return c == QChar::ReplacementCharacter || c.category() == QChar::Other_Control;
    };
    return std::any_of(text.cbegin(), text.cend(), isBroken) ? QString() : text;
}

bool hasLogin(sqlite3_stmt* row)
{
    const QByteArray scrambled = textOf(row, Password).toUtf8();
    QByteArray password;
    return !textOf(row, User).isEmpty() && !scrambled.isEmpty() &&
           ClearTextDecrypt(scrambled, password) == SCRAMBLE_OK;
}

bool hasAddress(sqlite3_stmt* row)
{
    const int port = sqlite3_column_int(row, Port);
    return isValidIPv4(textOf(row, Ip)) && port > 0 && port <= 65535;
}

bool hasProjects(sqlite3_stmt* row, const QSet<QString>& known)
{
    const QStringList ids = textOf(row, Projects).split(',');
    return std::all_of(ids.cbegin(), ids.cend(), [&known](const QString& id) { return known.contains(id); });
}

/// Where the backup already knows a device, the damaged file's row is the newer one.
void updateDevices(sqlite3* from, sqlite3* to)
{
    QSet<QString> projects;
    forEachRow(to, "fl_pro_id", "tbl_project",
               [&](sqlite3_stmt* row) { projects.insert(QString::number(sqlite3_column_int64(row, 0))); });
    // The row of a new project may be lost, but not those of its new devices.
    forEachRow(to, Columns, "tbl_device", [&](sqlite3_stmt* row) {
        for (const QString& project : textOf(row, Projects).split(',')) {
            if (project.toInt() > 0)
                projects.insert(project);
        }
    });

    // A device that was added offline may have told its serial number and MAC only since the backup.
    const std::string sameDevice = " WHERE fl_dev_uuid=?1 AND IFNULL(fl_dev_serialnum,'') IN('',?2)"
                                   " AND IFNULL(fl_dev_mac,'') IN('',?3)";
    const auto update = [&](const char* values) {
        return prepare(to, std::string("UPDATE tbl_device SET ") + values + sameDevice);
    };
    const Statement login = update("fl_dev_loginuser=?4,fl_dev_loginpswd=?5");
    const Statement address = update("fl_dev_ip=?4,fl_dev_port=?5");
    const Statement membership = update("fl_dev_pjtid=?4");
    forEachRow(from, Columns, "tbl_device", [&](sqlite3_stmt* row) {
        if (hasLogin(row))
            execute(login.get(), row, {Id, SerialNum, Mac, User, Password});
        if (hasAddress(row))
            execute(address.get(), row, {Id, SerialNum, Mac, Ip, Port});
        if (hasProjects(row, projects))
            execute(membership.get(), row, {Id, SerialNum, Mac, Projects});
    });
}

} // namespace

void salvageRows(const QString& damagedPath, sqlite3* to)
{
    sqlite3* from = nullptr;
    if (sqlite3_open_v2(damagedPath.toUtf8().constData(), &from, SQLITE_OPEN_READONLY, nullptr) ==
        SQLITE_OK) {
        // Lets SQLite read a file that is shorter than its header says.
        sqlite3_exec(from, "PRAGMA writable_schema = ON", nullptr, nullptr, nullptr);
        addMissingRows(from, "tbl_project", to);
        addMissingRows(from, "tbl_device", to);
        updateDevices(from, to);
    }
    sqlite3_close(from);
}
