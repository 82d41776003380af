/*
 * Puts an SQLite file layer over byte arrays to play through power cuts and full disks. A file has
 * two states: now, which the program reads, and synced, which is sure to survive; pending holds
 * the changes between them. Writes and truncations go through change, a sync brings synced up to
 * now, and recover builds each file from synced and a random choice of pending changes. The
 * callbacks find the disk through s_pDisk, so one disk can be in use at a time. Databases must be
 * closed before recover is called or the disk is destroyed.
 */
#pragma once

#include <QByteArray>
#include <QString>

#include <sqlite3.h>

#include <climits>
#include <cstring>
#include <map>
#include <memory>
#include <random>
#include <vector>

/// A disk in memory for every database that is opened while it lives. Its power can go at any operation:
/// then only what was synced is sure to be there afterwards; of the rest, each write, truncation and deletion
/// has reached the disk or not, in any order.
class FragileDisk
{
public:
    FragileDisk()
    {
        s_pDisk = this;
        // Version 1 tells SQLite not to look for the later, optional functions, which stay null.
        m_oVfs.iVersion = 1;
        // SQLite reserves this many bytes for each open file, and open fills them as a Handle.
        m_oVfs.szOsFile = sizeof(Handle);
        m_oVfs.mxPathname = 512;
        m_oVfs.zName = "fragile";
        m_oVfs.xOpen = open;
        m_oVfs.xDelete = remove;
        m_oVfs.xAccess = exists;
        m_oVfs.xFullPathname = fullPath;
        // Looked up before registering: afterwards the default would be this disk itself.
        sqlite3_vfs* real = sqlite3_vfs_find(nullptr);
        m_oVfs.xRandomness = real->xRandomness;
        m_oVfs.xSleep = real->xSleep;
        m_oVfs.xCurrentTime = real->xCurrentTime;
        // The 1 makes it the default, so code that names no layer uses it without knowing.
        sqlite3_vfs_register(&m_oVfs, 1);
    }
    ~FragileDisk() { sqlite3_vfs_unregister(&m_oVfs); }

    /// The power goes instead of this operation, counted from now.
    void cutAfter(int operations) { m_nOperations = operations; }
    // Stays false after the cut until recover or a new cutAfter, and operations fail for as long.
    bool hasPower() const { return m_nOperations > 0; }
    /// Further writes fail when all files together would be larger.
    void setCapacity(int bytes) { m_nCapacity = bytes; }
    int size() const
    {
        int bytes = 0;
        for (const auto& [name, file] : m_mapFile)
            bytes += file->now.size();
        return bytes;
    }

    /// Power is back, the files are what the disk has kept of them.
    void recover(unsigned seed)
    {
        // The same seed gives the same outcome, so a failure can be repeated.
        std::mt19937 random(seed);
        const auto happened = [&random] { return random() % 2 == 0; };
        // A new file whose folder wasn't synced may be missing after the cut; one already listed
        // stays.
        for (auto it = m_mapFile.begin(); it != m_mapFile.end();)
            it = it->second->isListed || happened() ? std::next(it) : m_mapFile.erase(it);
        // A deletion that wasn't synced may not have happened. If a file of that name was created
        // since and is still there, insert leaves it in place.
        for (const auto& deleted : m_mapDeleted) {
            if (!happened())
                m_mapFile.insert(deleted);
        }
        for (auto& [name, file] : m_mapFile) {
            // Each change is decided by itself, so a later write can be there while an earlier one
            // is lost. Those that happened are applied in their order.
            for (const Change& change : file->pending) {
                if (happened())
                    change.apply(file->synced);
            }
            file->pending.clear();
            // From here on the program reads what survived.
            file->now = file->synced;
            file->isListed = true;
        }
        m_mapDeleted.clear();
        m_nOperations = INT_MAX;
    }

private:
    // One write or truncation. For a truncation, offset is the new length and data is empty.
    struct Change {
        int offset;
        QByteArray data;
        bool truncates;
        void apply(QByteArray& content) const
        {
            if (truncates) {
                content.resize(offset);
                return;
            }
            // A write may start beyond the end, for instance when the one before it was lost. With
            // 512 bytes there and 512 to write at 1024, 1024 zeros are added first.
            if (content.size() < offset + data.size())
                content.append(offset + data.size() - content.size(), '\0');
            content.replace(offset, data.size(), data);
        }
    };
    struct File {
        QByteArray now;
        QByteArray synced;
        std::vector<Change> pending;
        bool isJournal = false;
        bool isListed = false; ///< its folder was synced since it was created
    };
    // SQLite passes a pointer to base, which is cast back, so base must stay the first member. The
    // memory comes from SQLite and no constructor runs, which is why owner is a plain pointer. It
    // keeps a deleted file's content alive while the file is open.
    struct Handle {
        sqlite3_file base;
        File* file;
        std::shared_ptr<File>* owner;
    };

    // The operation that uses up the count fails itself: after cutAfter(3) two succeed and the
    // third doesn't.
    bool spend()
    {
        if (m_nOperations > 0)
            --m_nOperations;
        return m_nOperations > 0;
    }

    // All files count as lying in one folder, so one sync settles every creation and deletion so
    // far.
    void syncFolder()
    {
        m_mapDeleted.clear();
        for (auto& [name, file] : m_mapFile)
            file->isListed = true;
    }

