#pragma once

#include "CChangeRun.h"
#include "configure/NameFile.h"
#include "configure/OsdFile.h"
#include "configure/ServerFile.h"

class CCfgCenterThread;
class CDevCap;

/// Exports settings of many devices into a file and imports them again, one file at a time.
///
/// An export ends with sigExportEnd(). An import of names or of the on-screen display announces its devices
/// with sigSetDevList() and then tells of each device or channel with sigImportResult(); every other import,
/// and one that can't begin, ends with sigExportEnd() too.
class CSettingsFiles : public QObject
{
    Q_OBJECT
public:
    enum Kind { DeviceNames = 1, OsdSettings = 2, IntelligentServer = 3, ManagementServer = 4 };
    struct Request {
        Kind kind = DeviceNames;
        bool isExport = false;
        QString path;
        ServerFile::Protocol protocol = ServerFile::Krt; ///< of a server export
        bool withStatus = true; ///< a management server's export says who is registered there
    };

    /// The page hands the engine's sigFinishedResult() to the runner, and ends the engine before this goes.
    CSettingsFiles(CBatchRunner& runner, CCfgCenterThread* engine);
    ~CSettingsFiles() override;

    void start(const Request& request, QList<CUIDeviceBean> devices);
    /// Sends nothing more and tells of no end. Devices that are being worked on are still logged out.
    void stop();

    /// Gives a device what the file last read has for it: its name or its on-screen display. Takes the login
    /// that the record holds and ends it.
    void applyLastFile(Kind kind, CUIDeviceBean& dev);

public slots:
    void slotGetDevCapFinished(const QString& address, const QPair<QString, bool>& element);
    /// Deletes the record.
    void slotExportServerCfgResult(bool succeeded, CUIDeviceBean& dev, void* record, int online);

signals:
    /// A device has a new status that no result of the engine tells.
    void sigUpdateDevState(const CUIDeviceBean& dev);
    /// The kind is an EXPORT_END_E.
    void sigExportEnd(QString message, ULONG kind);
    void sigSetDevList(QList<CUIDeviceBean>& devices);
    /// So many devices or channels have ended with this status.
    void sigImportResult(OPERATE_STATUS_E status, int count);

    // To the engine
    void sigExportDeviceName(QString path, QList<CUIDeviceBean>& devices, int leftOut);
    void sigExportOSDCfg(QString path, QList<CUIDeviceBean>& devices, int leftOut);
    void sigImportDevName(CUIDeviceBean& dev);
    void sigImportOSDCfg(CUIDeviceBean& dev, KAVRIX_OSD_CONTENT_S& content,
                         KAVRIX_OSD_CONTENT_STYLE_S& style);
    void sigServerCfgExport(CUIDeviceBean& dev);
    void sigServerCfgImport(CUIDeviceBean& dev, void* servers);

private:
    /// What an import has read. Lines become records only for the device that is being worked on: a record is
    /// hundreds of times larger than its line.
    struct FileContent {
        QHash<QString, stDevNameImportInfo> m_mapDevName;
        OsdLines m_osdLines;
        ServerFile::Cameras m_serverLines;
        ServerFile::Protocol m_protocol = ServerFile::Krt;
    };

    /// The on-screen-display lines of one device that have no answer yet.
    struct OsdQueue {
        QList<QStringList> unsent;
        QSet<qint64> openChannels;
    };

    void checkLogins(const QList<CUIDeviceBean>& devices);
    void startSettingsFileWork(QList<CUIDeviceBean> loggedIn);
    static std::optional<FileContent> read(const Request& request, const QList<CUIDeviceBean>& devices,
                                           const QList<CUIDeviceBean>& listed);
    void readFile(const QList<CUIDeviceBean>& devices, void (CSettingsFiles::*import)(QList<CUIDeviceBean>));
    void importOnDevices(QList<CUIDeviceBean> devices);
    /// Both send a logged-in device what the file has for it, and return the number of requests.
    int importDevName(CUIDeviceBean& dev);
    /// Leaves the lines that have to wait for an answer in the queue. They count as requests too.
    int importOSDCfg(CUIDeviceBean& dev, OsdQueue& queue);
    void sendOsdLines(CUIDeviceBean dev, OsdQueue& queue);
    /// What a device counts for in the summary: its channels for the on-screen display, else one.
    int weightOf(const CUIDeviceBean& dev) const;
    void importServers(QList<CUIDeviceBean> devices);
    void probeServers(const QList<CUIDeviceBean>& devices);
    void exportServers(const QList<CUIDeviceBean>& devices);
    void writeServerFile();

    std::shared_ptr<CChangeRun> makeRun(CChangeRun::Step step);
    void markFailed(CUIDeviceBean& dev, int status);
    void endWithSummary(int succeeded);
    void endWithFailure();

    CBatchRunner& m_runner;
    Request m_request;
    int m_deviceCount = 0;
    std::weak_ptr<DeviceBatch> m_batch;
    QList<CUIDeviceBean> m_notLoggedIn; ///< at the first login; they count as failed
    bool m_engineExports = false;
    std::unique_ptr<QObject> m_reader; ///< while a file is being read
    FileContent m_file;
    QVector<QPair<OPERATE_STATUS_E, int>> m_importResults;

    // A server export
    std::unique_ptr<CDevCap> m_pDevCap;
    QMultiHash<QString, CUIDeviceBean> m_unprobed; ///< by address and port
    QList<CUIDeviceBean> m_capable;
    QList<CUIDeviceBean> m_exported;
    QList<QStringList> m_exportedLines;
};
