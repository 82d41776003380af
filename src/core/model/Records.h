#pragma once

#include "Codes.h"

#include <QList>
#include <QMetaType>
#include <QPair>
#include <QString>

// Small value records that travel between pages, dialogs and workers.

/// Search settings.
class CUISearchModeBean
{
public:
    CUISearchModeBean() = default;
    CUISearchModeBean(const CUISearchModeBean&) = default;
    CUISearchModeBean& operator=(const CUISearchModeBean&) = default;
    virtual ~CUISearchModeBean() = default;

    bool m_bAutoSearch = true;
    bool m_bSpecifiedSearch = false;
    QString m_strUserName = QStringLiteral("admin");
    QString m_strPassword = QStringLiteral("870293"); ///< what the devices leave the factory with
    QList<QPair<QString, QString>> m_lstIpRange;      ///< first and last address
};

/// One row of a batch address change.
class CBatchEditNetAddrBean
{
public:
    CBatchEditNetAddrBean() = default;
    CBatchEditNetAddrBean(const CBatchEditNetAddrBean&) = default;
    CBatchEditNetAddrBean& operator=(const CBatchEditNetAddrBean&) = default;
    virtual ~CBatchEditNetAddrBean() = default;

    qint64 m_lDevId = -1;
    qint64 m_enStatus = OPERATE_STATUS_NONE;
    QString m_strDevKey = QStringLiteral(""); ///< model, "_" and address
    qint64 m_lDevType = DT_UNKNOWN;
    QString m_strOldIp = QStringLiteral("");
    QString m_strNewIp = QStringLiteral("");
    QString m_strSubnetMask = QStringLiteral("");
    QString m_strGateway = QStringLiteral("");
    QString m_strUserName = QStringLiteral("");
    QString m_strOldPassword = QStringLiteral(""); ///< what the device record held when the row was built
    QString m_strPassword = QStringLiteral("");
    QString m_strMac = QStringLiteral("");
    QString m_strSerialNum = QStringLiteral("");
    int m_nPort = -1;
    qint64 m_lChannelId = -1;
    void* m_lpUserID = nullptr;
    QString m_strModel = QStringLiteral("");
    QString m_strVersion = QStringLiteral("");
};

/// The optional columns of the device table.
class CUICustomMadeBean
{
public:
    CUICustomMadeBean() = default;
    CUICustomMadeBean(const CUICustomMadeBean&) = default;
    CUICustomMadeBean& operator=(const CUICustomMadeBean&) = default;
    virtual ~CUICustomMadeBean() = default;

    bool m_bShowVersion = false;
    bool m_bShowMac = false;
    bool m_bShowSerialNo = false;
    bool m_bShowGateway = false;
    bool m_bShowSubnetMask = false;
    bool m_bShowDeviceStatus = false;
    bool m_bShowPort = false;
};

/// One project.
struct CProjectBean {
    static constexpr qint64 DefaultProject = 1;
    static constexpr qint64 HistoricalProject = 2;

    qint64 m_lProId = -1;
    QString m_strProName;
    QString m_strRemarks;
    QString m_strCreateTime; ///< local time, "yyyy-MM-dd HH:mm:ss"
    QString m_strModifyTime;
    qint64 m_lDevCount = -1; ///< not stored: storedProjects() counts it
};

/// Last input of the password dialog, used again for the next device of a batch with the same login.
struct stMdfPswdInfo {
    QString m_strUserName;
    QString m_strOldPassword;
    QString m_strNewPassword;
    QString m_strEmail;
};

/// A device to add by hand or from an imported row.
struct stAddDevInfo {
    QString m_strIp;
    int m_nPort = 80;
    QString m_strUserName;
    QString m_strPassword;
    QString m_strFailInfo; ///< why it was refused; stands in the failure report
};

/// What the login and edit dialogs return.
struct stLoginInfo {
    qint64 m_lDevId = -1;
    QString m_strDevName;
    QString m_strIp;
    unsigned m_unPort = 0;
    QString m_strUserName;
    QString m_strPassword;
};

/// One answer to a discovery.
struct stDiscoveryBean {
    QString m_strDevIp;
    int m_nDevPort = 0;
    QString m_strDevModel;
    QString m_strSerialNum;
    QString m_strMac;
    QString m_strExtInfo;
    QString m_strVersion;
    QString m_strDevKey; ///< serial number, address, MAC address and port, joined
    ULONG m_ulDevType = 0;
    QString m_strDevName;
};

/// What the filter bar lets through.
struct stFilterCondition {
    bool m_bAllTypes = false;
    bool m_bIpc = false;
    bool m_bNvr = false;
    bool m_bDisplayControl = false;
    bool m_bDoorStation = false;
    bool m_bIndoorStation = false;
    bool m_bOthers = false;
    int m_nReserved = 0;
    int m_nStatus = 0; ///< 0 all, 1 logged in, 2 not logged in
    QString m_strKeyword;
};

/// The chosen maintenance operation.
struct stMtnParam {
    enum Operation { None = -1, ExportDiagnosis = 1, ImportConfig = 2, ExportConfig = 3 };

    QString m_strPassword; ///< protects the exported configuration file
    int m_nMtnType = None;
    QString m_strPath;
    bool m_bEncrypted = false;
};

Q_DECLARE_METATYPE(CUISearchModeBean)
Q_DECLARE_METATYPE(CBatchEditNetAddrBean)
Q_DECLARE_METATYPE(CUICustomMadeBean)
Q_DECLARE_METATYPE(CProjectBean)
Q_DECLARE_METATYPE(stFilterCondition)
Q_DECLARE_METATYPE(stMtnParam)
