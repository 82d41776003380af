/*
 * Edits the addressing of one network card inside a record that holds several. Loading fills the
 * mode lists, reads m_cards and then offers the cards; picking one copies it into the fields, and
 * picking an obtain mode shows the fields that belong to it. getPageCfg checks the input and lays
 * it over a copy of m_cards. The caller reports the outcome through keepSent, on whose record
 * later saves build. followDhcp relies on two flags from this sequence: m_atOwnAddress from
 * loading and m_leftToDhcp from keepSent.
 */
#include "CNetworkCfgWgt.h"

#include "base/AddressText.h"
#include "configure/BasicRules.h"
#include "configure/CDeviceReads.h"
#include "device/RecordText.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/IpWidget.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"

#include <QComboBox>
#include <QMap>

/// Empty for a mode that has no name.
static QString workingModeName(uint code)
{
    // The map is built once, so it holds marked source texts; tr looks them up at each call, in
    // the language installed by then.
    static const QMap<uint, const char*> names = {
        {0, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "Auto-Negotiation")},
        {1, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "10M Full-Duplex")},
        {2, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "10M Half-Duplex")},
        {3, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "100M Full-Duplex")},
        {4, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "100M Half-Duplex")},
        {5, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "1000M Full-Duplex")},
        {6, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "10M Auto-Negotiation")},
        {7, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "100M Auto-Negotiation")},
        {8, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "1000M Auto-Negotiation")},
        {20, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "Wi-Fi")},
        {21, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "Wi-Fi Hotspot")},
        {22, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "Sniffer")},
        {31, QT_TRANSLATE_NOOP("CNetworkCfgWgt", "4G")},
    };
    return names.contains(code) ? CNetworkCfgWgt::tr(names[code]) : QString();
}

/// Devices are given an address padded with zeros to 24 bytes.
static void setAddress(char (&field)[64], const IpWidget* entry)
{
    std::memset(field, 0, 24);
    setRecordText(field, entry->text(true));
}

/// An edit holds only the beginning of a longer text, which stays whole unless the user changes it.
template <size_t Size>
static void setIfEdited(char (&field)[Size], const QLineEdit* edit)
{
    // With a limit of 32, a stored text of 40 characters shows its first 32. Comparing the edit
    // with the whole text would take that for a change and cut the stored one.
    if (edit->text() != recordText(field).left(edit->maxLength()))
        setRecordText(field, edit->text());
}

CNetworkCfgWgt::CNetworkCfgWgt(QWidget* parent)
    : CBasicPage("CNetworkCfgWgt", parent), m_card(makeCombo("oNetCardCbo")),
      m_addressMode(makeCombo("oIpTypeCmb")), m_address(makeAddress("oIpAddrWgt")),
      m_mask(makeAddress("oSubnetWgt")), m_gateway(makeAddress("oGatewayWgt")), m_user(makeEdit("oUseEdt")),
      m_password(makeEdit("oPswdEdt")),
      m_portType(
          makeCombo("oPortTypeCmb", {tr("Copper Port"), tr("SFP Port"), tr("EPON Port"), tr("LRE Port")})),
      m_workingMode(makeCombo("oOprModeCmb"))
{
    m_user->setInputType(CVTLineEdit::UserName, 32, 1);
    m_password->setInputType(CVTLineEdit::Password, 32, 0);
    m_portType->setEnabled(false);

    addField(0, 0, tr("Select NIC"), m_card);
    addField(1, 0, tr("IP Obtain Mode"), m_addressMode);
    addField(2, 0, tr("IP Address"), m_address);
    addField(3, 0, tr("Subnet Mask"), m_mask);
    addField(4, 0, tr("Gateway"), m_gateway);
    // The PPPoE login takes the place of the addresses; they are never shown together.
    addField(2, 0, tr("Username"), m_user);
    addField(3, 0, tr("Password"), m_password);
    addField(1, 1, tr("Port Type"), m_portType);
    addField(2, 1, tr("Operating Mode"), m_workingMode);

    const auto changed = qOverload<int>(&QComboBox::currentIndexChanged);
    connect(m_card, changed, this, &CNetworkCfgWgt::slotDisplayNetCardInfo);
    connect(m_addressMode, changed, this, &CNetworkCfgWgt::slotSetByIpType);
    connect(this, &CNetworkCfgWgt::sigCheckIP, this, &CNetworkCfgWgt::IPerase);
}

