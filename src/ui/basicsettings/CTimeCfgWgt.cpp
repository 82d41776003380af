/*
 * Shows a device's clock, time zone and NTP settings and turns the entries back into records to
 * save. The edit holds plain wall clock digits marked as UTC, so no zone of this computer alters
 * them. showTime() notes what the edit shows and starts m_sinceReading; getTimeCfg() compares
 * against that note to tell a typed time from an ageing one, converts to standard time and adds
 * what has passed. While m_clock runs, the page follows the computer, and updateControls() derives
 * from it which controls can be used.
 */
#include "CTimeCfgWgt.h"

#include "configure/BasicRules.h"
#include "configure/CDeviceReads.h"
#include "device/RecordText.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/Fields.h"

#include <QComboBox>
#include <QDateTimeEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTimeZone>

namespace
{
// The values of addressKind that are handled here. With another kind the address field is left as
// it is.
enum NtpAddressKind { ByIpAddress = 0, ByDomainName = 2 };
constexpr int ClockFollowsNtp = 3;
// The port registered for NTP.
constexpr int UsualNtpPort = 123;

QPushButton* makeButton(const char* name, const QString& text)
{
    auto* button = new QPushButton(text);
    button->setObjectName(name);
    button->setToolTip(text);
    button->setFixedHeight(FormGrid::FieldHeight);
    return button;
}
} // namespace

CTimeCfgWgt::CTimeCfgWgt(QWidget* parent)
    : CBasicPage("CTimeCfgWgt", parent), m_zone(makeCombo("oTimeZoneCmb")), m_time(new QDateTimeEdit),
      m_sync(makeButton("oSynSysTimeBtn", tr("Sync with Computer Time"))),
      m_cancelSync(makeButton("oCelSyncBtn", tr("Cancel Sync"))), m_ntpOn(makeRadio("oOnRadioBtn", tr("On"))),
      m_ntpOff(makeRadio("oOffRadioBtn", tr("Off"))), m_address(makeEdit("oAddressEdt")),
      m_port(makeEdit("oPortEdt")),
      m_interval(makeCombo("oIntervalCmb", {tr("5m"), tr("10m"), tr("15m"), tr("30m"), tr("1h")}))
{
    // Zones are added in order from 0, so the index in the list is the zone's number. Reading and
    // saving both use the index as such.
    for (int zone = 0; zone < TimeZoneCount; ++zone)
        m_zone->addItem(timeZoneName(zone), zone);
    m_time->setObjectName("oDateEdt");
    m_time->setFixedSize(FormGrid::FieldWidth, FormGrid::FieldHeight);
    // As local time the edit would refuse the hour that this computer skips in spring.
    m_time->setTimeSpec(Qt::UTC);
    m_time->setDisplayFormat("yyyy-M-d HH:mm:ss");
    acceptTypedSeparators(m_time);
    // Gives m_reading and m_sinceReading a valid start before anything compares with them.
    showTime(QDateTime(QDate(2000, 1, 1), QTime(0, 0), Qt::UTC));
    m_port->setNumRange(65535, 1);
    m_port->setToolTip(tr("Enter an integer in the range of[1-65535]."));

    addWideRow(tr("Time Zone"), m_zone);
    addRow(tr("System Time"), {m_time, m_sync, m_cancelSync});
    addRow(tr("Auto Update"), {m_ntpOn, m_ntpOff});
    addRow(tr("NTP Server Address"), m_address);
    addRow(tr("NTP Port"), m_port);
    addRow(tr("Update Interval"), m_interval);
    m_ntpOff->setChecked(true);
    // The radio buttons were set before their signal was connected, so the controls are brought in
    // line by hand.
    updateControls();

    m_clock.setInterval(1000);
    connect(&m_clock, &QTimer::timeout, this, &CTimeCfgWgt::timeSlot);
    connect(m_zone, qOverload<int>(&QComboBox::currentIndexChanged), this, &CTimeCfgWgt::onChangeSysTime);
    connect(m_ntpOn, &QRadioButton::toggled, this, &CTimeCfgWgt::updateControls);
    connect(m_sync, &QPushButton::clicked, this, &CTimeCfgWgt::on_oSynSysTimeBtn_clicked);
    connect(m_cancelSync, &QPushButton::clicked, this, &CTimeCfgWgt::on_oCelSyncBtn_clicked);
}

void CTimeCfgWgt::load(CDeviceReads& reads)
{
    // A newly loaded device must not inherit the previous one's rule. A mere repeat from
    // showTimeCfg() skips this and keeps the known rule if it can't be read again.
    m_dstRule = {};
    getDevTimeConfigParam(reads);
}

