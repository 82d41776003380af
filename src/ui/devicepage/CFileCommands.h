#pragma once

#include "batch/CSettingsFiles.h"

#include <QPointer>

class CBasicImportDlg;
class CRowCommands;

/// The commands of a page that export and import settings files: checks the chosen devices, opens the dialog
/// and lets it start the work.
class CFileCommands : public QObject
{
    Q_OBJECT
public:
    using Devices = std::function<QList<CUIDeviceBean>()>;

    /// The checked devices are asked for again with each file, because the list goes on changing.
    CFileCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine, CRowCommands& rowCommands,
                  Devices checkedDevices);
    ~CFileCommands() override;

    /// Whether the export of management servers has its "Status" column; it has unless this says no.
    void setStatusColumn(bool withStatus) { m_withStatus = withStatus; }
    /// Returns at once, with the dialog open or after telling the user why not.
    void openSettingsFileDlg(CSettingsFiles::Kind kind);
    /// Closes the dialog and drops its work.
    void stop();
    CSettingsFiles& files() { return m_files; }

public slots:
    void slotGetDevList(const QString& path, bool isExport);

private:
    static QString refusalOf(CSettingsFiles::Kind kind, const QList<CUIDeviceBean>& devices);
    void makeDialog();

    QWidget* m_page;
    CRowCommands& m_rowCommands;
    const Devices m_checkedDevices;
    CSettingsFiles m_files;
    QPointer<CBasicImportDlg> m_pImportDlg;
    CSettingsFiles::Kind m_nCfgType = CSettingsFiles::DeviceNames;
    bool m_withStatus = true;
};
