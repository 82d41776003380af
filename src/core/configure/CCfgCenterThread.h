#pragma once

#include "base/CWorkScheduler.h"
#include "configure/RequestKinds.h"
#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QString>

class CopyCount;
struct DeviceOperation;
struct ListExport;
struct KAVRIX_MOTION_MODE_S;
struct KAVRIX_OSD_CONTENT_S;
struct KAVRIX_OSD_CONTENT_STYLE_S;

/// The configuration engine: carries out what a page or dialog does to devices, many at once, and sends
/// every device's record back with its status.
///
/// The owner moves it to a thread of its own and reaches it by queued signals only. A void* names a record
/// of the sender, which is copied while the slot runs. A login handle that comes back in a record belongs
/// to the receiver.
///
/// To add an operation: write a function that returns a DeviceOperation, beside those of its theme
/// (Restart.h is the shortest example), and give it to run() in the slot. The operation carries its
/// parameters; running and waiting, its one result and the end of the engine are taken care of here.
class CCfgCenterThread : public QObject
{
    Q_OBJECT
public:
    /// Operations whose devices are waited for, or taken back, together.
    enum Group { NoGroup, Passwords, ConfigExports, AddressRows, OsdWrites, CaptureModes };

    CCfgCenterThread();
    ~CCfgCenterThread() override;

signals:
    void sigFinishedResult(CUIDeviceBean& dev, bool succeeded = false);
    void sigUpdateCfgStatus(CUIDeviceBean& dev);
    void sigMdfPswdFinished(bool anySucceeded, QString newPassword, ULONG devType);
    void sigBasicAdvResult(bool succeeded);
    void sigOSDResult(ULONG kind, bool succeeded);
    void sigCaptureModeResult(bool succeeded);
    void sigCopyParametersResult(ULONG succeeded, ULONG failed);
    /// The kind is an EXPORT_END_E.
    void sigExportEnd(QString message, ULONG kind);
    void sigDevCfgMdfIPResult(CBatchEditNetAddrBean& row);
    /// The receiver deletes the record: see ServerReading.
    void sigServerExportResult(bool succeeded, CUIDeviceBean& dev, void* record = nullptr, int online = -1);
    void sigGetCfgInfoFinish(QList<CUIDeviceBean>& devs);

    // No operation emits these signals; pages connect them all the same.
    void sigConfigFinished();
    void sigDstCfgResult(bool succeeded);
    void sigXWUpProgress(int percent);
    void sigGetAduCfgInfoFinish(QList<CUIDeviceBean>& devs);
    void sigPortandNetResult();
    void sigshowWaitDlg();
    void sigImportEnd(QString message, ULONG kind);
    void sigImportEnd(QString message, ULONG kind, KAVRIX_OSD_CONTENT_STYLE_S& style,
                      KAVRIX_OSD_CONTENT_S& content);
    void sigDevResetFinished(QList<CUIDeviceBean>& devs);

public slots:
    // Restart and defaults
    void onReadyRebootDevice(CUIDeviceBean& dev);
    void onReadyResetDevice(ULONG mode, CUIDeviceBean& dev);

    // Address and password
    void onModifyDevIP(void* networkCards, CUIDeviceBean& dev);
    void onReadyBasicModifyIP(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard);
    void slotModifyDHCP(CUIDeviceBean& dev);
    void slotExportMdfIpConfig(QString path, QList<CUIDeviceBean>& devs);
    void slotGetCfgInfo(QList<CUIDeviceBean>& devs);
    void onReadyModifyPswd(QString newPassword, CUIDeviceBean& dev);
    void onReadyModifyPswd(QString newPassword, QString email, CUIDeviceBean& dev);

    // Time, network services, storage
    void onReadyModifyTime(ULONG kind, void* times, CUIDeviceBean& dev);
    void onReadyModifyNet(ULONG kind, void* record, CUIDeviceBean& dev);
    void onReadyModifySNMP(void* snmp, CUIDeviceBean& dev);
    void onReadyModifyOnvif(int authMode, CUIDeviceBean& dev);
    void onReadyModifyStorage(void* policy, CUIDeviceBean& dev);
    void onReadySDStorageFormat(CUIDeviceBean& dev);