void CTimeCfgWgt::getDevTimeConfigParam(CDeviceReads& reads)
{
    // Cleared before the outcome is known, so a failed read isn't repeated at each visit. If the
    // time can't be read, m_ntpRead keeps its old value and counts only together with m_timeRead.
    m_outdated = false;
    m_record = {};
    m_timeRead = reads.read([this] { return KAVRIX_GetSystemTimeCfg(m_dev.m_lpUserID, &m_record); },
                            "%1 getDevTimeConfigParam failed,ErrorCode:%2");
    if (m_timeRead) {
        m_clock.stop();
        // The zone goes before the time: a changed index runs onChangeSysTime(), which shows a
        // calculated time. showTime() then replaces that with the device's own and clears
        // m_worksOutTime.
        m_zone->setCurrentIndex(m_record.timeZone);
        showTime(QDateTime(QDate(m_record.year, m_record.month, m_record.day),
                           QTime(m_record.hour, m_record.minute, m_record.second), Qt::UTC));
        m_ntpRead = getDevNTPConfigParam(reads);
        if (!m_ntpRead)
            m_ntpOff->setChecked(true);
        KAVRIX_DST_CFG_S rule;
        if (reads.config(KAVRIX_GET_DST_CFG, rule, "%1 KAVRIX_GetDevConfig failed,ErrorCode:%2"))
            setDstCfg(rule);
    }
    // Needed although toggling the radio buttons calls it too, since that happens before m_ntpRead
    // has its new value.
    updateControls();
}

bool CTimeCfgWgt::getDevNTPConfigParam(CDeviceReads& reads)
{
    const char* const failure = "%1 getDevNTPConfigParam failed,ErrorCode:%2";
    KAVRIX_NTP_CFG_S ntp;
    if (!reads.config(KAVRIX_GET_NTP_CFG, ntp, failure))
        return false;
    bool isOn = ntp.enabled != 0;
    // For a camera the mode decides, not the enabled field. Both reads come before the first
    // change to a control, so a failure leaves the fields untouched.
    if (isCamera(m_dev.m_lDevType)) {
        KAVRIX_NTP_MODE_S mode;
        if (!reads.config(KAVRIX_GET_NTP_MODE, mode, failure))
            return false;
        isOn = mode.mode == ClockFollowsNtp;
    }

    (isOn ? m_ntpOn : m_ntpOff)->setChecked(true);
    if (isOn && ntp.addressKind == ByDomainName)
        m_address->setText(recordText(ntp.domainName));
    else if (isOn && ntp.addressKind == ByIpAddress)
        m_address->setText(recordText(ntp.ipAddress));
    // A device that doesn't follow NTP may have no port.
    m_port->setText(QString::number(ntp.port ? ntp.port : UsualNtpPort));
    // An interval that the list doesn't offer gives a negative index, and the box keeps its
    // choice.
    const int interval = ntpIntervalIndex(int32_t(ntp.interval));
    if (interval >= 0)
        m_interval->setCurrentIndex(interval);
    return true;
}

bool CTimeCfgWgt::showTimeCfg()
{
    if (m_outdated) {
        CDeviceReads reads(m_dev);
        getDevTimeConfigParam(reads);
    }
    if (!enableIfRead(m_timeRead, tr("Failed to get time configurations.")))
        return false;
    // The time can be used without NTP, so the page still opens; updateControls() has locked the
    // NTP switch.
    if (!m_ntpRead)
        showError(tr("Failed to get NTP configurations."));
    return true;
}

bool CTimeCfgWgt::setBatchState()
{
    setEnabled(m_timeRead);
    return m_timeRead;
}

void CTimeCfgWgt::updateControls()
{
    // Following the computer and following NTP exclude each other: each locks the button that
    // would start the other.
    const bool following = m_clock.isActive();
    m_time->setEnabled(!following);
    m_sync->setVisible(!following);
    m_sync->setEnabled(!m_ntpOn->isChecked());
    m_cancelSync->setVisible(following);
    m_ntpOn->setEnabled(m_ntpRead && !following);
    m_ntpOff->setEnabled(m_ntpRead && !following);
    setFieldsVisible({m_address, m_port, m_interval}, m_ntpOn->isChecked());
}

/// Shows the date and the time of day as they stand, in whatever zone they are.
void CTimeCfgWgt::showTime(const QDateTime& time)
{
    // Without milliseconds, which the edit drops when the focus passes through it.
    const QTime second = time.time().addMSecs(-time.time().msec());
    m_time->setDateTime(QDateTime(time.date(), second, Qt::UTC));
    // Taken back from the edit rather than from the argument, so that later comparisons see
    // exactly what the edit made of it.
    m_reading = m_time->dateTime();
    m_sinceReading.start();
    m_worksOutTime = false;
}

