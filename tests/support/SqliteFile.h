#pragma once

#include <QString>
#include <QStringList>

#include <sqlite3.h>

/// A database as another program sees it.
class SqliteFile
{
public:
    explicit SqliteFile(const QString& path) { sqlite3_open(path.toUtf8().constData(), &m_pDb); }
    ~SqliteFile() { sqlite3_close(m_pDb); }
    SqliteFile(const SqliteFile&) = delete;
    SqliteFile& operator=(const SqliteFile&) = delete;

    /// The rows, their columns joined by "|"; one line with the error when the text fails.
    QStringList run(const char* sql)
    {
        QStringList rows;
        const auto append = [](void* target, int count, char** values, char**) {
            QStringList columns;
            for (int i = 0; i < count; ++i)
                columns.append(QString::fromUtf8(values[i]));
            static_cast<QStringList*>(target)->append(columns.join('|'));
            return 0;
        };
        if (sqlite3_exec(m_pDb, sql, append, &rows, nullptr) != SQLITE_OK)
            return {QString("error: ") + sqlite3_errmsg(m_pDb)};
        return rows;
    }

private:
    sqlite3* m_pDb = nullptr;
};
