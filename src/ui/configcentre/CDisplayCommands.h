#pragma once

#include "batch/CDisplayBatch.h"

#include <QPointer>

class CKVMCfgDlg;
class CPageOverlay;
class CRowCommands;

/// "Display and Control Config": reads all display controllers of the list, opens their dialog and carries
/// out what is chosen there.
class CDisplayCommands : public QObject
{
    Q_OBJECT
public:
    CDisplayCommands(QWidget* page, const CBatchRunner& runner, CCfgCenterThread* engine,
                     CPageOverlay& overlay, CRowCommands& rowCommands);
    ~CDisplayCommands() override;

    /// Takes the display controllers among the devices, checked or not.
    void open(const QList<CUIDeviceBean>& listedDevices);
    /// Closes the dialog, or keeps it from opening.
    void stop();
    CDisplayBatch& batch() { return m_batch; }

private slots:
    void slotAduMdfCfg(const QList<CUIDeviceBean>& answers);

private:
    QWidget* m_page;
    CPageOverlay& m_overlay;
    CRowCommands& m_rowCommands;
    CDisplayBatch m_batch;
    QPointer<CKVMCfgDlg> m_pKVMCfgDlg;
};