    static int change(sqlite3_file* handle, const Change& change)
    {
        File& file = *reinterpret_cast<Handle*>(handle)->file;
        // Comes before any change, so the operation that meets the cut leaves no trace.
        if (!s_pDisk->spend())
            return SQLITE_IOERR;
        // Only bytes beyond the present end need room. Overwriting gives zero or less and works on
        // a full disk too.
        const int growth = change.truncates ? 0 : change.offset + change.data.size() - file.now.size();
        if (growth > 0 && s_pDisk->size() + growth > s_pDisk->m_nCapacity)
            return SQLITE_FULL;
        change.apply(file.now);
        // Visible to the program at once, but uncertain until the next sync.
        file.pending.push_back(change);
        return SQLITE_OK;
    }

    static int open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags)
    {
        // SQLite keeps a pointer to this table while a file is open, so it must outlive the call.
        static const sqlite3_io_methods methods = {
            1,
            [](sqlite3_file* file) {
                delete reinterpret_cast<Handle*>(file)->owner;
                return SQLITE_OK;
            },
            [](sqlite3_file* file, void* buffer, int count, sqlite3_int64 offset) {
                const QByteArray part = reinterpret_cast<Handle*>(file)->file->now.mid(int(offset), count);
                // SQLite expects the missing part of a short read to be zeros.
                std::memset(buffer, 0, count);
                std::memcpy(buffer, part.constData(), part.size());
                return part.size() == count ? SQLITE_OK : SQLITE_IOERR_SHORT_READ;
            },
            [](sqlite3_file* file, const void* data, int count, sqlite3_int64 offset) {
                return change(file, {int(offset), QByteArray(static_cast<const char*>(data), count), false});
            },
            [](sqlite3_file* file, sqlite3_int64 size) {
                return change(file, {int(size), {}, true});
            },
            [](sqlite3_file* handle, int) {
                File& file = *reinterpret_cast<Handle*>(handle)->file;
                if (!s_pDisk->spend())
                    return SQLITE_IOERR;
                // Nothing written before this can be lost any more. A sync that meets the cut
                // leaves the changes pending.
                file.synced = file.now;
                file.pending.clear();
                // SQLite's own layer syncs the folder with the first sync of a journal.
                if (file.isJournal && !file.isListed)
                    s_pDisk->syncFolder();
                return SQLITE_OK;
            },
            [](sqlite3_file* file, sqlite3_int64* size) {
                *size = reinterpret_cast<Handle*>(file)->file->now.size();
                return SQLITE_OK;
            },
            [](sqlite3_file*, int) { return SQLITE_OK; },
            [](sqlite3_file*, int) { return SQLITE_OK; },
            [](sqlite3_file*, int* reserved) {
                *reserved = 0;
                // Locks are granted without being recorded, so this disk doesn't keep connections
                // apart.
                return SQLITE_OK;
            },
            [](sqlite3_file*, int, void*) { return SQLITE_NOTFOUND; },
            [](sqlite3_file*) { return 512; },
            [](sqlite3_file*) { return 0; },
            nullptr,
            nullptr,
            nullptr,
            nullptr,
            nullptr,
            nullptr,
        };
        auto* handle = reinterpret_cast<Handle*>(file);
        // SQLite closes a file whose methods are set even when opening fails; null prevents that
        // on the early return below.
        handle->base.pMethods = nullptr;
        std::shared_ptr<File> opened;
        if (name) {
            auto found = s_pDisk->m_mapFile.find(name);
            if (found == s_pDisk->m_mapFile.end()) {
                if (!(flags & SQLITE_OPEN_CREATE))
                    return SQLITE_CANTOPEN;
                found = s_pDisk->m_mapFile.emplace(name, std::make_shared<File>()).first;
                // Whatever is created as something other than a main database counts as a journal,
                // whose first sync also syncs the folder.
                found->second->isJournal = !(flags & SQLITE_OPEN_MAIN_DB);
            }
            opened = found->second;
        } else {
            // SQLite opens temporary files without a name. They aren't in the map and so count
            // neither for the size nor in recover.
            opened = std::make_shared<File>();
        }
        handle->base.pMethods = &methods;
        handle->file = opened.get();
        handle->owner = new std::shared_ptr<File>(opened);
        if (outFlags)
            *outFlags = flags;
        return SQLITE_OK;
    }

    static int remove(sqlite3_vfs*, const char* name, int withFolder)
    {
        if (!s_pDisk->spend())
            return SQLITE_IOERR;
        const auto file = s_pDisk->m_mapFile.find(name);
        // This code tells SQLite that the file was already gone, which it can treat differently
        // from a failed deletion.
        if (file == s_pDisk->m_mapFile.end())
            return SQLITE_IOERR_DELETE_NOENT;
        // Kept, because recover may have to bring the file back.
        s_pDisk->m_mapDeleted[name] = file->second;
        s_pDisk->m_mapFile.erase(file);
        if (withFolder)
            s_pDisk->syncFolder();
        return SQLITE_OK;
    }

    static int exists(sqlite3_vfs*, const char* name, int, int* result)
    {
        *result = s_pDisk->m_mapFile.count(name) > 0;
        return SQLITE_OK;
    }

    static int fullPath(sqlite3_vfs*, const char* name, int size, char* path)
    {
        // Names serve as keys unchanged, so a file is found again only under the same spelling.
        sqlite3_snprintf(size, path, "%s", name);
        return SQLITE_OK;
    }

    static inline FragileDisk* s_pDisk = nullptr;
    sqlite3_vfs m_oVfs = {};
    // Shared with the open handles, so erasing a name here doesn't take the content from them.
    std::map<std::string, std::shared_ptr<File>> m_mapFile;
    std::map<std::string, std::shared_ptr<File>> m_mapDeleted; ///< until their folder is synced
    int m_nOperations = INT_MAX;
    int m_nCapacity = INT_MAX;
};
