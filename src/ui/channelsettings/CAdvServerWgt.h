#pragma once

#include "KavrixSDK.h"

#include <QMap>
#include <QWidget>

class CVTLineEdit;
class CustomEdt;
class IpWidget;
class QCheckBox;
class QComboBox;

/// The intelligent server page of the channel settings: the platform that a device reports to, and the names
/// that it has there.
class CAdvServerWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CAdvServerWgt(QWidget* parent = nullptr);

    void setPageEnabled(bool enabled) { setEnabled(enabled); }
    /// Always true.
    bool setServerCfg(const KAVRIX_INTELLIGENT_SERVER_S* server);
    /// Gives the record as it was read, with the values on show. False after a warning: it must not be sent
    /// then.
    bool getServerCfg(KAVRIX_INTELLIGENT_SERVER_S* server);
    /// Whether the access code has been edited. An emptied one counts too.
    bool hasNewAccessCode() const;

private:
    QWidget* makeServerFrame();
    QWidget* makeDeviceFrame();
    QWidget* makeUserFrame();
    QWidget* makeDatabaseFrame();

    void soltPlatformTypeChange(int index);
    void slotFocusInOut(bool in);
    /// What is wrong with the fields; empty when nothing is.
    QString complaint() const;

    IpWidget* m_address;
    CVTLineEdit* m_port;
    QComboBox* m_platform;

    QWidget* m_deviceFrame;
    CVTLineEdit* m_cameraNo;
    CVTLineEdit* m_deviceNo;

    QWidget* m_userFrame;
    CVTLineEdit* m_deviceId;
    CVTLineEdit* m_userName;
    CustomEdt* m_accessCode;

    QWidget* m_databaseFrame;
    QComboBox* m_coordinateMode;
    QComboBox* m_connectionMode;
    QMap<uint32_t, QCheckBox*> m_reportTypes; ///< by their bits

    KAVRIX_INTELLIGENT_SERVER_S m_server{}; ///< of the device
};
