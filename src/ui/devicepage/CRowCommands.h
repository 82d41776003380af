#pragma once

#include "batch/CBatchRunner.h"

#include <QObject>

class CPageOverlay;
class CPageWorkers;

/// What every page of devices does alike: the checks before a command starts, and the icons of a row.
class CRowCommands : public QObject
{
    Q_OBJECT
public:
    CRowCommands(QWidget* page, CBatchRunner& batches, CPageWorkers& workers, CPageOverlay& overlay);

    using TypeTest = bool (*)(qint64 devType);
    static bool anyType(qint64) { return true; }
    /// False, after telling the user why, when there is no device, or one is being upgraded or of a type that
    /// the command can't handle.
    bool canStart(const QList<CUIDeviceBean>& devices, TypeTest supports = anyType);
    /// True, after telling the user, when the device is being upgraded.
    bool checkDevUpgrading(const CUIDeviceBean& dev);

    void showDetails(const CUIDeviceBean& dev);
    void showCloudService(const CUIDeviceBean& dev);
    void openWebPage(CUIDeviceBean dev);

    enum Cover { UnderOverlay, NoOverlay };
    /// Logs one device in and calls the function, which may open a dialog and has to finish
    /// the device in the runner. Logins of other batches go on meanwhile.
    BatchPtr runOne(CUIDeviceBean dev, int task, const std::function<void(CUIDeviceBean& dev)>& openDialog,
                    Cover cover = UnderOverlay);

signals:
    void sigRemoteCfg(CUIDeviceBean& dev);

private slots:
    void OnRemoteCfgFinish();

private:
    QWidget* m_page;
    CBatchRunner& m_batches;
    CPageOverlay& m_overlay;
};
