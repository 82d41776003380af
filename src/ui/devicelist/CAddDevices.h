#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QObject>

class CDeviceList;
class CPageOverlay;

/// Adds devices by hand: the ones that the Add dialog describes, either at once, to be identified by a search
/// of their addresses, or after a login, without those that don't answer. Says at the end what was left out.
class CAddDevices : public QObject
{
    Q_OBJECT
public:
    CAddDevices(QWidget* page, CDeviceList& list, CPageOverlay& overlay);

    void add(const CUISearchModeBean& settings);
    /// Asks for one login that holds for all these devices.
    void addWithLogin(const QList<CUIDeviceBean>& devices);

    /// Where to look for devices: at their own address, in the range that they make up, or from the lowest to
    /// the highest of each network of 256 addresses.
    static QList<QPair<QString, QString>> rangesOf(int addMode, const QList<CUIDeviceBean>& devices);

private:
    void addOffline(const QList<CUIDeviceBean>& devices);
    void addOnline(const QList<CUIDeviceBean>& devices, int total);
    void handleAddResult(CUIDeviceBean& dev);
    void listAdded(const CUIDeviceBean& dev);
    void refuse(const CUIDeviceBean& dev, const QString& reason);
    /// Tells how many devices could not be added; says nothing when all were.
    void showSummary(int total);

    QWidget* m_page;
    CDeviceList& m_list;
    CPageOverlay& m_overlay;
    QList<stAddDevInfo> m_lstAddFailure; ///< of the running addition
};

/// Remembers the password that login dialogs offer for devices of this kind.
void saveLoginPassword(const QString& password, ULONG devType);
