#pragma once

#include <QString>

class IConnection;

/// Opens databases.
class IDriverManager
{
public:
    virtual IConnection* CreateConnection(const QString& path) = 0;
    /// Never null; a connection that could not open its file fails in every call.
    virtual IConnection* OpenConnection(const QString& path) = 0;
    virtual void ReleaseConnection(IConnection* connection) = 0;

protected:
    ~IDriverManager() = default;
};
