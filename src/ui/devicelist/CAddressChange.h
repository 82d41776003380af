#pragma once

#include "batch/CBatchRunner.h"
#include "model/Records.h"

#include <QObject>
#include <QPointer>
#include <QSet>

class CCfgCenterThread;
class CDeviceList;
class CDeviceRows;
class CMdfIpDlg;
class CPageOverlay;

/// Gives devices new addresses: through the dialog for the checked devices, or from a file that was exported
/// before. Remembers what was changed, so that the dialog can offer a device's mask and gateway again.
class CAddressChange : public QObject
{
    Q_OBJECT
public:
    CAddressChange(QWidget* page, CDeviceList& list, CDeviceRows& rows, CPageOverlay& overlay,
                   CCfgCenterThread* engine);

    static bool isModifyIpSupported(qint64 devType);

    /// Reads the mask and gateway of the first device, or of the second when that is off. Then opens the
    /// dialog.
    void readNetwork(QList<CUIDeviceBean> devices);
    /// Keeps the dialog from opening when that read comes back.
    void stop() { m_lReadingDevId = -1; }
    /// True while devices are being sent their new addresses, also when the dialog is closed.
    bool isSending() const { return !m_sent.isEmpty(); }
    /// Opens the dialog in which addresses are exported into a file and imported from it.
    void openFileDialog();

    // Results of the engine
    void takeResult(CBatchEditNetAddrBean& row);
    void takeDhcpResult(CUIDeviceBean& dev);

signals:
    // To the engine
    void sigMdfIp(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard);
    void sigModifyDHCP(CUIDeviceBean& dev);
    void sigGetCfgInfo(QList<CUIDeviceBean>& devices);
    void sigExportMdfIPCfg(QString path, QList<CUIDeviceBean>& devices);

    // To the dialogs
    void sigModifyIPResult(CBatchEditNetAddrBean& row);
    void sigModfiyDHCPResult(CUIDeviceBean& dev, OPERATE_STATUS_E status);
    void sigModifyResult();
    void sigImportResult(OPERATE_STATUS_E status, int count);
    void sigSetDevList(QList<CUIDeviceBean>& devices);
    void sigExportEnd();

private slots:
    void slotGetCfgInfoFinish(QList<CUIDeviceBean>& devices);
    void slotMdfIP(const QList<CUIDeviceBean>& devices);
    void slotModifyIP(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard);
    void slotModifyDHCP(const QList<CBatchEditNetAddrBean>& rows);
    /// Remembers the rows of a dialog that closes.
    void slotSaveMdifList(const QList<CBatchEditNetAddrBean>& rows);
    void slotGetDevList(const QString& path, bool isExport);

private:
    void importFile(const QString& path, const QList<CUIDeviceBean>& devices);
    void send(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard);
    void showStatus(qint64 id, qint64 status);
    static CBatchEditNetAddrBean rowOf(const CUIDeviceBean& dev);
    CUIDeviceBean deviceOf(const CBatchEditNetAddrBean& row) const;
    void rememberModifiedAddress(const CUIDeviceBean& dev);

    QWidget* m_page;
    CDeviceList& m_list;
    CDeviceRows& m_rows;
    CPageOverlay& m_overlay;
    CCfgCenterThread* m_engine;
    QPointer<CMdfIpDlg> m_pMdfIpDlg;              ///< while it is open
    qint64 m_lReadingDevId = -1;                  ///< the first device, while its network is being read
    bool m_bCfgInfoFetched = false;               ///< the dialog gets devices whose settings were just read
    QList<CBatchEditNetAddrBean> m_lstMdfNetAddr; ///< the address changes made so far
    QSet<qint64> m_sent;                          ///< devices whose change has not been answered yet
};
