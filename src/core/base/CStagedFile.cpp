#include "CStagedFile.h"

#include "WriteFailure.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{

/// The disk is given the data in such portions, so that publish() has little left to wait for.
constexpr qint64 Portion = 16 << 20;

/// Some file systems can't be synchronised. That is no reason to refuse them.
bool synced(int result)
{
    return result == 0 || errno == EINVAL || errno == ENOSYS || errno == EOPNOTSUPP;
}

} // namespace

CStagedFile::CStagedFile(const QString& path) : m_path(path), m_file(path + QStringLiteral("downloading"))
{
}

CStagedFile::~CStagedFile()
{
    // The name has to go while the file is still open, and so locked.
    if (m_file.isOpen() && hasTemporaryName())
        QFile::remove(m_file.fileName());
}

bool CStagedFile::open()
{
    // ReadWrite does not empty the file. Unbuffered, so that each write tells of a full disk.
    if (!m_file.open(QIODevice::ReadWrite | QIODevice::Unbuffered))
        return logNotWritten(m_file);
    const bool inUse = flock(m_file.handle(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (!inUse && hasTemporaryName() && m_file.resize(0))
        return true;
    m_file.close();
    return false;
}

bool CStagedFile::write(const QByteArray& data)
{
    if (m_file.write(data) != data.size())
        return logNotWritten(m_file);
    if (size() - m_sentToDisk < Portion)
        return true;
    m_sentToDisk = size();
    return synced(
        sync_file_range(m_file.handle(), 0, 0, SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE));
}

bool CStagedFile::publish()
{
    if (!synced(fdatasync(m_file.handle())) || !hasTemporaryName() ||
        std::rename(QFile::encodeName(m_file.fileName()), QFile::encodeName(m_path)) != 0)
        return false;
    m_file.close();
    return true;
}

/// False when the open file was deleted or renamed: the name may be another writer's by now.
bool CStagedFile::hasTemporaryName() const
{
    struct stat own, named;
    return fstat(m_file.handle(), &own) == 0 && stat(QFile::encodeName(m_file.fileName()), &named) == 0 &&
           own.st_dev == named.st_dev && own.st_ino == named.st_ino;
}
