#include "CPackageFolder.h"

#include "UpgradeTarget.h"
#include "base/CFileDownload.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSaveFile>

namespace
{

QString notesOf(const QString& folder)
{
    return QDir(folder).filePath("PackageSources.json");
}

/// The mark of each package's address, by the package's path in the folder.
QJsonObject readNotes(const QString& folder)
{
    QFile file(notesOf(folder));
    return file.open(QIODevice::ReadOnly) ? QJsonDocument::fromJson(file.readAll()).object() : QJsonObject();
}

/// Only such a name may stand where the user's files are: the folder can be any of the computer's.
bool isPackageName(const QString& name)
{
    const QString ending = QFileInfo(name).suffix();
    return !name.startsWith('.') && (ending == "zip" || ending == "bin" || ending == "tgz");
}

} // namespace

QString CPackageFolder::pathFor(const QString& folder, const QString& url, const CUIDeviceBean& dev,
                                const QString& version)
{
    QString name = QUrl(url).path(QUrl::FullyDecoded).section('/', -1);
    if (name.isEmpty())
        name = QStringLiteral("index.html");
    if (folder.isEmpty() || name == "." || !isSafePathPart(name))
        return {};

    const QByteArray hash = QCryptographicHash::hash(url.toUtf8(), QCryptographicHash::Sha256);
    const Owner owner{folder, hash.toHex().left(12)};
    const QString subfolder = dev.m_strModel + '_' + version;
    const QDir root(folder);
    const QString plain = root.filePath(name);
    QString path = dev.m_lDevType == DT_NVR_101 ? root.filePath(subfolder + '/' + name) : plain;
    if (!isPackageName(name) || isTaken(path, owner))
        path = root.filePath(subfolder + '_' + owner.mark + '/' + name);

    if (path != plain && !(isSafePathPart(dev.m_strModel) && isSafePathPart(version)))
        return {};
    // An earlier run may have fetched it for another device, which has its packages in another place.
    for (const QString& noted : readNotes(folder).toVariantMap().keys(owner.mark)) {
        if (isPresent(root.filePath(noted)))
            path = root.filePath(noted);
    }
    if (!QDir().mkpath(QFileInfo(path).path()))
        return {};
    m_owners.insert(path, owner);
    return path;
}

bool CPackageFolder::isTaken(const QString& path, const Owner& by) const
{
    if (m_owners.contains(path))
        return m_owners[path].mark != by.mark;
    const QString noted = readNotes(by.folder).value(QDir(by.folder).relativeFilePath(path)).toString();
    return isPresent(path) && !noted.isEmpty() && noted != by.mark;
}

bool CPackageFolder::note(const QString& path) const
{
    const Owner owner = m_owners.value(path);
    QJsonObject notes = readNotes(owner.folder);
    notes.insert(QDir(owner.folder).relativeFilePath(path), owner.mark);
    const QByteArray text = QJsonDocument(notes).toJson();
    QSaveFile file(notesOf(owner.folder));
    return file.open(QIODevice::WriteOnly) && file.write(text) == text.size() && file.commit();
}

bool CPackageFolder::isPresent(const QString& path)
{
    const QFileInfo file(path);
    return file.isFile() && file.size() > 0;
}