    // Diagnosis and configuration files
    void onReadyDeviceMtn(ULONG kind, QString path, CUIDeviceBean& dev);
    void onReadyDeviceMtn(QString file, QString key, CUIDeviceBean& dev);
    void onReadyDeviceMtnExport(QString folder, CUIDeviceBean& dev);
    void onReadyDeviceMtnExport(QString folder, QString key, CUIDeviceBean& dev);

    // Display controllers, intercom, servers
    void slotReadyModifyXWCfg(QList<CUIDeviceBean>& devs);
    void slotConfigRelation(CUIDeviceBean& dev);
    void onReadyExportServerCfg(CUIDeviceBean& dev);
    void onReadyImportServerCfg(CUIDeviceBean& dev, void* servers);

    // Channels: image, scene, encoding
    void onReadyModifyImage(ULONG kind, void* record, CUIDeviceBean& dev, void* capability);
    void onReadyModifyScene(void* scenes, CUIDeviceBean& dev);
    void onReadyModifyEncode(void* streams, CUIDeviceBean& dev);
    void onReadyModifyCaptureMode(void* captureMode, CUIDeviceBean& dev);
    void onSetEncodeAndMode(void* captureMode, void* streams, CUIDeviceBean& dev);

    // Channels: on-screen display and names
    void onReadyModifyOSD(ULONG kind, void* record, CUIDeviceBean& dev);
    void onReadyModifyOSD(void* content, void* style, CUIDeviceBean& dev);
    void onReadyModifyOSDPic(QString file, CUIDeviceBean& dev);
    /// The summary of both exports counts "leftOut" more channels or devices as failed.
    void slotExportOSDCfg(QString path, QList<CUIDeviceBean>& devs, int leftOut = 0);
    void slotImportOSDCfg(CUIDeviceBean& dev, KAVRIX_OSD_CONTENT_S& content,
                          KAVRIX_OSD_CONTENT_STYLE_S& style);
    void slotExportDevName(QString path, QList<CUIDeviceBean>& devs, int leftOut = 0);
    void slotImportDevName(CUIDeviceBean& dev);

    // Channels: audio, motion, intelligent server, copies
    void onReadyModifyAudio(void* audio, CUIDeviceBean& dev);
    void onReadyModifyServer(void* server, CUIDeviceBean& dev);
    void onReadyModifyMotion(void* grid, void* schedule, void* linkage, CUIDeviceBean& dev);
    void onReadyModifyMotion(void* mode, void* areas, void* grid, void* interval, void* schedule,
                             CUIDeviceBean& dev);
    void slotMotionMode(void* mode);
    void slotCfgChnTotalNum(int total);
    /// Takes the channels of one device. After the last of them come their counts, then the device's result.
    void onReadyCopyCfg(QList<CUIDeviceBean>& channels, QMap<ULONG, void*> groups,
                        QMap<ULONG, void*> capabilities);

private:
    /// Adds an entry whose own logins are ended when the engine ends.
    void schedule(CWorkScheduler::Entry entry);
    /// Starts the operation on the device, or lets it wait for its turn.
    void run(const CUIDeviceBean& dev, DeviceOperation operation);
    /// Runs the work for a whole request as one task that doesn't count towards the limit. The report is
    /// called also when the work never ran.
    void runAside(std::function<void()> work, std::function<void()> report);
    /// Writes one file about all devices, one after the other.
    void exportList(const QString& path, const QList<CUIDeviceBean>& devs, const ListExport& list,
                    int leftOut = 0);
    void changePasswordOf(const CUIDeviceBean& dev, const QString& newPassword, DeviceOperation operation);
    void changeOsdOf(const CUIDeviceBean& dev, DeviceOperation operation);

    /// Whether a password has changed since the last request: [1] of a recorder, [0] of any other device.
    std::atomic<bool> m_passwordChanged[2] = {};
    ULONG m_lastOsdKind = ULONG(-1);
    std::shared_ptr<const KAVRIX_MOTION_MODE_S> m_motionMode; ///< goes along with copied detection areas
    std::shared_ptr<CopyCount> m_copyCount;                   ///< counts the channels of the running Copy To
    CWorkScheduler m_scheduler;                               // last: its workers use the rest
};
