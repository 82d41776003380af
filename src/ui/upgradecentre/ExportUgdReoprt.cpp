/*
 * Builds a small dialog that counts how the last upgrade of a list of devices went and exports
 * that list as a CSV report. setDevList() keeps the list and updateCounts() turns it into the four
 * numbers on show. The export button asks for a path and hands the same list to
 * UpgradeFile::writeReport(), together with getResultText() to word the results.
 */
#include "ExportUgdReoprt.h"

#include "base/Common.h"
#include "upgrade/UpgradeFile.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/ButtonBar.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "widgets/CGroupHeading.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"
#include "widgets/WidgetHelpers.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

// A status outside this list, unless it is OPERATE_STATUS_UPGRADE_SUCCEED, adds to neither result.
// Succeeded and failed can therefore come to less than the number of devices to upgrade.
static bool countsAsFailed(int status)
{
    switch (status) {
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_VERSION_MISMATCH:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_DOWNLOAD_FAILED:
    case OPERATE_STATUS_UPGRADE_PATH_EMPTY:
        return true;
    default:
        return false;
    }
}

ExportUgdReoprt::ExportUgdReoprt(QWidget* parent) : DialogEx(parent)
{
    setWindowTitle(tr("Export Report"));
    setResizable(false);
    setFixedSize(368, 300);

    auto* counts = new QGridLayout;
    counts->setContentsMargins(0, 10, 0, 0);
    counts->setSpacing(FormGrid::RowGap);
    counts->setColumnMinimumWidth(1, FormGrid::LabelWidth);
    counts->setColumnStretch(2, 1);
    m_total = addCount(counts, tr("Total device(s):"), "labNum");
    m_toUpgrade = addCount(counts, tr("Device(s) to upgrade:"), "labUgdNum");
    m_succeeded = addCount(counts, tr("Succeeded:"), "labSucceedNum");
    m_failed = addCount(counts, tr("Failed:"), "labFailNum");

    auto* form = new QVBoxLayout;
    form->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin, 0);
    form->setSpacing(0);
    form->addWidget(new CGroupHeading(tr("Export Report")));
    form->addLayout(counts);
    form->addStretch();

    QPushButton* exportBtn = makeButton("oOkBtn", tr("Export"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    // The labels were made without a parent. Adding form to the dialog's own layout makes them
    // children of the dialog, which then deletes them.
    layout->addLayout(form, 1);
    layout->addWidget(makeButtonBar({exportBtn}));
    connect(exportBtn, &QPushButton::clicked, this, &ExportUgdReoprt::slotExportClicked);
}

QLabel* ExportUgdReoprt::addCount(QGridLayout* grid, const QString& caption, const QString& name)
{
    auto* bullet = new QLabel;
    bullet->setObjectName("btnBullets");
    bullet->setFixedSize(6, 6);
    auto* count = new QLabel(QStringLiteral("0"));
    count->setObjectName(name);
    count->setFixedHeight(FormGrid::FieldHeight);
    // Each call adds three widgets, so the items already there give the next row: 0, 3, 6 and 9
    // items lead to rows 0, 1, 2 and 3. Read this before the first addWidget(), and keep it in
    // step with the number of widgets in a row.
    const int row = grid->count() / 3;
    grid->addWidget(bullet, row, 0);
    grid->addWidget(new QLabel(caption), row, 1);
    grid->addWidget(count, row, 2);
    return count;
}

void ExportUgdReoprt::setDevList(const QList<CUIDeviceBean>& devices)
{
    m_lstDev = devices;
    updateCounts();
}

void ExportUgdReoprt::updateCounts()
{
    int toUpgrade = 0;
    int succeeded = 0;
    int failed = 0;
    for (const CUIDeviceBean& dev : qAsConst(m_lstDev)) {
        // An entry that is turned down here still counts in the total. With ten entries, four of
        // them turned down, the dialog shows 10 in total and 6 to upgrade.
        if (!targetsItself(dev))
            continue;
        ++toUpgrade;
        succeeded += dev.m_nLastUpgStatus == OPERATE_STATUS_UPGRADE_SUCCEED;
        failed += countsAsFailed(dev.m_nLastUpgStatus);
    }
    m_total->setNum(m_lstDev.size());
    m_toUpgrade->setNum(toUpgrade);
    m_succeeded->setNum(succeeded);
    m_failed->setNum(failed);
}

QString ExportUgdReoprt::getResultText(const CUIDeviceBean& dev)
{
    return dev.m_enUpgradeStatus == OPERATE_STATUS_UNUPGRADED
               ? tr("Unupgraded")
               : CCustomUgdTableModel::getUpgradeStatusText(dev);
}

void ExportUgdReoprt::slotExportClicked()
{
    const QString path = askForCsvFile(this, tr("Export Upgrade Report"), tr("Upgrade Report") + "(*.csv)",
                                       getAppDir(), tr("Upgrade Report"), false);
    // Without a path there is nothing to write, so the export ends without a message.
    if (path.isEmpty())
        return;
    if (UpgradeFile::writeReport(path, m_lstDev, &getResultText))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Exported!"));
    else
        showWarning(this, tr("Failed to open file."));
}

#include "moc_ExportUgdReoprt.cpp"
