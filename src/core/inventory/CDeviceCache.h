#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>
#include <QObject>
#include <QThreadPool>

/// The device list as the last search or edit left it, with the channels of recorders and the devices of
/// platforms, in UpgradeBag/DeviceListCache.csv. It tells what belongs to a device that can't be asked, and
/// the Add dialog can import it.
class CDeviceCache : public QObject
{
    Q_OBJECT
public:
    struct Content {
        QList<CUIDeviceBean> devices;
        QMap<qint64, QList<CUIDeviceBean>> channels;         ///< by the recorder's id
        QMap<QString, QList<CUIDeviceBean>> platformDevices; ///< by the platform's address
    };

    CDeviceCache();
    ~CDeviceCache() override;

    /// Returns at once. The file is replaced whole, by one writer at a time.
    void save(const Content& content);
    /// What the file holds: devices, channels and platform devices, the latter two with m_strParentIp.
    const QList<CUIDeviceBean>& devices();

    static QString path();
    static bool savePjtDevList(const Content& content);
    static QList<CUIDeviceBean> readPjtDevList();

private:
    QList<CUIDeviceBean> m_lstCacheDev; ///< read at the first call of devices()
    QThreadPool m_pool;
};
