#include "DeviceFiles.h"

#include "base/AddressText.h"
#include "base/CListFile.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/Csv.h"
#include "base/Scramble.h"
#include "model/StatusText.h"

#include <QCoreApplication>
#include <QDateTime>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(QWidget)
};

QString scrambled(const QString& password)
{
    QByteArray text;
    encryptMarkedText(password.toUtf8(), text);
    return QString::fromUtf8(text);
}

} // namespace

bool exportFailureReport(const QList<stAddDevInfo>& failures, QString& path)
{
    const QString folder = getConfigValue("AbnormalFilePath").toString();
    path = QStringLiteral("%1/importFailure_%2.csv")
               .arg(folder.isEmpty() ? getAppDir() : folder,
                    QDateTime::currentDateTime().toString("yyyyMMddhhmmss"));
    QList<QStringList> lines{{"IP", Texts::tr("Port"), Texts::tr("Username"), Texts::tr("Password"),
                              Texts::tr("Failure information")}};
    for (const stAddDevInfo& dev : failures)
        lines.append({asPlainCell(dev.m_strIp), QString::number(dev.m_nPort), asPlainCell(dev.m_strUserName),
                      scrambled(dev.m_strPassword), dev.m_strFailInfo});
    return CListFile::write(path, lines, true);
}

bool exportDevInfo(const QString& path, const QStringList& titles, const QList<CUIDeviceBean>& devices)
{
    QList<QStringList> lines{titles};
    for (const CUIDeviceBean& dev : devices) {
        QStringList cells;
        for (const QString& text :
             {dev.m_strDevName, dev.m_strIp, dev.m_strModel, dev.m_strVersion, withColons(dev.m_strMac),
              dev.m_strSerialNum, dev.m_strSubnetMask, dev.m_strGateway})
            cells.append(asPlainCell(text));
        lines.append(cells << QString::number(dev.m_nPort) << operateStatusText(dev));
    }
    return CListFile::write(path, lines, false);
}

bool readMdfIpFile(const QString& path, QList<CBatchEditNetAddrBean>& rows)
{
    const auto lines = CListFile::read(path);
    if (!lines) {
        LOG_ERROR("open file failed.");
        return false;
    }
    for (const QStringList& cells : lines->mid(1)) {
        if (cells.size() < 10)
            continue;
        CBatchEditNetAddrBean row;
        row.m_strOldIp = cells[0];
        row.m_strSerialNum = cells[1];
        row.m_strMac = QString(cells[2]).remove(':');
        row.m_lDevType = cells[3].toLongLong();
        row.m_nPort = int(cells[4].toUInt());
        row.m_strNewIp = plainAddress(cells[5]);
        row.m_strSubnetMask = plainAddress(cells[6]);
        row.m_strGateway = plainAddress(cells[7]);
        row.m_strUserName = cells[8];
        row.m_strPassword = cells[9];
        rows.append(row);
    }
    return true;
}