int CTimeCfgWgt::getSysTimeZone()
{
    // Dublin's zone calls summer time the standard, so the standard offset of a zone doesn't tell.
    const auto offsetIn = [](int month) {
        const QDate day(QDate::currentDate().year(), month, 1);
        return QTimeZone::systemTimeZone().offsetFromUtc(QDateTime(day, QTime(12, 0), Qt::UTC));
    };
    // Summer time adds to the offset, so the smaller one is standard time in both hemispheres.
    // Berlin has 3600 seconds in January and 7200 in July, which gives 3600; Sydney has 39600 and
    // 36000, which gives 36000.
    return timeZoneOfOffset(qMin(offsetIn(1), offsetIn(7)));
}

void CTimeCfgWgt::on_oSynSysTimeBtn_clicked()
{
    m_zone->setCurrentIndex(getSysTimeZone());
    // Shows the computer's time at once instead of after the first second, and replaces the time
    // that the change of zone has just calculated.
    timeSlot();
    m_clock.start();
    updateControls();
    // Possible only now that updateControls() has shown this button and hidden the one that was
    // clicked.
    m_cancelSync->setFocus();
}

void CTimeCfgWgt::on_oCelSyncBtn_clicked()
{
    m_clock.stop();
    // With no reading, the stopped time counts as typed. Stopped at 10:00 and first saved at
    // 10:05, it is saved as 10:00; a second save at 10:07 gives 10:02.
    m_reading = {};
    updateControls();
    m_sync->setFocus();
}

void CTimeCfgWgt::timeSlot()
{
    showTime(QDateTime::currentDateTime());
}

void CTimeCfgWgt::onChangeSysTime()
{
    // A save takes the time on show for the device's wall clock, so it includes daylight saving.
    showTime(getWallClock(m_zone->currentIndex(), m_dstRule, QDateTime::currentDateTimeUtc()));
    // Has to follow showTime(), which clears the flag.
    m_worksOutTime = true;
}

void CTimeCfgWgt::setDstCfg(const KAVRIX_DST_CFG_S& record)
{
    m_dstRule = CDevTimeCfg::fromRecord(record);
    // Unless the user has changed it since, the time has to follow the rule by which it is saved.
    if (m_worksOutTime && m_time->dateTime() == m_reading)
        onChangeSysTime();
}

bool CTimeCfgWgt::getNtpCfg(KAVRIX_NTP_CFG_S& out)
{
    out = {};
    if (m_ntpOn->isChecked()) {
        const QString address = m_address->text();
        switch (judgeNtpAddress(address)) {
        case NtpAddress::BadFirstField:
            return refuse(
                tr("The first field of the IP address must be within the range of 1-223 and cannot be 127."));
        case NtpAddress::BadIp:
            return refuse(tr("The server address must be a valid IP."));
        case NtpAddress::BadDomain:
            return refuse(tr("The server address must be a valid domain name."));
        case NtpAddress::Ip:
            out.addressKind = ByIpAddress;
            setRecordText(out.ipAddress, address);
            break;
        case NtpAddress::Domain:
            out.addressKind = ByDomainName;
            setRecordText(out.domainName, address);
            break;
        }
        out.enabled = 1;
        out.port = numberOf(m_port);
        out.interval = m_interval->currentIndex() < 0 ? 0 : NtpIntervals[m_interval->currentIndex()];
    }
    // Set for Off as well, where the other fields stay zero.
    out.filled = 1;
    return true;
}

ORMIX_MW_SYSTEM_TIME_INFO CTimeCfgWgt::getTimeCfg()
{
    // A typed time starts to age at this save, so m_sinceReading restarts and adds next to nothing
    // below.
    if (m_time->dateTime() != m_reading)
        showTime(m_time->dateTime());
    // Passed as a function, so the device is asked only if getStandardDateTime() calls it. A
    // failed read gives no value.
    const auto deviceClock = [this]() -> std::optional<qint64> {
        KAVRIX_DEV_UTC_TIME_S utc;
        if (!checked(m_dev, readConfig(m_dev, KAVRIX_WHOLE_DEVICE, KAVRIX_GET_DEV_UTC_TIME, utc),
                     "%1 KAVRIX_GetDevConfig Get Dev_UTC  failed,ErrorCode:%2"))
            return std::nullopt;
        return utc.seconds;
    };
    ORMIX_MW_SYSTEM_TIME_INFO record = m_record;
    // A zone that the list doesn't know stays as it was read.
    if (m_zone->currentIndex() >= 0)
        record.timeZone = m_zone->currentIndex();
    // Date and time are both taken from the sum, as it may pass midnight: 23:59:30 in standard
    // time, shown 45 seconds ago, becomes 00:00:15 of the next day.
    const QDateTime standard = getStandardDateTime(m_time->dateTime(), record.timeZone, m_dstRule,
                                                   QDateTime::currentDateTimeUtc(), deviceClock)
                                   .addMSecs(m_sinceReading.elapsed());
    standard.date().getDate(&record.year, &record.month, &record.day);
    record.hour = standard.time().hour();
    record.minute = standard.time().minute();
    record.second = standard.time().second();
    return record;
}

#include "moc_CTimeCfgWgt.cpp"
