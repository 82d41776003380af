/*
 * Opens the database on construction; a restart first releases both managers, then closes the
 * connection, and opens it again.
 */
#include "OpenStore.h"

#include "store/CDevManager.h"
#include "store/CProManager.h"

OpenStore::OpenStore()
{
    restart();
}

OpenStore::~OpenStore()
{
    close();
}

int OpenStore::restart()
{
    close();
    return CDbManager::initDatabase();
}

void OpenStore::close()
{
    CDevManager::release();
    CProManager::release();
    CDbManager::CloseConnection();
}
