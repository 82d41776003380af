#include "Common.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QSettings>

#include <arpa/inet.h>

#include <mutex>

namespace
{

struct ProgramFolder {
    std::mutex mutex;
    QString path;
};

// Never destroyed: threads that are still busy while the process ends may ask for it.
ProgramFolder& programFolder()
{
    static auto* const folder = new ProgramFolder;
    return *folder;
}

} // namespace

QString getAppDir()
{
    ProgramFolder& folder = programFolder();
    const std::lock_guard<std::mutex> lock(folder.mutex);
    if (folder.path.isEmpty()) {
        if (!QCoreApplication::instance())
            return QStringLiteral("./");
        folder.path = QCoreApplication::applicationDirPath() + '/';
    }
    return folder.path;
}

void setAppDir(const QString& path)
{
    ProgramFolder& folder = programFolder();
    const std::lock_guard<std::mutex> lock(folder.mutex);
    folder.path = path.isEmpty() || path.endsWith('/') ? path : path + '/';
}

QByteArray getAppDirStdString()
{
    return getAppDir().toUtf8();
}

QString getResourcesDir()
{
    return QDir::cleanPath(getAppDir() + "..") + "/Resources/";
}

bool ensureDirExists(const QString& path)
{
    const QDir dir(path);
    if (dir.exists())
        return true;
    dir.mkdir(dir.absolutePath());
    return false;
}

QString getConfigPath()
{
    const QString path = getAppDir() + "res/config.ini";
    if (!QFile::exists(path)) {
        // Later writes replace the file but keep its permissions.
        QDir().mkpath(getAppDir() + "res");
        QFile file(path);
        if (file.open(QIODevice::WriteOnly | QIODevice::Append))
            file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    }
    return path;
}

bool setConfigValue(const QString& key, const QVariant& value)
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.setValue(key + '/' + key, value);
    settings.sync();
    return settings.status() == QSettings::NoError;
}

QVariant getConfigValue(const QString& key)
{
    const QVariant value = QSettings(getConfigPath(), QSettings::IniFormat).value(key + '/' + key);
    return value.toString().isEmpty() ? QVariant() : value;
}

bool isValidIPv4(const QString& text)
{
    static const QRegularExpression dotted(QRegularExpression::anchoredPattern(
        R"(((2[0-4]\d|25[0-5]|[01]?\d\d?)\.){3}(2[0-4]\d|25[0-5]|[01]?\d\d?))"));
    return dotted.match(text).hasMatch() && isValidUnicastIp(text, true);
}

bool isValidUnicastIp(const QString& text, bool checkLastOctet)
{
    if (text == "255.255.255.255")
        return false;
    const uint first = text.section('.', 0, 0).toUInt();
    if (first == 0 || first > 223 || text.startsWith("127"))
        return false;
    return !checkLastOctet || text.section('.', 3, 3).toUInt() != 0;
}

quint32 ipStrToUint(const char* text)
{
    return text ? ntohl(inet_addr(text)) : INADDR_NONE;
}

quint32 ipQStrToUint(const QString& text)
{
    return ipStrToUint(text.toLatin1().constData());
}

QByteArray uintToIpStr(quint32 address)
{
    const in_addr network{htonl(address)};
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &network, text, sizeof text) ? text : "0.0.0.0";
}

QString usualMask(const QString& address)
{
    const int first = address.section('.', 0, 0).toInt();
    if (first <= 0 || address.section('.', 3, 3).toInt() <= 0)
        return {};
    if (first <= 126)
        return QStringLiteral("255.0.0.0");
    return first >= 128 && first <= 191 ? QStringLiteral("255.255.0.0") : QStringLiteral("255.255.255.0");
}

QString usualGateway(const QString& address, const QString& mask)
{
    const QString network = uintToIpStr(ipQStrToUint(address) & ipQStrToUint(mask));
    return network.section('.', 0, 2) + ".1";
}

QByteArray formatUtcTime(quint32 secondsSince1970)
{
    const QDateTime time = secondsSince1970 == 0 ? QDateTime::currentDateTimeUtc()
                                                 : QDateTime::fromSecsSinceEpoch(secondsSince1970, Qt::UTC);
    return time.toString("yyyy-MM-dd HH:mm:ss").toLatin1();
}

quint32 roundUpTo128(quint32 value)
{
    return (value + 127) & ~127U;
}

void unescapeSpaces(QString& first, QString& second)
{
    first.replace("%20", " ");
    second.replace("%20", " ");
}

QString withColons(QString mac)
{
    if (!mac.contains(QLatin1Char(':'))) {
        for (int position = 2; position <= 14 && position < mac.size(); position += 3)
            mac.insert(position, QLatin1Char(':'));
    }
    return mac;
}

QByteArray Base64Encode(const QByteArray& data)
{
    return data.toBase64();
}

QString maskSecrets(const QString& text)
{
    static const QString name = R"([\w.:-]{0,40}(?:password|passwd|pswd|psw|pwd|access[-_]?code|token|)"
                                R"(signature|secret|authorization)[\w.:-]{0,40})";
    static const auto pattern = [](const QString& form) {
        return QRegularExpression(QString(form).replace("NAME", name),
                                  QRegularExpression::CaseInsensitiveOption |
                                      QRegularExpression::MultilineOption);
    };
    // A text that was cut off in the middle of a secret has no closing quote: mask up to its end.
    static const QRegularExpression json =
        pattern(R"(("NAME"\s*:\s*)("[^"\\]*+(?:\\.[^"\\]*+)*+"?|\[[^\]]*\]?|[^\s,}\]"]+))");
    static const QRegularExpression xml = pattern(R"((<NAME(?:\s[^>]*)?>)(?:<!\[CDATA\[[^\]]*|[^<]+))");
    static const QRegularExpression header = pattern(R"(^([ \t]*NAME[ \t]*:[ \t]*)[^\r\n]+)");
    static const QRegularExpression assignment =
        pattern(R"((\bNAME\s*=\s*)("[^"]*"?|'[^']*'?|[^\s&;,<>"']+))");

    // Some of the patterns take time with the square of the length.
    constexpr int MostLogged = 8192;
    QString masked = text.left(MostLogged);
    masked.replace(json, R"(\1***)");
    masked.replace(xml, R"(\1***)");
    masked.replace(header, R"(\1***)");
    masked.replace(assignment, R"(\1***)");
    return text.size() > MostLogged ? masked + "..." : masked;
}
