#pragma once

#include "IDriverManager.h"

class CSqlite3DriverManager : public IDriverManager
{
public:
    IConnection* CreateConnection(const QString& path) override;
    IConnection* OpenConnection(const QString& path) override;
    void ReleaseConnection(IConnection* connection) override;
};
