#include "configure/CStorageSurvey.h"

#include "configure/DeviceCalls.h"

#include <QtConcurrentRun>

static void getStorageInfo(CUIDeviceBean& dev)
{
    const OwnLogin login(dev);
    if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2")) {
        dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_FAILED;
        return;
    }
    dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_SUCCEED;
    // A failed read leaves zeros, which say that there is no card.
    KAVRIX_STORAGE_INFO_S info;
    readConfig(dev, dev.m_lChannelId, KAVRIX_GET_STORAGE_INFO, info);
    dev.m_nStorageStatus = info.status;
    dev.m_nStorageFree = int(info.remainMB / 1024);
    dev.m_nStorageTotal = int(info.totalMB / 1024);
}

CStorageSurvey::CStorageSurvey()
{
    connect(&m_watcher, &QFutureWatcherBase::finished, this, [this] {
        m_running = false;
        emit sigFinished(m_watcher.result());
    });
}

CStorageSurvey::~CStorageSurvey()
{
    *m_unwanted = true;
}

void CStorageSurvey::start(const QList<CUIDeviceBean>& devices)
{
    if (std::exchange(m_running, true))
        return;
    m_watcher.setFuture(QtConcurrent::run([devices, unwanted = m_unwanted] {
        QList<CUIDeviceBean> rows = devices;
        for (auto dev = rows.begin(); dev != rows.end() && !*unwanted; ++dev)
            getStorageInfo(*dev);
        return rows;
    }));
}

#include "moc_CStorageSurvey.cpp"
