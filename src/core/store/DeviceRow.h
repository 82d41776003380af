#pragma once

#include "model/CUIDeviceBean.h"

#include <optional>
#include <string>

class IRecordSet;
class IStatement;

// Conversions between a device record and its row in tbl_device.

/// The given record, with what it doesn't know taken from the stored one. A device that another project holds
/// may be found or typed in again with little more than its address.
CUIDeviceBean completed(const CUIDeviceBean& given, const CUIDeviceBean& stored);
/// True when both records would be stored alike.
bool isSameRow(const CUIDeviceBean& one, const CUIDeviceBean& other);

/// Reads the rows of "SELECT * FROM tbl_device". Looks the columns up once, not for each of ten thousand
/// rows.
class DeviceRowReader
{
public:
    explicit DeviceRowReader(IRecordSet& rows);
    qint64 id() const;
    /// Fills a new record from the current row.
    void read(CUIDeviceBean& dev);

private:
    /// A cell of the row before, and the text that was made of it.
    struct Repeated {
        std::optional<std::string> bytes;
        QString text;
    };

    QString text(int column) const;
    const QString& repeatedText(int column, Repeated& last) const;
    const QString& password();
    const QSet<ULONG>& projects();

    IRecordSet& m_oRows;
    int m_nId;
    int m_nName;
    int m_nIp;
    int m_nPort;
    int m_nCode;
    int m_nUser;
    int m_nPassword;
    int m_nType;
    int m_nSerialNum;
    int m_nModel;
    int m_nVersion;
    int m_nMac;
    int m_nProjects;
    int m_nStatus;
    Repeated m_code;
    Repeated m_user;
    Repeated m_password;
    Repeated m_model;
    Repeated m_version;
    std::string m_strProjects;
    QSet<ULONG> m_setProjects;
};

/// The cells of a row that have to be worked out. Most rows repeat the row before, and get its texts.
class CellTexts
{
public:
    /// Empty for an empty password, and for one that can't be scrambled.
    const std::string& password(const CUIDeviceBean& dev);
    const std::string& projects(const CUIDeviceBean& dev);

private:
    QString m_password;
    std::string m_passwordCell;
    QList<ULONG> m_projects;
    std::string m_projectsCell;
};

/// A change of one row, with the way a device fills its parameters.
struct DeviceChange {
    const char* sql;
    void (*bind)(IStatement& statement, const CUIDeviceBean& dev, CellTexts& cells);
};

extern const DeviceChange InsertDevice;
extern const DeviceChange UpdateDevice;
extern const DeviceChange UpdateDeviceUser;
extern const DeviceChange UpdateDeviceAddress;
extern const DeviceChange UpdateDeviceProjects;
extern const DeviceChange DeleteDevice;
