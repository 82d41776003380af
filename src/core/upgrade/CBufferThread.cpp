#include "CBufferThread.h"

#include <utility>

void CBufferThread::waitForDownloadSlot(const CUIDeviceBean& dev)
{
    m_lstWaitDevs.append(dev);
}

void CBufferThread::ReDownloadSlot()
{
    for (CUIDeviceBean& dev : std::exchange(m_lstWaitDevs, {}))
        emit sigDownLoad(dev);
}

#include "moc_CBufferThread.cpp"
