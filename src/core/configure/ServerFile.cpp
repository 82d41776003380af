#include "configure/ServerFile.h"

#include "base/CCustomizedProduct.h"
#include "base/Csv.h"
#include "device/RecordText.h"

#include <QCoreApplication>

#include <vector>

namespace ServerFile
{
namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CDevCfgMainWgt)
};

/// Address and serial number stand before the columns of every layout.
constexpr int KeyCells = 2;

/// One field of a record as a column of the file.
struct Column {
    QString header;
    std::function<QString()> write;
    std::function<void(QString cell)> read;
    bool isNumber = false;
    bool canBeBlank = false;
};

template <size_t Size>
Column text(const QString& header, char (&field)[Size])
{
    const auto read = [&field](const QString& cell) {
        // These fields may be filled to their last byte.
        char terminated[Size + 1]{};
        setRecordText(terminated, cell);
        std::memcpy(field, terminated, Size);
    };
    return {header, [&field] { return recordText(field); }, read};
}

/// A tab in front keeps a spreadsheet from taking twenty digits for a number and rounding them.
template <size_t Size>
Column digits(const QString& header, char (&field)[Size])
{
    const Column plain = text(header, field);
    return {header, [plain] { return '\t' + plain.write(); },
            [plain](QString cell) { plain.read(cell.remove('"').remove('\t')); }};
}

Column number(const QString& header, uint32_t& field)
{
    return {header, [&field] { return QString::number(field); },
            [&field](const QString& cell) { field = cell.toUInt(); }, true};
}

/// A number that stands for a choice. A blank cell is read as 0.
Column code(const QString& header, uint32_t& field)
{
    Column column = number(header, field);
    column.canBeBlank = true;
    return column;
}

/// The columns point into the record.
std::vector<Column> columnsOf(Protocol protocol, stServerImportCfg& servers)
{
    KAVRIX_INTELLIGENT_SERVER_S& smart = servers.m_stIntelligent;
    KAVRIX_MANAGER_SERVER_S& manager = servers.m_stManager;
    switch (protocol) {
    case Krt:
        return {
            text(Texts::tr("Server IP"), smart.serverIp),
            number(Texts::tr("Server Port"), smart.serverPort),
            digits(Texts::tr("Camera No."), smart.cameraNo),
            digits(Texts::tr("Device No."), smart.deviceNo),
        };
    case Gat1400:
        return {
            text(Texts::tr("Server IP"), smart.serverIp),
            number(Texts::tr("Server Port"), smart.serverPort),
            digits(Texts::tr("Device ID"), smart.deviceId),
            text(Texts::tr("Username"), smart.userName),
            text(Texts::tr("Platform Access Code"), smart.accessCode),
            code(Texts::tr("Coordinate Mode"), smart.coordinateMode),
            code(Texts::tr("Connection Mode"), smart.connectionMode),
            code(Texts::tr("Report Data Type"), smart.reportDataTypes),
        };
    case Gbt28181:
        return {
            digits(Texts::tr("Device ID"), manager.deviceId),
            text(Texts::tr("Password"), manager.password),
            digits(Texts::tr("Video Channel ID"), manager.videoChannelId),
            digits(Texts::tr("Audio Channel ID"), manager.audioChannelId),
            text(Texts::tr("Device Name"), manager.deviceName),
            digits(Texts::tr("Server ID"), manager.serverId),
            text(Texts::tr("Server IP"), manager.serverIp),
            number(Texts::tr("Server Port"), manager.serverPort),
            number(Texts::tr("Expiration Date(s)"), manager.expirationTime),
        };
    default:
        return {
            digits(Texts::tr("Device ID"), manager.deviceId),
            text(Texts::tr("Server IP"), manager.serverIp),
            number(Texts::tr("Server Port"), manager.serverPort),
        };
    }
}

QString nameOf(Protocol protocol)
{
    if (protocol == Krt)
        return CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized ? "KR-V2" : "KRT";
    return protocol == Gat1400 ? "GA/T1400" : protocol == Gbt28181 ? "GB/T28181" : "ORMIX";
}

} // namespace

QList<QStringList> heading(Protocol protocol, bool withStatus)
{
    const QString title = isIntelligent(protocol)
                              ? Texts::tr("Intelligent Server:Platform Communication Type %1")
                              : Texts::tr("Management Server:Protocol %1");
    QStringList headers{Texts::tr("IP") + "(*)", Texts::tr("Serial No.") + "(*)"};
    stServerImportCfg any{};
    for (const Column& column : columnsOf(protocol, any))
        headers << column.header;
    if (withStatus && !isIntelligent(protocol))
        headers << Texts::tr("Status");
    return {{title.arg(nameOf(protocol))}, headers};
}

QStringList line(Protocol protocol, const stServerImportCfg& servers, bool withStatus, int online)
{
    stServerImportCfg copy = servers;
    QStringList cells{servers.m_strIp, servers.m_strSerialNum};
    for (const Column& column : columnsOf(protocol, copy))
        cells << column.write();
    if (withStatus && !isIntelligent(protocol))
        cells << (online == 1   ? Texts::tr("Online")
                  : online == 0 ? Texts::tr("Offline")
                                : Texts::tr("Failed to get configurations"));
    return cells;
}

Protocol protocolOf(const QList<QStringList>& lines)
{
    const QString title = lines.value(0).join(',');
    if (title.contains("KRT") || title.contains("KR-V2"))
        return Krt;
    return title.contains("GA/T1400") ? Gat1400 : title.contains("GB/T28181") ? Gbt28181 : Ormix;
}

Cameras linesByCamera(const QList<QStringList>& lines, bool intelligent)
{
    const Protocol protocol = protocolOf(lines);
    if (isIntelligent(protocol) != intelligent)
        return {};
    stServerImportCfg any{};
    const std::vector<Column> columns = columnsOf(protocol, any);
    // A port that is missing or mistyped would be sent as 0 and cut the camera off from its server.
    const auto hasItsNumbers = [&columns](const QStringList& cells) {
        bool areNumbers = true;
        for (size_t i = 0; i < columns.size() && areNumbers; ++i) {
            const QString& cell = cells[KeyCells + int(i)];
            if (columns[i].isNumber && !(columns[i].canBeBlank && cell.trimmed().isEmpty()))
                cell.toUInt(&areNumbers);
        }
        return areNumbers;
    };
    const int needed = heading(protocol, false).last().size();
    const int most = heading(protocol, true).last().size();
    Cameras cameras;
    for (const QStringList& cells : lines.mid(2)) {
        if (cells.size() >= needed && endsWithin(cells, most) && hasItsNumbers(cells) &&
            !cameras.contains({cells[0], cells[1]}))
            cameras.insert({cells[0], cells[1]}, cells);
    }
    return cameras;
}

stServerImportCfg recordOf(Protocol protocol, const QStringList& line)
{
    stServerImportCfg servers{};
    servers.m_strIp = line.value(0);
    servers.m_strSerialNum = line.value(1);
    int cell = KeyCells;
    for (const Column& column : columnsOf(protocol, servers))
        column.read(line.value(cell++));
    if (isIntelligent(protocol)) {
        KAVRIX_INTELLIGENT_SERVER_S& smart = servers.m_stIntelligent;
        smart.value1 = smart.value2 = 1;
        smart.platformType = protocol == Krt ? 1 : 51;
        smart.accessCodeGiven = smart.accessCode[0] != 0;
    } else {
        servers.m_stManager.value1 = 1;
        servers.m_stManager.protocol = protocol == Gbt28181;
    }
    return servers;
}

} // namespace ServerFile
