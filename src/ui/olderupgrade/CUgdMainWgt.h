#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QWidget>

class CUgdOfflineDlg;
class CUgdOnlineDlg;
class CUgdTabWgt;
class QLabel;
class QStackedWidget;

/// Makes the models of this folder known to CTableModelFactory.
void registerOlderUpgradeModels();

/// The upgrade page from before the upgrade centre, with the tabs "Local Upgrade" and "Online Upgrade". It
/// chooses devices and leaves logins, logouts and upgrades to its owner.
///
/// No menu entry shows it: the main window keeps it hidden and unconnected. So that it costs nothing at the
/// start, it builds its form and its dialogs when they are first needed.
class CUgdMainWgt : public QWidget
{
    Q_OBJECT

public:
    /// The task codes of this page's logins.
    enum Task : ULONG { LoginTask = 8, OfflineTask = 10, OnlineTask = 14 };

    explicit CUgdMainWgt(QWidget* parent = nullptr);

    void setDevList(const QList<CUIDeviceBean>& devices);
    /// Adds a row to the current tab only, until that is given the page's list again.
    void addDevice(const CUIDeviceBean& dev);
    void setColumns(const CUICustomMadeBean& columns);
    void setSortColumn(int column, int order);
    void clearSelection();
    void setVisible(bool visible) override;

public slots:
    /// The answer to sigLoginUgd for an upgrade: opens the dialog of the task for the logged-in devices,
    /// unless a dialog is open.
    void onsigDevUgdSelectedDevListslot(const QList<CUIDeviceBean>& devices, ULONG task);

signals:
    void sigLoginUgd(QList<CUIDeviceBean>& devices, ULONG task);
    void sigUpgradeInfo(QString path, int kind, QList<CUIDeviceBean>& devices);
    /// A result of the online dialog.
    void onsigDlgResult(CUIDeviceBean& dev);
    void sigSortChanged(int column, Qt::SortOrder order);

private:
    void buildFormOnce();
    void addTab(CUgdTabWgt* tab);
    CUgdTabWgt* currentTab();
    void slotWidgetChanged(int index);
    void slotSortColumnChanged(int column, Qt::SortOrder order);
    void slotChangeSelectCnt();

    void on_oLoginBtn_clicked();
    void on_oUgdBtn_clicked();
    /// Tells the user why the chosen devices can't be upgraded, if so.
    bool mayUpgrade();
    void openOfflineDlg();
    void openOnlineDlg();

    QList<CUIDeviceBean> m_lstDev;
    QList<CUIDeviceBean> m_lstSelectDev;
    CUICustomMadeBean m_oColumnCfg;
    int m_nSortColumn;
    int m_nSortOrder = Qt::AscendingOrder;
    QStackedWidget* m_tabs = nullptr;
    QLabel* m_selectCount = nullptr;
    CUgdOfflineDlg* m_pOfflineDlg = nullptr;
    CUgdOnlineDlg* m_pOnlineDlg = nullptr;
};
