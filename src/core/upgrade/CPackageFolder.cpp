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
    const QString subfolder = dev.m_strModel + '_' + version;
    const QByteArray mark =
        QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha256).toHex().left(12);
    const QString plain = root.filePath(name);
    const QString byModel = root.filePath(subfolder + '/' + name);
    // The packages for one recorder's channels all come with the recorder's model and version.
    const QString byAddress = root.filePath(subfolder + '_' + mark + '/' + name);

    // A package that had to give way in an earlier run is still there, and so is the one it gave way to.
    QString path = plain;
    if (dev.m_lDevType == DT_NVR_101 || isTaken(plain) || isPresent(byModel) || isPresent(byAddress))
        path = isTaken(byModel) || isPresent(byAddress) ? byAddress : byModel;
    if (path != plain && !(isSafePathPart(dev.m_strModel) && isSafePathPart(version)))
        return {};
    if (!QDir().mkpath(QFileInfo(path).path()))
        return {};
    m_owners.insert(path, url);
    return path;
}

bool CPackageFolder::isPresent(const QString& path)
{
    return QFileInfo(path).isFile();
}
