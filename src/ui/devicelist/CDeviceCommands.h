#pragma once

#include "batch/CBatchRunner.h"
#include "model/Records.h"

#include <QObject>

class CCfgCenterThread;
class CDeviceList;
class CPageOverlay;
class CRowCommands;

/// What users do to devices: each command checks the devices, asks, has them logged in and goes on with each
/// in its own way. The page's engine carries it out and reports to the page.
class CDeviceCommands : public QObject
{
    Q_OBJECT
public:
    CDeviceCommands(QWidget* page, CDeviceList& list, CPageOverlay& overlay, CRowCommands& rowCommands,
                    CCfgCenterThread* engine);

    // The checked devices
    void restart(const QList<CUIDeviceBean>& devices);
    void restoreDefaults(const QList<CUIDeviceBean>& devices);
    void restoreFactoryDefaults(const QList<CUIDeviceBean>& devices);
    void maintain(const QList<CUIDeviceBean>& devices);
    void managePasswords(const QList<CUIDeviceBean>& devices);
    void edit(const QList<CUIDeviceBean>& devices);
    /// Leaves out devices that are being upgraded. False when it did not begin.
    bool refresh(const QList<CUIDeviceBean>& devices);
    /// Writes what the table knows of the devices into a file.
    void exportInfo(const QStringList& titles, const QList<CUIDeviceBean>& devices);

    // One device
    void showPreview(const CUIDeviceBean& dev);

    /// True when all devices belong to one of the groups that maintenance tells apart: cameras, door
    /// stations, indoor stations, recorders and the rest.
    static bool isSameDevTypeGroup(const QList<CUIDeviceBean>& devices);

signals:
    /// The result of a device that was not sent to the engine at all.
    void sigRefused(CUIDeviceBean& dev, bool succeeded);

    // To the engine
    void sigMtnRestart(CUIDeviceBean& dev);
    void sigMtnDevReset(ULONG mode, CUIDeviceBean& dev);
    void sigDevMtn(ULONG kind, QString path, CUIDeviceBean& dev);
    void sigDevMtn(QString file, QString key, CUIDeviceBean& dev);
    void sigDevMtnExport(QString folder, CUIDeviceBean& dev);
    void sigDevMtnExport(QString folder, QString key, CUIDeviceBean& dev);
    void sigModifyPasswd(QString newPassword, CUIDeviceBean& dev);
    void sigModifyPasswd(QString newPassword, QString email, CUIDeviceBean& dev);

private:
    using Operation = std::function<void(CUIDeviceBean& dev)>;
    struct PasswordInput;

    void login(QList<CUIDeviceBean> devices, int task, const BatchPtr& batch);
    void run(const QList<CUIDeviceBean>& devices, int task, const Operation& operation);
    void startDevMaintenance(const stMtnParam& choice, CUIDeviceBean& dev);
    void rememberFolder(const stMtnParam& choice);

    void handlePswdManageEvent(DeviceBatch& batch, const std::shared_ptr<PasswordInput>& input,
                               CUIDeviceBean& dev);
    void askForPassword(const BatchPtr& batch, PasswordInput& input, CUIDeviceBean& dev);
    void sendPassword(const PasswordInput& input, const CUIDeviceBean& dev);

    QWidget* m_page;
    CDeviceList& m_list;
    CPageOverlay& m_overlay;
    CRowCommands& m_rowCommands;
    std::weak_ptr<DeviceBatch> m_preview; ///< while a preview logs in or is open
    // Where the maintenance dialog starts
    QString m_strExportCfgPath;
    QString m_strImportCfgPath;
    QString m_strDiagnosisPath;
};
