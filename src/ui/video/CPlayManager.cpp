#include "CPlayManager.h"

CPlayManager* CPlayManager::instance()
{
    static CPlayManager manager;
    return &manager;
}

void CPlayManager::addPlayWidget(void* play, CVideoWidget* widget)
{
    const QMutexLocker locker(&m_mutex);
    m_widgets.insert(play, widget);
}

void CPlayManager::removePlayWidget(void* play)
{
    const QMutexLocker locker(&m_mutex);
    m_widgets.remove(play);
}

CVideoWidget* CPlayManager::getPlayWidget(void* play)
{
    const QMutexLocker locker(&m_mutex);
    return m_widgets.value(play);
}
