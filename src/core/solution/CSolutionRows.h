#pragma once

#include "DeviceTree.h"

#include <QHash>

class CSolutionMatch;

/// The rows of the solution page: the devices and channels that were ordered, with their recorders and
/// platforms, and how far each has come.
class CSolutionRows
{
public:
    struct Counts {
        int total = 0;
        int upgrading = 0;
        int downloading = 0;
    };

    /// For the table, which opens and closes rows in it. It must not add, remove or move any.
    DeviceTree* tree() { return &m_oDevChnMap; }
    const DeviceTree& tree() const { return m_oDevChnMap; }
    /// All rows, each followed by what stands below it.
    QList<CUIDeviceBean> getTableDevList() const;
    Counts counts() const;
    /// True while one of its channels waits for its upgrade or is in it.
    bool upgradesChannelsOf(const CUIDeviceBean& recorder) const;
    /// The row of this device or channel, wherever it stands; null when it has none.
    const CUIDeviceBean* find(const CUIDeviceBean& dev) const;

    void clear();
    /// Adds the record or replaces its row. A device that comes with another parent moves there, with its
    /// channels.
    void updateDevChnMap(const CUIDeviceBean& dev);
    /// The same for a row that is only there for what stands below it: one that exists keeps its state.
    void addParent(const CUIDeviceBean& dev);
    /// Takes where the package of an ordered row is.
    void takeAddress(const CUIDeviceBean& dev);
    /// Gives the chosen channels of a recorder the rows that they lack. A stored task knows little of them.
    void addChosenChannels(const CUIDeviceBean& recorder);
    /// Takes progress and results. That of a recorder also tells of its chosen channels.
    void updateDevStatus(const QList<CUIDeviceBean>& results);
    /// The rows of these records and of their chosen channels become idle if they have that status.
    void release(const QList<CUIDeviceBean>& records, int waitingStatus);
    /// Takes what the user may have corrected in the device list, so that a retry logs in with it.
    void takeListed(const QList<CUIDeviceBean>& devices);
    /// Takes the versions that recorders have told of their cameras. True when a row has changed.
    bool takeCameraVersions(const QList<CUIDeviceBean>& recorders);
    /// Gives every row, or every one that can be retried, the range and target that the solution has for it
    /// now.
    void reevaluate(const CSolutionMatch& match, bool onlyFailures = false);

    /// Tells the rows of a check for updates what has been done for them here. A package only counts for the
    /// target version that it was fetched for.
    void carryOver(DeviceTree& offered) const;
    /// Writes the report of all rows; false when the file could not be written.
    bool writeExportFile(const QString& path) const;

private:
    struct Place {
        QStringList key;
        int position = -1;
    };

    Place placeOf(const CUIDeviceBean& dev) const;
    CUIDeviceBean* rowOf(const CUIDeviceBean& dev);
    void append(const CUIDeviceBean& dev);
    void index(const QStringList& key, int position);
    void reindex();
    void moveChildren(const QStringList& from, const QStringList& to);
    QList<CUIDeviceBean*> chosenChannelRows(const CUIDeviceBean& recorder);
    void takeResult(const CUIDeviceBean& result);
    void mergeChnResults(const CUIDeviceBean& result);
    void appendRows(const QStringList& key, QList<CUIDeviceBean>& rows) const;

    DeviceTree m_oDevChnMap;
    qint64 m_nextOwnId = -2; ///< counts down, for records without an id: the table tells rows apart by it
    QHash<qint64, Place> m_placeById;
    QHash<QString, Place> m_placeByIdentity; ///< a channel gets a new id each time its recorder is asked
};
