#include "CSearchCfg.h"

#include "base/Common.h"
#include "base/Scramble.h"
#include "inventory/AddressTally.h"
#include "ui_CSearchCfg.h"
#include "widgets/Messages.h"

#include <QHeaderView>
#include <QSettings>

namespace
{

constexpr int MostVisibleRows = 7;
constexpr int RowHeight = 38;
constexpr int RowHeightWithTip = 58;

const QString Unset = QStringLiteral("0.0.0.0");
const QString SettingsGroup = QStringLiteral("DevSearch");

bool isUnset(const QString& address)
{
    return address.isEmpty() || address == Unset;
}

QByteArray rangeKey(int number)
{
    return "IPAddress" + QByteArray::number(number);
}

/// Where the next range probably lies: in the same network of 65536 addresses.
QString networkOf(const QString& address)
{
    return isUnset(address) ? QString() : address.section('.', 0, 1) + ".0.0";
}

} // namespace

CSearchCfg::CSearchCfg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CSearchCfg>()), m_strCfgPath(getConfigPath()),
      m_strIpRangePath(getAppDir() + "res/IPRangeConfig.xml")
{
    ui->setupUi(this);
    setResizable(false);
    ui->oUserEdt->setInputType(CVTLineEdit::UserName, 32, 1);
    ui->oPwdEdt->setInputType(CVTLineEdit::Password, 32, 0);
    ui->oPwdEdt->setPwdEyeEnabled(true);
    ui->oOkBtn->setObjectName("oSaveBtn");
    ui->oCancelBtn->setObjectName("BasicBtn");
    m_oProperties.load(m_strIpRangePath);

    connect(ui->oOkBtn, &QPushButton::clicked, this, &CSearchCfg::slotOkBtn);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CSearchCfg::slotCancelBtn);
    connect(ui->oCurrentIP, &QCheckBox::clicked, this, &CSearchCfg::slotChangeSearchType);
    connect(ui->oSpecifiedIP, &QCheckBox::clicked, this, &CSearchCfg::slotChangeSearchType);
}

CSearchCfg::~CSearchCfg() = default;

/// False when nothing was ever saved; the settings are then left alone.
bool CSearchCfg::readStoredCfg(CUISearchModeBean& settings) const
{
    QSettings stored(m_strCfgPath, QSettings::IniFormat);
    stored.beginGroup(SettingsGroup);
    if (stored.value("EnableAutoSearch").toString().isEmpty())
        return false;
    settings.m_bSpecifiedSearch = stored.value("EnableSpecifiedSearch").toBool();
    settings.m_bAutoSearch = stored.value("EnableAutoSearch").toBool() || !settings.m_bSpecifiedSearch;

    const CUISearchModeBean factory;
    const QString userName = stored.value("UserName").toString();
    settings.m_strUserName = userName.isEmpty() ? factory.m_strUserName : userName;
    const QByteArray password = stored.value("Password").toString().toLatin1();
    settings.m_strPassword = password.isEmpty()
                                 ? factory.m_strPassword
                                 : QString::fromUtf8(base64DecodeByTable(password, coderTable()));
    return true;
}

void CSearchCfg::getSearchCfg(CUISearchModeBean& settings) const
{
    readStoredCfg(settings);
    settings.m_lstIpRange.clear();
    for (int number = 1; number <= IpRangeWidget::MaxRows; ++number) {
        if (!m_oProperties.contains(rangeKey(number)))
            continue;
        QByteArray value;
        m_oProperties.getValue(rangeKey(number), value);
        const QStringList ends = QString::fromUtf8(value).split('-');
        if (ends.size() == 2)
            settings.m_lstIpRange.append({ends[0], ends[1]});
    }
    if (settings.m_bAutoSearch)
        settings.m_lstIpRange.append({Unset, Unset});
}

