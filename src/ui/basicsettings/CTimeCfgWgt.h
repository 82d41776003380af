#pragma once

#include "CBasicPage.h"
#include "configure/TimeZones.h"

#include <QDateTime>
#include <QElapsedTimer>
#include <QTimer>

class QDateTimeEdit;
class QPushButton;

/// The page of a device's clock, time zone and NTP server.
class CTimeCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CTimeCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showTimeCfg(); }
    bool showTimeCfg();
    /// Opens the page without a message. False when the time could not be read.
    bool setBatchState();
    /// The device's clock may have moved; it is read again when the page is opened next.
    void setOutdated() { m_outdated = true; }

    bool isNtpCfgReady() const { return m_timeRead && m_ntpRead; }
    /// Fills the record, starting from zeros. False after telling the user what is wrong.
    bool getNtpCfg(KAVRIX_NTP_CFG_S& out);
    /// The device's own rule, by which getTimeCfg() turns the time on show into standard time.
    void setDstCfg(const KAVRIX_DST_CFG_S& record);
    /// The time on show stands still, so what has passed since it was right is added. A time that the user
    /// has entered or stopped is right at its first save.
    ORMIX_MW_SYSTEM_TIME_INFO getTimeCfg();

    /// The zone of this computer.
    static int getSysTimeZone();

private:
    void load(CDeviceReads& reads) override;
    void getDevTimeConfigParam(CDeviceReads& reads);
    bool getDevNTPConfigParam(CDeviceReads& reads);

    void on_oSynSysTimeBtn_clicked();
    void on_oCelSyncBtn_clicked();
    void timeSlot();
    void onChangeSysTime();
    void showTime(const QDateTime& time);
    void updateControls();

    QComboBox* m_zone;
    QDateTimeEdit* m_time;
    QPushButton* m_sync;
    QPushButton* m_cancelSync;
    QRadioButton* m_ntpOn;
    QRadioButton* m_ntpOff;
    CVTLineEdit* m_address;
    CVTLineEdit* m_port;
    QComboBox* m_interval;
    QTimer m_clock;      ///< runs while the page follows the computer's clock
    QDateTime m_reading; ///< the clock's time when m_sinceReading was started
    QElapsedTimer m_sinceReading;
    bool m_worksOutTime = false; ///< the time on show is that of a newly chosen zone

    ORMIX_MW_SYSTEM_TIME_INFO m_record{};
    CDevTimeCfg m_dstRule;
    bool m_timeRead = false;
    bool m_ntpRead = false;
    bool m_outdated = false;
};
