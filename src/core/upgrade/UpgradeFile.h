#pragma once

#include "model/CUIDeviceBean.h"

#include <functional>

enum TEMPLATE_COLUMN_E {
    TEMPLATE_COLUMN_IP = 0,
    TEMPLATE_COLUMN_PORT = 1,
    TEMPLATE_COLUMN_USER_NAME = 2,
    TEMPLATE_COLUMN_PASSWORD = 3,
    TEMPLATE_COLUMN_MODEL = 4,
    TEMPLATE_COLUMN_VERSION = 5,
    TEMPLATE_COLUMN_SERIAL = 6,
    TEMPLATE_COLUMN_PROTO_NAME = 7,
    TEMPLATE_COLUMN_TYPE = 8,
    TEMPLATE_COLUMN_PATH = 9,
    TEMPLATE_COLUMN_RESULT = 10,
};

/// The CSV files around an upgrade: template, scheduled task and report, with the columns that they share
/// with the package lists. Each writer replaces its file as a whole and returns false when it could not.
namespace UpgradeFile
{

enum TemplateMode { DeviceTemplate = 0, ChannelTemplate = 1 };

/// True for a path that has the ending of a firmware package in it.
bool isPackagePath(const QString& path);

/// The translated title of a column.
QString getTemplateHeader(TEMPLATE_COLUMN_E column);
QStringList titles(const QList<TEMPLATE_COLUMN_E>& columns);
QStringList getTemplateRow(const CUIDeviceBean& dev, const QList<TEMPLATE_COLUMN_E>& columns);
/// None for a mode that is no TemplateMode.
QList<TEMPLATE_COLUMN_E> templateColumns(int mode);

/// The first cells of a row: "192.168.1.20" or "192.168.1.20_Channel3", then the port.
struct RowHead {
    explicit RowHead(const QStringList& row);
    /// Equals addressAndPort() of the device that the row means.
    QString device() const { return address + '_' + port; }

    QString address;
    QString port;
    bool isChannel = false;
    int channel = 0;
};

/// What line 1 of a template says, to tell it from the program's other lists.
constexpr int TemplateKind = 2;
/// The lines of a template. Device rows have the given cells only.
QList<QStringList> templateLines(const QList<CUIDeviceBean>& devs, const QList<TEMPLATE_COLUMN_E>& columns,
                                 const QList<TEMPLATE_COLUMN_E>& filled);
/// The template in which the user names a package for each device and chosen channel.
bool writeTemplate(const QString& path, const QList<CUIDeviceBean>& devs, int mode);

/// UpgradeTask.csv, readable by its owner only. The first device's task code holds for all.
bool writeTask(const QString& path, const QList<CUIDeviceBean>& devs);
/// One record for each device, with only what the file holds. The task code stays as it is when
/// the file is missing or empty.
QList<CUIDeviceBean> readUpgradeTaskFile(const QString& path, int& taskCode);

/// The "Upgrade Report". `resultText` gets a record whose m_enUpgradeStatus (and m_lUpgChnNo, for a channel)
/// is that of the row.
bool writeReport(const QString& path, const QList<CUIDeviceBean>& devs,
                 const std::function<QString(const CUIDeviceBean&)>& resultText);

} // namespace UpgradeFile
