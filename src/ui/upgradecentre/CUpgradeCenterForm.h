#pragma once

#include "model/CUIDeviceBean.h"
#include "upgrade/CUpgParamCfg.h"

#include <QMap>
#include <QWidget>

/// The upgrade centre. It is never on show itself: its two pages stand among those of the main window.
class CUpgradeCenterForm : public QWidget
{
    Q_OBJECT

public:
    enum Page { Solution = 1, Custom = 2 };

    explicit CUpgradeCenterForm(QWidget* parent = nullptr);

    /// Null for a page that this edition doesn't have.
    QWidget* getUgdWidget(int page) const;
    void setDevInfoMap(const QMap<qint64, CUIDeviceBean>& devices);
    void setCurrentProject(qint64 projectId, const QString& projectName);
    void refreshSolutionInfo(int page);
    /// Takes up the upgrade task that was waiting for its time when the program ended.
    void loadUpgradeTask();

signals:
    /// A hint for the title bar: see CTitleFrame::slotUgdParamChanged().
    void sigUgdParamChanged(int state, const QString& argument);
    void sigSyncDevStatusToSql(QList<CUIDeviceBean>& devices);
    void sigUpdateDevChnList(QList<CUIDeviceBean>& devices);
    void sigBatchLoginDev(QList<CUIDeviceBean>& devices);
    void sigCheckUpgrade(CUIDeviceBean& dev);
    void sigGetUgdCheckInfoFinish(CUIDeviceBean& dev);

public slots:
    void slotUpdateDevChannelFinished(QMap<QStringList, QList<CUIDeviceBean>>& devicesByOwner);
    void slotCancelUgdTask();
    void slotCancelDwnTask();
    void slotUpParamChanged(CUpgParamCfg param);
    /// True while an upgrade runs or waits.
    void slotGetUpgradeStatus(bool& isUpgrading);
};
