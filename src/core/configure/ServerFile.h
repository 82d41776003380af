#pragma once

#include "configure/ServerSettings.h"

#include <QHash>
#include <QStringList>

/// The settings of one server of many cameras, a line each. Its columns depend on the protocol.
namespace ServerFile
{

enum Protocol {
    Krt = 0, ///< this and the next are for intelligent servers
    Gat1400 = 1,
    Gbt28181 = 2, ///< this and the next are for management servers
    Ormix = 3,
};
inline bool isIntelligent(int protocol)
{
    return protocol == Krt || protocol == Gat1400;
}

/// The title and the line of headers. Management servers can have a last column for the registration state.
QList<QStringList> heading(Protocol protocol, bool withStatus);
/// The line of one camera. Online is as in ServerReading.
QStringList line(Protocol protocol, const stServerImportCfg& servers, bool withStatus, int online);

/// The first whole line of each camera, by address and serial number. A file for the other server has none.
using Cameras = QHash<QPair<QString, QString>, QStringList>;
Cameras linesByCamera(const QList<QStringList>& lines, bool intelligent);
Protocol protocolOf(const QList<QStringList>& lines);
/// The record for one of those lines. It is zero wherever the file names nothing.
stServerImportCfg recordOf(Protocol protocol, const QStringList& line);

} // namespace ServerFile
