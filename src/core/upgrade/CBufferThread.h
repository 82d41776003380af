#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>

/// Keeps the requests that CMaintainThread::downloadSlot() could not take yet, and asks again in their order.
/// It does no work of its own and can stay on the engine's thread.
class CBufferThread : public QObject
{
    Q_OBJECT

public:
    explicit CBufferThread(QObject* owner = nullptr) : QObject(owner) {}

public slots:
    void waitForDownloadSlot(const CUIDeviceBean& dev);
    void ReDownloadSlot();

signals:
    void sigDownLoad(CUIDeviceBean& dev);

private:
    QList<CUIDeviceBean> m_lstWaitDevs;
};
