/*
 * Builds a temporary tree with bin and Resources side by side, and makes bin the application's
 * folder until destruction. File names are joined to bin, so "../Resources/" reaches the sibling.
 */
#include "ProgramFolder.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "support/Files.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>

ProgramFolder::ProgramFolder(Resources resources) : m_strWorkingFolder(QDir::currentPath())
{
    const QDir root(m_root.path());
    root.mkdir("bin");
    if (resources == ShippedResources)
        QFile::link(QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../../Resources"),
                    root.filePath("Resources"));
    else
        root.mkdir("Resources");
    setAppDir(path());
}

ProgramFolder::~ProgramFolder()
{
    // The log has to stop while its folder still exists: m_root deletes the tree after this body
    // has run.
    CVTLogThread::instance()->stop();
    setAppDir({});
    QDir::setCurrent(m_strWorkingFolder);
}

QString ProgramFolder::path() const
{
    return m_root.path() + "/bin/";
}

QString ProgramFolder::resourcesPath() const
{
    return m_root.path() + "/Resources/";
}

void ProgramFolder::write(const QString& name, const QByteArray& content) const
{
    // Creates missing parents, so "res/config.ini" can be written into a fresh folder.
    QDir().mkpath(QFileInfo(path() + name).path());
    QFile file(path() + name);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        qFatal("Cannot write %s", qPrintable(file.fileName()));
}

QByteArray ProgramFolder::read(const QString& name) const
{
    return readFile(path() + name);
}
