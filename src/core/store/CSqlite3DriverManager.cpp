#include "CSqlite3DriverManager.h"

#include "CSqlite3Connection.h"

IConnection* CSqlite3DriverManager::CreateConnection(const QString& path)
{
    return OpenConnection(path);
}

IConnection* CSqlite3DriverManager::OpenConnection(const QString& path)
{
    auto* connection = new CSqlite3Connection;
    connection->Open(path);
    return connection;
}

void CSqlite3DriverManager::ReleaseConnection(IConnection* connection)
{
    delete connection;
}
