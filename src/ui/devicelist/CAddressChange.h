#pragma once

#include "CBatchRunner.h"
#include "model/Records.h"

#include <QObject>
#include <QPointer>

class CBasicMainWgt;
class CCfgCenterThread;
class CDeviceList;
class CMdfIpDlg;
class CPageOverlay;

/// Gives devices new addresses: through the dialog for the checked devices, or from a file that was exported
/// before. Remembers what was changed, so that the dialog can offer a device's mask and gateway again.
class CAddressChange : public QObject
{
    Q_OBJECT
public:
    CAddressChange(CBasicMainWgt* page, CDeviceList& list, CPageOverlay& overlay);

    static bool isModifyIpSupported(qint64 devType);

    /// First the mask and gateway of the first device are read. Then the page is asked to open the dialog.
    void readNetwork(QList<CUIDeviceBean> devices);
    void networkRead(QList<CUIDeviceBean>& devices);
    /// Nobody waits for the answer any more.
    void stop() { m_lReadingDevId = -1; }
    void openDialog(const QList<CUIDeviceBean>& devices);

    void switchToDhcp(const QList<CBatchEditNetAddrBean>& rows);
    /// The dialog where addresses are exported into a file and imported from it.
    void openFileDialog(const CCfgCenterThread* engine);
    void importFile(const QString& path, const QList<CUIDeviceBean>& devices);
    /// The rows of a dialog that closes.
    void slotSaveMdifList(const QList<CBatchEditNetAddrBean>& rows);

private:
    static CBatchEditNetAddrBean rowOf(const CUIDeviceBean& dev);
    CUIDeviceBean deviceOf(const CBatchEditNetAddrBean& row) const;
    void rememberModifiedAddress(const CUIDeviceBean& dev);

    CBasicMainWgt* m_page;
    CDeviceList& m_list;
    CPageOverlay& m_overlay;
    QPointer<CMdfIpDlg> m_pMdfIpDlg;              ///< while it is open
    qint64 m_lReadingDevId = -1;                  ///< the first device, while its network is being read
    bool m_bCfgInfoFetched = false;               ///< the dialog gets devices whose settings were just read
    QList<CBatchEditNetAddrBean> m_lstMdfNetAddr; ///< changes so far
};
