#pragma once

#include "model/CUIDeviceBean.h"

#include <QFutureWatcher>
#include <QObject>

#include <atomic>
#include <memory>

/// Asks devices in the background how their storage is, one after the other, each over a login of its own.
class CStorageSurvey : public QObject
{
    Q_OBJECT
public:
    CStorageSurvey();
    /// Doesn't wait. The task works on its own copy and ends after the device that it is asking.
    ~CStorageSurvey() override;

    /// Does nothing while an earlier survey runs.
    void start(const QList<CUIDeviceBean>& devices);

signals:
    /// The devices with their storage status and capacities. One that refused its login has neither.
    void sigFinished(const QList<CUIDeviceBean>& devices);

private:
    QFutureWatcher<QList<CUIDeviceBean>> m_watcher;
    const std::shared_ptr<std::atomic<bool>> m_unwanted = std::make_shared<std::atomic<bool>>(false);
    bool m_running = false;
};