void CNetworkCfgWgt::load(CDeviceReads& reads)
{
    const bool recorder = isRecorder(m_dev.m_lDevType);
    m_addressMode->clear();
    m_addressMode->addItem(tr("Static IP Address"), KAVRIX_ADDRESS_STATIC);
    if (!recorder)
        m_addressMode->addItem(tr("PPPoE"), KAVRIX_ADDRESS_PPPOE);
    m_addressMode->addItem(tr("DHCP"), KAVRIX_ADDRESS_DHCP);

    readCapability(reads);
    // Has to come before the card selector is filled: the first item added becomes current and
    // fires slotDisplayNetCardInfo, which reads m_cards.
    m_cardsRead = reads.config(KAVRIX_GET_NETWORK_CARDS, m_cards,
                               "%1 KAVRIX_GetDevConfig-KAVRIX_GET_NETWORK_CARDS failed,ErrorCode:%2");
    m_atOwnAddress = m_cardsRead && recordText(m_cards.cards[0].ipAddress) == m_dev.m_strIp;
    // A new load starts afresh: DHCP saves made before it no longer count for followDhcp.
    m_leftToDhcp = false;
    widenForEntries(m_workingMode);
    m_workingMode->setCurrentIndex(m_workingMode->findData(m_cards.cards[0].workingMode));
    m_card->clear();
    if (recorder) {
        // The card's position travels as item data because rows and positions can differ when a
        // card is left out. Position 2 is labelled NIC3 wherever it stands in the list.
        for (const int position : editableCards(m_cards))
            m_card->addItem(tr("NIC%1").arg(position + 1), position);
    }
    setFieldsVisible({m_card}, recorder);
    setFieldsVisible({m_workingMode}, !recorder);
    // Without a recorder the selector stays empty and its signal brings no card, so the first one
    // is shown by this call.
    slotDisplayNetCardInfo();
}

void CNetworkCfgWgt::readCapability(CDeviceReads& reads)
{
    m_workingMode->clear();
    if (!m_dev.m_lpUserID) {
        showWarning(window(), tr("Device offline!"));
        return;
    }
    KAVRIX_NIC_CAP_S capability{};
    int32_t returned = 0;
    m_capabilityRead = reads.read(
        [&] {
            return KAVRIX_GetDeviceCapability(m_dev.m_lpUserID, 0, KAVRIX_CAP_NIC, &capability,
                                              sizeof capability, &returned);
        },
        "Dev(addr:%1) KAVRIX_GetDeviceCapability-NICCapinfo ErrorCode:%2");
    // A recorder's capability is still read, since enterPage demands it, but its mode list stays
    // empty because load hides that field.
    if (isRecorder(m_dev.m_lDevType))
        return;
    // The count comes from the device, so it is capped at the array's length to keep the loop
    // inside it.
    const size_t count = qMin(size_t(capability.workingModeNum), std::size(capability.workingModes));
    for (size_t i = 0; i < count; ++i) {
        const QString name = workingModeName(capability.workingModes[i]);
        // A code without a name, such as 9, is left out instead of appearing as a blank entry.
        if (!name.isEmpty())
            m_workingMode->addItem(name, capability.workingModes[i]);
    }
}

/// The first card where the selector offers none.
int CNetworkCfgWgt::cardPosition() const
{
    return m_card->currentData().toInt();
}

void CNetworkCfgWgt::slotDisplayNetCardInfo()
{
    // Typed values live in the fields alone until keepSent stores them, so switching cards shows
    // the record's values again.
    const KAVRIX_NETWORK_CARD_S& card = m_cards.cards[cardPosition()];
    // A mode that the list lacks would be saved as a static address, so it is shown as one.
    m_addressMode->setCurrentIndex(qMax(0, m_addressMode->findData(int(card.addressMode))));
    // Called directly because setCurrentIndex emits nothing when the index stays the same.
    slotSetByIpType();
    m_address->setText(recordText(card.ipAddress));
    m_mask->setText(recordText(card.subnetMask));
    m_gateway->setText(recordText(card.gateway));
    m_user->setText(recordText(card.pppoeUserName));
    m_password->setText(recordText(card.pppoePassword));
}

