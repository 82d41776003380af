#pragma once

#include "stKVMCfgRow.h"
#include "widgets/DialogEx.h"

class CBasicTableView;
class CVTTableModel;
class QLayout;
class WaitWidget;

/// Shows how display controllers run and lets the user switch their management and their mode. Its owner
/// does the work, and reports back while the dialog waits under an overlay.
class CKVMCfgDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CKVMCfgDlg(QWidget* parent = nullptr);
    ~CKVMCfgDlg() override;

    void setDevList(const QList<stKVMCfgRow>& rows);
    /// Takes the states, the port speed and the status. What a device supports stays as it was first read.
    void updateRow(const CUIDeviceBean& dev);

signals:
    /// The checked devices, each with the chosen action.
    void sigSetAduCfgInfo(QList<CUIDeviceBean>& devices);
    /// The owner sends 100 through this when all devices have answered.
    void sigXWUpProgress(int percent);

private slots:
    void slotEnableManageBtnClicked();
    void slotDisableManageBtnClicked();
    void slotSplicBtnClicked();
    void slotKVMBtnClicked();
    void slotRefreshBtnClicked();
    void onEncTableViewHeaderClicked(int section);
    void onHideWaitDlg(int percent);

private:
    QLayout* makeButtons();
    void initTable();
    void startAction(int action);
    QList<CUIDeviceBean> collectCheckedDevs() const;
    void showWaitWidget();

    QList<stKVMCfgRow> m_lstRow;
    CBasicTableView* m_tableView;
    CVTTableModel* m_pTableModel;
    WaitWidget* m_pWaitWidget;
};
