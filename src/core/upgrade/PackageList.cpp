#include "PackageList.h"

#include "FirmwareVersion.h"
#include "UpgradeFile.h"
#include "UpgradeTarget.h"
#include "base/CListFile.h"
#include "base/Csv.h"
#include "base/LocalText.h"

#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>
#include <QSaveFile>
#include <QSet>

namespace UpgradeFile
{
namespace
{

using Columns = QList<TEMPLATE_COLUMN_E>;
using Lines = QList<QStringList>;

/// The version in the name of a package, such as "IPC-R4_X.5.4.D2.zip", if it can be compared with the other.
QString versionInName(const QString& package, const QString& other)
{
    const std::optional<FirmwareVersion> version = readFirmwareVersion(other);
    if (!version || version->family.isEmpty())
        return {};
    const QString family = QRegularExpression::escape(version->family.toString());
    const QRegularExpression pattern("(?<![A-Za-z0-9])" + family + "\\.\\d+\\.\\d+\\.[A-Za-z0-9]+");
    return pattern.match(package).captured();
}

/// The cells of a row that tell whose package it names.
struct PackageRow : RowHead {
    PackageRow(const QStringList& row, const Columns& columns)
        : RowHead(row), version(row.value(columns.indexOf(TEMPLATE_COLUMN_VERSION))),
          serial(row.value(columns.indexOf(TEMPLATE_COLUMN_SERIAL))), package(row.value(columns.size() - 1))
    {
    }

    /// Whose row is it, of all devices with its address? Other sites use the same ones, so the serial number
    /// tells, which a spreadsheet may have rounded in the file. A device that has none can only be meant
    /// where the file names no more than one.
    bool isFor(const QString& serialNumber) const
    {
        if (serialNumber.trimmed().isEmpty())
            return !isOneOfSeveral;
        return !serialsDiffer(serial, serialNumber) || holdsSerial(serial, serialNumber);
    }

    /// The version that the program has fetched for the row. Empty if the user has written the row, who may
    /// want an older one.
    ///
    /// The program names a package without its folder, in a list that always has the same name, and never
    /// fetches one that is older than the firmware that the row tells. This holds for the lists of all its
    /// versions, and after a spreadsheet has saved them.
    QString fetchedVersion(const QFileInfo& file) const
    {
        const QString fetched = versionInName(package, version);
        const bool isByUser =
            file.fileName() != PackageListName || package.contains('/') || isNewer(version, fetched);
        return isByUser ? QString() : fetched;
    }

    QString version; ///< of the firmware that the device had
    QString serial;
    QString package;
    bool isOneOfSeveral = false; ///< the file names other devices with this address
};

/// Gives the devices of a template what its rows say, first the devices' own rows and then their channels'.
class CTemplateMatch
{
public:
    CTemplateMatch(const QList<CUIDeviceBean>& devs, const QFileInfo& file) : m_file(file)
    {
        for (CUIDeviceBean dev : devs) {
            dev.m_enDevTask = DEV_TASK_LOCAL_UPGRADE;
            dev.m_lstUpgChnFile = QVector<QString>(chosenChannelCount(dev)).toList();
            m_unused[addressAndPort(dev)].append(dev);
        }
    }

    void takeDeviceRow(const PackageRow& row)
    {
        QList<CUIDeviceBean>& matching = m_unused[row.device()];
        const auto match = std::find_if(matching.begin(), matching.end(),
                                        [&row](const CUIDeviceBean& dev) { return isFor(row, dev); });
        if (match == matching.end())
            return;
        CUIDeviceBean dev = *match;
        matching.erase(match);
        dev.m_strUpgradeFilePath = pathOf(row);
        dev.m_strTargetVersion = row.fetchedVersion(m_file);
        const bool isForChannels = dev.m_nUpgradeTarget == UPGRADE_TARGET_CHANNELS;
        dev.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE | (isForChannels ? UPGRADE_TARGET_CHANNELS : 0);
        choose(dev);
    }

    void takeChannelRow(const PackageRow& row)
    {
        if (!m_positions.contains(row.device())) {
            for (CUIDeviceBean dev : m_unused.value(row.device())) {
                if (chosenChannelCount(dev) == 0)
                    continue;
                dev.m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS;
                // A path from an earlier upgrade must not make the next row flash the recorder itself.
                dev.m_strUpgradeFilePath.clear();
                choose(dev);
            }
        }
        for (const int position : m_positions.values(row.device())) {
            CUIDeviceBean& dev = m_chosen[position];
            for (int channel = 0; channel < chosenChannelCount(dev); ++channel) {
                if (dev.m_arrUpgChnId[channel] != row.channel ||
                    !isFor(row, orderedChannel(dev, row.channel)))
                    continue;
                dev.m_lstUpgChnFile[channel] = pathOf(row);
                setChannelTarget(dev, row.channel, row.fetchedVersion(m_file));
            }
            if (!dev.m_strUpgradeFilePath.isEmpty() && chosenChannelCount(dev) > 0)
                dev.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE | UPGRADE_TARGET_CHANNELS;
        }
    }

