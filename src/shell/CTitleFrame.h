#pragma once

#include "WindowDrag.h"
#include "model/CUIDeviceBean.h"
#include "upgrade/CUpgParamCfg.h"

#include <QMap>
#include <QWidget>

#include <memory>

class QAction;

namespace Ui
{
class CTitleFrame;
}

/// The bar at the top of the main window: number of devices, hints of running upgrades and downloads,
/// language, help and the window's own buttons. Dragging it moves the window.
class CTitleFrame : public QWidget
{
    Q_OBJECT

public:
    /// What slotUgdParamChanged() is told.
    enum UpgradeHint {
        UpgradeScheduled = 0, ///< with its start time
        UpgradeStarted = 1,
        Downloading = 2, ///< with "done/all"
        UpgradeEnded = 3,
        DownloadEnded = 4,
        UpgradeMissed = 5, ///< with the start time that has passed
    };

    explicit CTitleFrame(QWidget* parent = nullptr);
    ~CTitleFrame() override;

    void setDevCount(int count);
    void showDevCount();
    void hideDevCount();
    /// Asks whatever there is to ask before the program ends. False when the user stays, or saves first.
    bool mayEnd();

signals:
    void sigShowMax();
    void sigShowMin();
    void sigShowAbout();
    void sigShowHelp(const QString& language);
    void sigShowLicense(const QString& language);
    void sigCancelUpgrade();
    void sigCancelDownload();
    void sigUpParamChanged(CUpgParamCfg param);
    /// The user wants the devices of the default project to be saved.
    void sigSaveDev();
    /// The receiver clears the flag to keep the program running.
    void sigMayQuit(bool& may);

    // To the program's update service
    void sigQueryUgdSvc();
    void sigCheckUpdate(CUIDeviceBean program);

    // Questions, answered through their argument
    void sigGetUpgradeStatus(bool& isUpgrading);
    /// Whether the upgrades that the title bar shows outlast the next switch of projects.
    void sigOutlastsSwitch(bool& outlasts);
    /// Whether the default project lists devices that no saved project holds.
    void sigHasUnsavedDevices(bool& has);

public slots:
    void isMaxWindowSlot(bool maximised);
    void slotUgdParamChanged(int state, const QString& argument);
    /// Ends the program if mayEnd().
    void closeWndSlot();

private slots:
    void onQueryUgdSvcEnd(bool found);
    void onCheckUpdateRet(CUIDeviceBean answer);
    void onClickLang(QAction* action);
    /// Opens the folder of the packages that are being downloaded.
    void slotConfigClicked();
    void slotBtnTextClicked();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void nameWidgets();
    void loadCurrentLang();
    void initLanguageMenu();
    void initHelpMenu();
    void initVersionCheck();
    void saveTitleStatus();
    bool isAskExit();
    bool askToQuit(const QString& question);

    std::unique_ptr<Ui::CTitleFrame> ui;
    QAction* m_pAboutAction = nullptr;
    QString m_strCurLang;
    QMap<QAction*, QString> m_mapLangAction;
    WindowDrag m_drag;
    bool m_bMax = false;
};