void CSearchCfg::loadSearchCfg(const CUISearchModeBean& defaults)
{
    CUISearchModeBean settings = defaults;
    readStoredCfg(settings);
    ui->oCurrentIP->setChecked(settings.m_bAutoSearch);
    ui->oSpecifiedIP->setChecked(settings.m_bSpecifiedSearch);
    ui->oUserEdt->setText(settings.m_strUserName);
    ui->oPwdEdt->setText(settings.m_strPassword);
    if (isAutoSearchOnly()) {
        showSingleEmptyRange();
        return;
    }

    // Rows of the last showing may hold what was cancelled.
    ui->tableWidget->setRowCount(0);
    m_lstIpRangeInfo.clear();
    for (int number = 1; number <= IpRangeWidget::MaxRows; ++number) {
        if (!m_oProperties.contains(rangeKey(number)))
            continue;
        QByteArray value;
        m_oProperties.getValue(rangeKey(number), value);
        appendIpRange();
        const QStringList ends = QString::fromUtf8(value).split('-');
        if (ends.size() == 2) {
            m_lstIpRangeInfo.last() = {};
            m_lstIpRangeInfo.last().m_strStartIp = ends[0];
            m_lstIpRangeInfo.last().m_strEndIp = ends[1];
        }
    }
    m_oProperties.save();
    if (m_lstIpRangeInfo.isEmpty()) {
        appendIpRange();
        m_bShowTip = true;
    }
    refreshIpRangeTable();
    slotIPRangeChanged(m_lstIpRangeInfo.size() - 1);
    row(0)->setStartFocus();
}

/// Nothing to type: the search goes to the whole local network.
bool CSearchCfg::isAutoSearchOnly() const
{
    return ui->oCurrentIP->isChecked() && !ui->oSpecifiedIP->isChecked();
}

void CSearchCfg::showSingleEmptyRange()
{
    m_lstIpRangeInfo.clear();
    m_bShowTip = false;
    appendIpRange();
    refreshIpRangeTable();
    row(0)->setStartFocus();
}

IpRangeWidget* CSearchCfg::row(int index) const
{
    return static_cast<IpRangeWidget*>(ui->tableWidget->cellWidget(index, 0));
}

void CSearchCfg::syncIpRangeInfo()
{
    for (int i = 0; i < qMin(m_lstIpRangeInfo.size(), ui->tableWidget->rowCount()); ++i)
        row(i)->getRangeInfo(m_lstIpRangeInfo[i]);
}

void CSearchCfg::appendIpRange()
{
    syncIpRangeInfo();
    stIpRangeInfo info;
    if (!m_lstIpRangeInfo.isEmpty()) {
        info.m_strStartIp = networkOf(m_lstIpRangeInfo.last().m_strStartIp);
        info.m_strEndIp = networkOf(m_lstIpRangeInfo.last().m_strEndIp);
    }
    info.m_bShowTip = m_bShowTip;
    m_lstIpRangeInfo.append(info);
}

void CSearchCfg::refreshIpRangeTable()
{
    ui->tableWidget->setRowCount(0);
    ui->tableWidget->setColumnCount(1);
    ui->tableWidget->horizontalHeader()->setStretchLastSection(true);
    ui->tableWidget->setRowCount(m_lstIpRangeInfo.size());
    for (int i = 0; i < m_lstIpRangeInfo.size(); ++i) {
        auto* range = new IpRangeWidget;
        range->setRangeInfo(m_lstIpRangeInfo[i]);
        range->setIndex(i);
        connect(range, &IpRangeWidget::sigAddIpRange, this, &CSearchCfg::slotAddIpRange);
        connect(range, &IpRangeWidget::sigDelIpRange, this, &CSearchCfg::slotDeleteRange);
        connect(range, &IpRangeWidget::sigIPRangeChanged, this, &CSearchCfg::slotIPRangeChanged);
        ui->tableWidget->setCellWidget(i, 0, range);
    }
    IpRangeWidget* last = row(m_lstIpRangeInfo.size() - 1);
    if (ui->oSpecifiedIP->isChecked())
        last->setLimitReached(m_lstIpRangeInfo.size() == IpRangeWidget::MaxRows);
    else
        last->setEditable(false);
    last->setStartFocus();
    fitHeights();
}

void CSearchCfg::fitHeights()
{
    const int height = m_bShowTip ? RowHeightWithTip : RowHeight;
    const int count = ui->tableWidget->rowCount();
    for (int i = 0; i < count; ++i) {
        ui->tableWidget->setRowHeight(i, height);
        row(i)->setFixedHeight(height);
    }
    const int visible = qMin(count, MostVisibleRows);
    ui->tableWidget->setFixedHeight(visible * height);
    setFixedHeight(visible * height + 200);
}

void CSearchCfg::slotAddIpRange()
{
    appendIpRange();
    refreshIpRangeTable();
    slotIPRangeChanged(m_lstIpRangeInfo.size() - 1);
    ui->tableWidget->scrollToBottom();
}

void CSearchCfg::slotDeleteRange(int index)
{
    syncIpRangeInfo();
    if (index >= 0 && index < m_lstIpRangeInfo.size())
        m_lstIpRangeInfo.removeAt(index);
    refreshIpRangeTable();
    if (m_bShowTip)
        slotIPRangeChanged(index);
    showRow(qMax(index - 1, 0));
}