void CNetworkCfgWgt::slotSetByIpType()
{
    const int mode = m_addressMode->currentData().toInt();
    setFieldsVisible({m_address, m_mask, m_gateway}, mode == KAVRIX_ADDRESS_STATIC);
    setFieldsVisible({m_user, m_password}, mode == KAVRIX_ADDRESS_PPPOE);
}

bool CNetworkCfgWgt::enterPage()
{
    // The operating mode depends on the capability alone, whereas the page as a whole needs both
    // reads. If both failed, the user is told about the cards and not about the capability.
    setFieldsEnabled({m_workingMode}, m_capabilityRead);
    if (!enableIfRead(m_cardsRead, tr("Failed to get network configurations.")))
        return false;
    if (m_capabilityRead)
        return true;
    showError(tr("Failed to get network capabilities."));
    return false;
}

bool CNetworkCfgWgt::getPageCfg(KAVRIX_NETWORK_CARDS_S& out)
{
    // These first three checks hold in each mode, even when the fields are hidden, because the
    // addresses are written to the record below whichever mode is chosen.
    if (!isValidHostAddress(m_address->text(true)))
        return refuse(tr("Please enter valid IP addresses."));
    if (m_mask->text(true).isEmpty())
        return refuse(tr("The subnet mask cannot be empty."));
    if (m_gateway->text(true).isEmpty())
        return refuse(tr("The gateway cannot be empty."));
    // Mask and address are tested for fitting together just for a static address. The mask goes
    // first, so that a bad one gets its own message.
    if (m_addressMode->currentData().toInt() == KAVRIX_ADDRESS_STATIC) {
        if (!isMask(m_mask->text(true)))
            return refuse(tr("Please enter valid subnet mask."));
        if (!isUsableAddress(m_address->text(true), m_mask->text(true), m_gateway->text(true)))
            return refuse(tr("Please enter valid IP addresses."));
    }

    // Starting from the whole record sends the cards that are not on show back unchanged.
    out = m_cards;
    KAVRIX_NETWORK_CARD_S& card = out.cards[cardPosition()];
    card.addressMode = m_addressMode->currentData().toUInt();
    setAddress(card.ipAddress, m_address);
    setAddress(card.subnetMask, m_mask);
    setAddress(card.gateway, m_gateway);
    setIfEdited(card.pppoeUserName, m_user);
    setIfEdited(card.pppoePassword, m_password);
    // A recorder's operating mode is not offered on the page, so the value it had stays in the
    // record.
    if (!isRecorder(m_dev.m_lDevType))
        card.workingMode = m_workingMode->currentData().toUInt();
    return true;
}

void CNetworkCfgWgt::keepSent(const KAVRIX_NETWORK_CARDS_S& record, bool taken)
{
    if (taken)
        m_cards = record;
    // Once set, the flag outlasts a later static save, until the next load. The first card alone
    // counts, as followDhcp looks at that one.
    m_leftToDhcp |= record.cards[0].addressMode == KAVRIX_ADDRESS_DHCP;
}

bool CNetworkCfgWgt::isDhcpMode() const
{
    return m_addressMode->currentData().toInt() == KAVRIX_ADDRESS_DHCP;
}

void CNetworkCfgWgt::normaliseAddresses()
{
    // Writes back the form that getPageCfg checks and stores, so the page shows what is sent.
    for (IpWidget* entry : {m_address, m_mask, m_gateway})
        entry->setText(entry->text(true));
}

bool CNetworkCfgWgt::followDhcp(CUIDeviceBean& dev) const
{
    // Having nothing to follow counts as success; a failed read is what gives false.
    if (!m_leftToDhcp || !m_atOwnAddress)
        return true;
    KAVRIX_NETWORK_CARDS_S now;
    if (!readConfig(dev, dev.m_lChannelId, KAVRIX_GET_NETWORK_CARDS, now))
        return false;
    const QString address = recordText(now.cards[0].ipAddress);
    // An unusable answer leaves the known address in place and still counts as told.
    if (isValidHostAddress(address))
        dev.m_strIp = address;
    return true;
}

void CNetworkCfgWgt::IPerase()
{
    m_address->clear();
}

#include "moc_CNetworkCfgWgt.cpp"