    const QList<CUIDeviceBean>& chosen() const { return m_chosen; }

private:
    static bool isFor(const PackageRow& row, const CUIDeviceBean& dev)
    {
        return row.isFor(asPlainCell(dev.m_strSerialNum));
    }
    static void setChannelTarget(CUIDeviceBean& recorder, int channel, const QString& version)
    {
        for (CUIDeviceBean& camera : recorder.m_lstChannel) {
            if (camera.m_lChannelId == channel) {
                camera.m_strTargetVersion = version;
                return;
            }
        }
        CUIDeviceBean camera;
        camera.m_lChannelId = channel;
        camera.m_strTargetVersion = version;
        recorder.m_lstChannel.append(camera);
    }
    /// A bare name means a file beside the list.
    QString pathOf(const PackageRow& row) const
    {
        const bool isBare = !row.package.isEmpty() && !row.package.contains('/');
        return isBare ? m_file.absolutePath() + '/' + row.package : row.package;
    }
    void choose(const CUIDeviceBean& dev)
    {
        m_positions.insert(addressAndPort(dev), m_chosen.size());
        m_chosen.append(dev);
    }

    const QFileInfo m_file;
    QHash<QString, QList<CUIDeviceBean>> m_unused; ///< devices whose own row has not come yet
    QList<CUIDeviceBean> m_chosen;
    QMultiHash<QString, int> m_positions; ///< in m_chosen
};

/// Tells which rows a package list keeps from earlier downloads.
class CEarlierRows
{
public:
    CEarlierRows(const Lines& newRows, const QList<CUIDeviceBean>& ordered)
    {
        for (const QStringList& cells : newRows)
            m_newSerials.insert(cells.mid(0, 2), PackageRow(cells, m_columns).serial);
        for (const CUIDeviceBean& dev : ordered)
            m_targets.insert({asPlainCell(dev.m_strModel), asPlainCell(dev.m_strVersion)},
                             dev.m_strTargetVersion);
    }

    bool isKept(const QStringList& cells) const
    {
        const PackageRow row(cells, m_columns);
        const QStringList serials = m_newSerials.values(cells.mid(0, 2));
        const bool isNamedAgain = std::any_of(serials.cbegin(), serials.cend(),
                                              [&row](const QString& serial) { return row.isFor(serial); });
        // What the solution means for a device by now, it means for all with the same model and version.
        const QString target = m_targets.value(cells.mid(m_columns.indexOf(TEMPLATE_COLUMN_MODEL), 2));
        const QString version = versionInName(row.package, target);
        return !isNamedAgain && (version.isEmpty() || hasReached(version, target));
    }

private:
    const Columns m_columns = templateColumns(DeviceTemplate);
    QMultiHash<QStringList, QString> m_newSerials; ///< by address and port
    QHash<QStringList, QString> m_targets;         ///< by model and version
};

} // namespace

Reading readTemplate(const QString& path, const QList<CUIDeviceBean>& devs, QList<CUIDeviceBean>& chosen)
{
    CTemplateMatch match(devs, QFileInfo(path));
    chosen.clear();
    const std::optional<Lines> lines = CListFile::read(path);
    if (!lines)
        return Reading::CannotOpen;
    Columns columns = templateColumns(DeviceTemplate);
    if (lines->value(1).size() != columns.size())
        columns = templateColumns(ChannelTemplate);
    if (lines->value(0).value(0).toInt() != TemplateKind || lines->value(1).size() != columns.size())
        return Reading::Invalid;

    QHash<QStringList, QSet<QString>> serials; // by address and port
    for (const QStringList& cells : lines->mid(2)) {
        const QString serial = cells.value(columns.indexOf(TEMPLATE_COLUMN_SERIAL));
        if (!serial.isEmpty())
            serials[cells.mid(0, 2)].insert(serial);
    }
    for (const bool channels : {false, true}) {
        for (const QStringList& cells : lines->mid(2)) {
            PackageRow row(cells, columns);
            if (row.isChannel != channels)
                continue;
            row.isOneOfSeveral = serials.value(cells.mid(0, 2)).size() > 1;
            if (channels)
                match.takeChannelRow(row);
            else
                match.takeDeviceRow(row);
        }
    }
    chosen = match.chosen();
    return Reading::Ok;
}

bool writeUpgradeFileList(const QString& path, const QList<CUIDeviceBean>& devs,
                          const QList<CUIDeviceBean>& failed)
{
    QList<CUIDeviceBean> listed = devs;
    for (CUIDeviceBean& dev : listed)
        dev.m_strUpgradeFilePath = QFileInfo(dev.m_strUpgradeFilePath).fileName();
    const Columns columns = templateColumns(DeviceTemplate);
    Lines lines = templateLines(listed, columns, columns);
    const CEarlierRows earlier(lines.mid(2), devs + failed);
    const QDir folder = QFileInfo(path).dir();
    for (const QStringList& row : CListFile::read(path).value_or(Lines()).mid(2)) {
        if (earlier.isKept(row) && QFileInfo(folder.filePath(row.last())).isFile())
            lines.append(row);
    }

    QByteArray text;
    for (const QStringList& line : qAsConst(lines))
        text += toGbk(toCsvLine(line)) + '\n';

    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(text) == text.size() && file.flush() &&
           file.commit();
}

} // namespace UpgradeFile