void CSearchCfg::slotChangeSearchType()
{
    if (!ui->oCurrentIP->isChecked() && !ui->oSpecifiedIP->isChecked())
        ui->oCurrentIP->setChecked(true);
    if (isAutoSearchOnly()) {
        showSingleEmptyRange();
        return;
    }
    refreshIpRangeTable();
    slotIPRangeChanged(m_lstIpRangeInfo.size() - 1);
}

void CSearchCfg::slotIPRangeChanged(int index)
{
    if (index >= m_lstIpRangeInfo.size() || index >= ui->tableWidget->rowCount())
        return;
    // From the first change on, every row tells how many addresses it covers.
    const bool checkAll = !m_bShowTip;
    m_bShowTip = true;
    for (int i = 0; i < m_lstIpRangeInfo.size(); ++i) {
        if (checkAll || i == index) {
            row(i)->checkRange(m_lstIpRangeInfo[i]);
            row(i)->setRangeInfo(m_lstIpRangeInfo[i]);
        }
    }

    AddressTally tally;
    for (int i = 0; i < m_lstIpRangeInfo.size(); ++i) {
        stIpRangeInfo& info = m_lstIpRangeInfo[i];
        if (info.m_bInvalid && !info.m_bRangeTooLarge)
            continue;
        const bool overLimit =
            tally.countIpAddresses(info.m_strStartIp, info.m_strEndIp) > IpRangeWidget::MaxAddresses;
        if (overLimit != info.m_bOverLimit) {
            info.m_bOverLimit = overLimit;
            row(i)->setRangeInfo(info);
        }
    }
    fitHeights();
}

void CSearchCfg::showRow(int index)
{
    ui->tableWidget->scrollTo(ui->tableWidget->model()->index(index, 0));
}

/// The ranges to save. False when one has a fault; its row is in view then.
bool CSearchCfg::getIpRangeList(IpRangeList& ranges)
{
    int firstFault = -1;
    for (int i = 0; i < m_lstIpRangeInfo.size(); ++i) {
        const stIpRangeInfo& info = m_lstIpRangeInfo[i];
        if (info.m_bInvalid || info.m_bOverLimit)
            firstFault = firstFault < 0 ? i : firstFault;
        else if (!isUnset(info.m_strStartIp) && !isUnset(info.m_strEndIp))
            ranges.append({info.m_strStartIp, info.m_strEndIp});
    }
    if (firstFault >= 0)
        showRow(firstFault);
    return firstFault < 0;
}

void CSearchCfg::slotOkBtn()
{
    IpRangeList ranges;
    if (!getIpRangeList(ranges))
        return;
    if (ui->oSpecifiedIP->isChecked()) {
        const bool valid = std::all_of(ranges.cbegin(), ranges.cend(), [](const auto& range) {
            return isValidIPv4(range.first) && isValidIPv4(range.second);
        });
        if (ranges.isEmpty() || !valid) {
            showError(tr("Please enter valid IP addresses."));
            return;
        }
    }
    const CProperties before = m_oProperties;
    const bool rangesSaved = saveRanges(ranges);
    if (rangesSaved && saveCfg()) {
        accept();
        return;
    }
    m_oProperties = before;
    if (rangesSaved)
        m_oProperties.save();
    showError(tr("Unable to save!"));
}

void CSearchCfg::slotCancelBtn()
{
    close();
}

void CSearchCfg::showError(const QString& text)
{
    showMessage(this, CMsgDlg::Error, text, tr("Error"));
}

bool CSearchCfg::saveCfg()
{
    const QByteArray password = base64EncodeByTable(ui->oPwdEdt->text().toUtf8(), coderTable());
    QSettings stored(m_strCfgPath, QSettings::IniFormat);
    stored.beginGroup(SettingsGroup);
    stored.setValue("EnableAutoSearch", ui->oCurrentIP->isChecked());
    stored.setValue("EnableSpecifiedSearch", ui->oSpecifiedIP->isChecked());
    stored.setValue("UserName", ui->oUserEdt->text());
    stored.setValue("Password", QString::fromLatin1(password));
    stored.sync();
    return stored.status() == QSettings::NoError;
}

bool CSearchCfg::saveRanges(const IpRangeList& ranges)
{
    m_oProperties.clear();
    for (int i = 0; i < ranges.size(); ++i)
        m_oProperties.setValue(rangeKey(i + 1), (ranges[i].first + '-' + ranges[i].second).toLatin1());
    return m_oProperties.save();
}

#include "moc_CSearchCfg.cpp"
