#pragma once

#include "batch/CBuildingSetup.h"

class CPageOverlay;
class CRowCommands;

/// The menu "Building Config": asks for files, covers the page during an import and tells how it went.
class CBuildingCommands : public QObject
{
    Q_OBJECT
public:
    CBuildingCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine, CPageOverlay& overlay,
                      CRowCommands& rowCommands);

    void downloadTemplate();
    void import(const QList<CUIDeviceBean>& stations);
    CBuildingSetup& setup() { return m_setup; }

private slots:
    void slotRelationImportFaild(int failure);
    void slotFinished(const ChangeTally& relations, const std::optional<ChangeTally>& addresses);

private:
    QWidget* m_page;
    CPageOverlay& m_overlay;
    CRowCommands& m_rowCommands;
    CBuildingSetup m_setup;
};
