#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

/// The page of a device's SNMP agent: the community of version 2, or the passwords of version 3.
class CSNMPCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CSNMPCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showSNMPCfg(); }
    bool showSNMPCfg();
    /// Switched on, the record holds the chosen version's fields and zeros; switched off, it is the device's
    /// with new passwords. False after telling the user what is wrong.
    bool getSNMPCfg(KAVRIX_SNMP_INFO_S& out);

private:
    enum Version { V2 = 0, V3 = 1 };
    /// A password and its confirmation.
    struct Password {
        CVTLineEdit* entry;
        CVTLineEdit* confirmation;
    };

    void load(CDeviceReads& reads) override;
    static void showPassword(const Password& password, const QString& text);
    bool checkSNMPCfg(int version);
    void slotSNMPTypeChanged(int version);
    void updateRows();

    QRadioButton* m_on;
    QRadioButton* m_off;
    QComboBox* m_version;
    CVTLineEdit* m_community;
    CVTLineEdit* m_user;
    QComboBox* m_authenticationMode;
    Password m_authentication;
    QComboBox* m_encryptionMode;
    Password m_encryption;
    KAVRIX_SNMP_INFO_S m_record{};
    bool m_read = false;
};
