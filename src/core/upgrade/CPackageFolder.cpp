#include "CPackageFolder.h"

#include "base/CFileDownload.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>

QString CPackageFolder::pathFor(const QString& folder, const QString& url, const CUIDeviceBean& dev,
                                const QString& version)
{
    QString name = QUrl(url).path(QUrl::FullyDecoded).section('/', -1);
    if (name.isEmpty())
        name = QStringLiteral("index.html");
    if (folder.isEmpty() || name == "." || !isSafePathPart(name))
        return {};

    const auto isTaken = [&](const QString& path) { return m_owners.value(path, url) != url; };
    const QDir root(folder);
    QString path = root.filePath(name);
    if (dev.m_lDevType == DT_NVR_101 || isTaken(path)) {
        if (!isSafePathPart(dev.m_strModel) || !isSafePathPart(version))
            return {};
        const QString subfolder = dev.m_strModel + '_' + version;
        path = root.filePath(subfolder + '/' + name);
        // The packages for one recorder's channels all come with the recorder's model and version.
        if (isTaken(path)) {
            const QByteArray mark =
                QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha256).toHex();
            path = root.filePath(subfolder + '_' + mark.left(12) + '/' + name);
        }
    }
    if (!QDir().mkpath(QFileInfo(path).path()))
        return {};
    m_owners.insert(path, url);
    return path;
}

bool CPackageFolder::isPresent(const QString& path)
{
    return QFileInfo(path).isFile();
}
