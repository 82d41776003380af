#include "CBuildingCommands.h"

#include "batch/ImportBackground.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"

#include <QFileDialog>
#include <QTimer>

CBuildingCommands::CBuildingCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine,
                                     CPageOverlay& overlay, CRowCommands& rowCommands)
    : m_page(page), m_overlay(overlay), m_rowCommands(rowCommands), m_setup(batches, engine)
{
    connect(&m_setup, &CBuildingSetup::sigImportFaild, this, &CBuildingCommands::slotRelationImportFaild);
    connect(&m_setup, &CBuildingSetup::sigFinished, this, &CBuildingCommands::slotFinished);
}

void CBuildingCommands::downloadTemplate()
{
    const DialogPtr dialog(new QFileDialog(m_page, tr("Download Template"), {}, tr("csv Files(*.csv)")));
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    dialog->setDefaultSuffix("csv");
    dialog->selectFile(tr("Template"));
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    if (ImportBackground::writeTemplate(dialog->selectedFiles().value(0)))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Template downloaded successfully."));
    else
        TipInfo::getInstance()->showTip(TipInfo::Warning, tr("Failed to open file."));
}

void CBuildingCommands::import(const QList<CUIDeviceBean>& stations)
{
    if (!m_rowCommands.canStart(stations, ImportBackground::isStation))
        return;
    const DialogPtr dialog(new QFileDialog(m_page, tr("Select File"), {}, tr("csv Files(*.csv)")));
    dialog->setFileMode(QFileDialog::ExistingFile);
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    m_overlay.show(false, true);
    m_setup.start(dialog->selectedFiles().value(0), stations);
}

void CBuildingCommands::slotRelationImportFaild(int failure)
{
    const QStringList texts{tr("Import failed. No devices were added."),
                            tr("Import failed. Failed to read template."),
                            tr("Import failed. Device relationship was not found in the template.")};
    m_overlay.hide();
    TipInfo::getInstance()->showTip(TipInfo::Error, texts.value(failure, tr("Import failed")));
}

void CBuildingCommands::slotFinished(const ChangeTally& relations,
                                     const std::optional<ChangeTally>& addresses)
{
    QString summary = addresses ? tr("Configuration result of related devices: {%1} succeded, {%2} failed; "
                                     "IP change result: {%3} succeeded, {%4} failed.")
                                : tr("Configuration result of related devices: {%1} succeded, {%2} failed.");
    summary = summary.arg(relations.succeeded).arg(relations.failed);
    if (addresses)
        summary = summary.arg(addresses->succeeded).arg(addresses->failed);
    // The box waits for the user, which the runner that called must not.
    QTimer::singleShot(0, this, [this, summary] {
        m_overlay.hide();
        showWarning(m_page, summary);
    });
}

#include "moc_CBuildingCommands.cpp"
