#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

/// The page of a device's address. On a recorder it shows one of its network cards at a time.
class CNetworkCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CNetworkCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override;
    /// The device's whole record with the card on show changed. False after telling the user what is wrong.
    bool getPageCfg(KAVRIX_NETWORK_CARDS_S& out);
    /// Later saves start from the record when the device has taken it. One that seems to have refused DHCP
    /// may have moved all the same.
    void keepSent(const KAVRIX_NETWORK_CARDS_S& record, bool taken);
    bool isDhcpMode() const;
    /// Drops leading zeros from the addresses on show.
    void normaliseAddresses();
    /// Once the address has been left to DHCP, asks the device for it and corrects the record. False when
    /// the device doesn't tell. A device behind a router stays at the router's address.
    bool followDhcp(CUIDeviceBean& dev) const;

public slots:
    void IPerase();

signals:
    /// Empties the address.
    void sigCheckIP();

private:
    void load(CDeviceReads& reads) override;
    void readCapability(CDeviceReads& reads);
    void slotDisplayNetCardInfo();
    void slotSetByIpType();
    int cardPosition() const;

    QComboBox* m_card;
    QComboBox* m_addressMode;
    IpWidget* m_address;
    IpWidget* m_mask;
    IpWidget* m_gateway;
    CVTLineEdit* m_user;
    CVTLineEdit* m_password;
    QComboBox* m_portType;
    QComboBox* m_workingMode;

    KAVRIX_NETWORK_CARDS_S m_cards{};
    bool m_cardsRead = false;
    bool m_capabilityRead = false;
    bool m_atOwnAddress = false; ///< the device is not behind a router
    bool m_leftToDhcp = false;   ///< by a save since the page was loaded
};
