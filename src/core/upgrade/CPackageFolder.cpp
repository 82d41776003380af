#include "CPackageFolder.h"

#include "UpgradeTarget.h"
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

    const auto isTaken = [&](const QString& path) { return m_owners.value(path, {url, {}}).url != url; };
    const QDir root(folder);
    const QString subfolder = dev.m_strModel + '_' + version;
    const QByteArray mark =
        QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha256).toHex().left(12);
    const QString plain = root.filePath(name);
    const QString byModel = root.filePath(subfolder + '/' + name);
    const QString byAddress = root.filePath(subfolder + '_' + mark + '/' + name);

    // The next run of the program knows no owners. It finds a package that had to give way by its subfolder,
    // which must therefore not fit the other package too. Channels all come with their recorder's model.
    const bool forChannel = targetsChannels(dev) && dev.m_lstChnDownloadUrl.contains(url);
    QString path = plain;
    if (isPresent(byAddress))
        path = byAddress;
    else if (dev.m_lDevType == DT_NVR_101 || (!forChannel && isPresent(byModel)))
        path = byModel;
    else if (isTaken(plain))
        path = forChannel || m_owners.value(plain).subfolder == subfolder ? byAddress : byModel;
    if (isTaken(path))
        path = byAddress;

    if (path != plain && !(isSafePathPart(dev.m_strModel) && isSafePathPart(version)))
        return {};
    if (!QDir().mkpath(QFileInfo(path).path()))
        return {};
    m_owners.insert(path, {url, subfolder});
    return path;
}

bool CPackageFolder::isPresent(const QString& path)
{
    const QFileInfo file(path);
    return file.isFile() && file.size() > 0;
}
