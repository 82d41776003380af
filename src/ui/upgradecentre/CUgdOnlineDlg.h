#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <QMap>
#include <QTimer>

class CMaintainThread;
class COnlineUgdDlgTableModel;
class QLabel;
class WaitWidget;

/// Lets the user choose cameras, or channels of recorders, for an upgrade, and shows for each what the cloud
/// offers. It asks the cloud through an engine of its own.
class CUgdOnlineDlg : public DialogEx
{
    Q_OBJECT

public:
    using ChannelMap = QMap<QStringList, QList<CUIDeviceBean>>;

    explicit CUgdOnlineDlg(QWidget* parent = nullptr);
    ~CUgdOnlineDlg() override;

    /// Shows the devices and waits for setChannelMap(): until the user stops it, or for a limited time.
    void setDevList(const QList<CUIDeviceBean>& devices);
    /// Gives the devices their channels and checks all for updates. The channels need ids of their own.
    void setChannelMap(const ChannelMap& channels);
    /// After "OK": the chosen cameras, or one record for each recorder with its chosen channels.
    QList<CUIDeviceBean> getSelected() const { return m_lstResult; }
    void clearChecked();
    void checkAllDevices();

signals:
    void sigCheck(const CUIDeviceBean& dev);
    void sigRemoteUpgrade(QString path, int kind, QList<CUIDeviceBean>& devices);
    void sigDlgResult(CUIDeviceBean& dev);

public slots:
    void getCheckRltSlot(const CUIDeviceBean& result);
    void getResultSlot(const CUIDeviceBean& result);
    void upgradeSlot(const QString& path, const CUIDeviceBean& dev);
    void soltExpandRow(int row);
    void slotHideWaitDlg();
    void onCloseDialog();

private slots:
    void onOkClicked();
    void onEncTableViewHeaderClicked(int section);
    void slotChangeSelectCnt();

private:
    void buildForm();
    void connectEngine();
    void showRows();
    /// Until slotHideWaitDlg(), the user's "stop" or a limit.
    void showWaiting();
    /// In the order of their checks, without the recorders.
    QList<CUIDeviceBean> checkedRecords() const;
    QList<CUIDeviceBean> recordersWith(const QList<CUIDeviceBean>& channels) const;

    QList<CUIDeviceBean> m_lstAllDev; ///< each device followed by its channels
    QList<CUIDeviceBean> m_lstShowDev;
    QList<CUIDeviceBean> m_lstResult;
    QHash<qint64, int> m_positions; ///< in m_lstAllDev, by id
    COnlineUgdDlgTableModel* m_pModel = nullptr;
    QLabel* m_selectCount = nullptr;
    QSet<qint64> m_unanswered;  ///< ids of the rows whose check is still open
    bool m_isAccepting = false; ///< "OK" waits for the checks of the chosen rows
    WaitWidget* m_pWaitWidget;
    QTimer m_waitLimit;
    CMaintainThread* m_pMaintainThread;
};
