#pragma once

#include "model/CUIDeviceBean.h"
#include "upgrade/CUpgParamCfg.h"

#include <QMap>
#include <QWidget>

class CCustomUgdRows;
class CUgdOnlineDlg;
class QLabel;
class WaitWidget;

/// The page on which devices of the project are checked for updates and upgraded, as the user picks them.
/// It shows and asks; the upgrade centre does the work.
class CCustomUgdForm : public QWidget
{
    Q_OBJECT

public:
    explicit CCustomUgdForm(QWidget* parent = nullptr);

    /// With the automatic check on, the devices that are new to the page are checked for updates.
    void setDevList(const QList<CUIDeviceBean>& devices);
    void updateDevStatus(const QList<CUIDeviceBean>& results);
    /// Unchecks all rows and closes the dialogs: what the user chose belongs to another project.
    void dropSelection();

    /// A Check and Download has fetched at least one package, and written this list of them.
    void askOpenDownPath(const QString& listPath);
    void showDownloadFailure();
    void setChannelMap(const QMap<QStringList, QList<CUIDeviceBean>>& channels);
    bool isChannelDlgVisible() const;

    /// Both wait for the device, and the page's record follows when they succeed.
    void loginDev(CUIDeviceBean& dev, bool fetchInfo);
    void logoutDev(CUIDeviceBean& dev);

signals:
    void sigDeviceUpgrade(QList<CUIDeviceBean>& devices);
    void sigBatchLoginDev(QList<CUIDeviceBean>& devices, bool inBackground);
    void sigUpdateDevChnList(QList<CUIDeviceBean>& recorders);
    void sigUpParamChanged(CUpgParamCfg param);
    /// The centre answers through the argument.
    void sigGetUpParam(CUpgParamCfg& param);
    // For the overlay and the open upgrade dialog
    void sigWaitingProgress(int percent);
    void sigCheckDwdFinish(const QString& listPath);
    void sigGetUgdCheckInfoFinish(CUIDeviceBean& dev);

public slots:
    void slotCheckFinished();

private slots:
    void slotUpgradeDetection();
    void slotCheckDownload();
    void slotDeviceUpgrade();
    void slotDevChannelUpgrade();
    void slotExportUgdReport();
    void slotLoginUgdDev(QList<CUIDeviceBean>& devices);
    void slotOpenDownPath(qlonglong result);

private:
    QLayout* makeToolbar();
    void showCounts();
    /// Empty when there is none, which the user has been told.
    QList<CUIDeviceBean> getSelectedDevs();
    /// False when the user has been told why the selection can't be worked on.
    bool checkSelectedDevs(QList<CUIDeviceBean>& devices);
    bool isDevBusy(const CUIDeviceBean& dev);
    void check(int task);
    void openUpgradeDlg(const QList<CUIDeviceBean>& devices, int templateMode);

    CCustomUgdRows* m_rows;
    QLabel* m_counts;
    WaitWidget* m_pWaitWidget;
    CUgdOnlineDlg* m_pOnlineDlg;
    QString m_strDwnListPath;
};
