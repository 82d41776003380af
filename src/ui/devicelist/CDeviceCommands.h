#pragma once

#include "CBatchRunner.h"
#include "model/Records.h"

#include <QObject>

class CBasicMainWgt;
class CDeviceList;
class CPageOverlay;

/// What users do to devices: each command checks the devices, asks, has them logged in and goes on with each
/// in its own way. The page's workers carry it out and report to the page.
class CDeviceCommands : public QObject
{
    Q_OBJECT
public:
    CDeviceCommands(CBasicMainWgt* page, CDeviceList& list, CPageOverlay& overlay);

    // The checked devices
    void restart(const QList<CUIDeviceBean>& devices);
    void restoreDefaults(const QList<CUIDeviceBean>& devices);
    void restoreFactoryDefaults(const QList<CUIDeviceBean>& devices);
    void maintain(const QList<CUIDeviceBean>& devices);
    void managePasswords(const QList<CUIDeviceBean>& devices);
    void edit(const QList<CUIDeviceBean>& devices);
    /// Leaves out devices that are being upgraded. False when it did not begin.
    bool refresh(const QList<CUIDeviceBean>& devices);
    /// What the table knows of them, as a file.
    void exportInfo(const QStringList& titles, const QList<CUIDeviceBean>& devices);

    // One device
    void showDetails(const CUIDeviceBean& dev);
    void showCloudService(const CUIDeviceBean& dev);
    void showPreview(const CUIDeviceBean& dev);

    using TypeTest = bool (*)(qint64 devType);
    /// False, after telling the user why, when there is no device, one is being upgraded or of a type that
    /// the command can't handle.
    bool canStart(const QList<CUIDeviceBean>& devices, TypeTest supports);
    void warn(const QString& text);

    /// Maintenance has its own rules for cameras, door stations, indoor stations, recorders and the rest.
    static bool isSameDevTypeGroup(const QList<CUIDeviceBean>& devices);

private:
    using Operation = std::function<void(CUIDeviceBean& dev)>;
    struct PasswordInput;

    bool checkDevUpgrading(const CUIDeviceBean& dev);
    void showMessage(int kind, const QString& text);
    bool confirm(const QString& question);
    void login(QList<CUIDeviceBean> devices, int task, const BatchPtr& batch);
    void run(const QList<CUIDeviceBean>& devices, int task, const Operation& operation);
    void runOne(const CUIDeviceBean& dev, int task, const Operation& operation);
    void startDevMaintenance(const stMtnParam& choice, CUIDeviceBean& dev);
    void rememberFolder(const stMtnParam& choice);

    void handlePswdManageEvent(DeviceBatch& batch, const std::shared_ptr<PasswordInput>& input,
                               CUIDeviceBean& dev);
    void askForPassword(const BatchPtr& batch, PasswordInput& input, CUIDeviceBean& dev);
    void sendPassword(const PasswordInput& input, bool withEmail, CUIDeviceBean& dev);

    CBasicMainWgt* m_page;
    CDeviceList& m_list;
    CPageOverlay& m_overlay;
    // Where the maintenance dialog starts
    QString m_strExportCfgPath;
    QString m_strImportCfgPath;
    QString m_strDiagnosisPath;
};
