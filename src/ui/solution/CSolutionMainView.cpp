/*
 * Builds the solution upgrade page and connects its controls to a table over the shared rows. The
 * user's wishes, such as another mode, another solution or a retry, leave as signals, while the
 * owner reports back through showChoice(), showMode() and setLocked(). The table is filtered in
 * two steps: it gets the keyword from the search field, then hands its list to this view, which
 * keeps the rows that fit the status. The export goes straight to the shared rows.
 */
#include "CSolutionMainView.h"

#include "SolutionParts.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "solution/CSolutionRows.h"
#include "solution/CSolutionSettings.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "upgradetables/ToolButton.h"
#include "widgets/CWrapLayout.h"
#include "widgets/ElidedLabel.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"
#include "widgets/SearchEditBox.h"
#include "widgets/TipInfo.h"
#include "widgets/WidgetHelpers.h"

#include <QAbstractTextDocumentLayout>
#include <QBoxLayout>
#include <QComboBox>
#include <QPointer>
#include <QPushButton>
#include <QSizeGrip>
#include <QTextEdit>
#include <QtMath>

#include <algorithm>
#include <functional>

namespace
{

constexpr int PageMargin = 10;
constexpr int BandIndent = 12; ///< the band's texts start behind its accent mark
// Three lines of 18 pixels, the height that the description starts with.
constexpr int HighestDescription = 54;

// Removes the rows that the function turns down. The others keep their order.
void keepOnly(QList<CUIDeviceBean>& rows, bool (*isWanted)(const CUIDeviceBean&))
{
    rows.erase(std::remove_if(rows.begin(), rows.end(), std::not_fn(isWanted)), rows.end());
}

} // namespace

// The view holds a reference to the rows, so they must outlive it.
CSolutionMainView::CSolutionMainView(CSolutionRows& rows, QWidget* parent)
    : QWidget(parent), m_rows(rows), m_mode(makeCombo("oUpgradeModeCbx")),
      m_solution(named<ElidedLabel>("oSolutionVerLbl")), m_description(makeDescription("oCaseDetailLbl")),
      m_statusFilter(makeCombo("oStatusComb")), m_search(makeField<SearchEditBox>("oSearchEdt", 200)),
      m_counts(makeNote({}, "labDevNum")), m_table(named<CSolutionDevTableView>("tableView"))
{
    setObjectName("oMainFrm");
    setAttribute(Qt::WA_StyledBackground);
    m_table->initModel(rows.tree(), TABLE_SOLUTION_DEVICE);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(makeSolutionBand());
    auto* content = new QVBoxLayout;
    layout->addLayout(content, 1);
    content->setContentsMargins(PageMargin, PageMargin, PageMargin, 0);
    content->setSpacing(FormGrid::RowGap);
    content->addLayout(makeFilterRow());
    content->addLayout(makeToolbar());
    content->addWidget(m_table, 1);
    auto* grip = new QSizeGrip(this);
    grip->setFixedSize(PageMargin, PageMargin);
    layout->addWidget(grip, 0, Qt::AlignRight);

    using View = CSolutionMainView;
    using Table = CSolutionDevTableView;
    const auto changed = qOverload<int>(&QComboBox::currentIndexChanged);
    // Connected after the boxes have got their items. The first item added changes the index from
    // -1 to 0, which would otherwise ask the user to confirm a mode switch while the page is being
    // built.
    connect(m_mode, changed, this, &View::slotUgdModeChanged);
    connect(m_statusFilter, changed, this, &View::slotUpgradeStatusChanged);
    // Typing skips refreshTable(), as the counts don't depend on the keyword.
    connect(m_search, &QLineEdit::textChanged, m_table, &Table::refreshDevList);
    // The slot shortens the list through a reference, so it must run directly, before the signal
    // returns.
    connect(m_table, &Table::sigGetFilterDevList, this, &View::slotGetFilterDevList);
    connect(m_table, &Table::sigReDownload, this, [this](int row) { emit sigRetryDownload(rowAt(row)); });
    connect(m_table, &Table::sigReUpgrade, this, [this](int row) { emit sigRetryUpgrade(rowAt(row)); });
    // Comes last, when the search field, the counts and the filter connection are all in place.
    refreshTable();
}

QWidget* CSolutionMainView::makeSolutionBand()
{
    // The order must follow the values of UpgradeMode, since an index is cast straight to a mode
    // and back.
    m_mode->addItems({tr("Smart Upgrade"), tr("Full Upgrade")});
    m_solution->setTextFormat(Qt::PlainText);
    QPushButton* const latest = makeButton("oFolderBtn", tr("Get Latest Version"));
    latest->setCursor(Qt::PointingHandCursor);
    auto* divider = named<QLabel>("lineUgdTask");
    divider->setFixedSize(1, 14);
    auto* chip = named<QFrame>("oSolutionVerFrm");
    chip->setFixedHeight(FormGrid::FieldHeight);
    auto* inChip = new QHBoxLayout(chip);
    inChip->setContentsMargins(12, 0, 12, 0);
    inChip->setSpacing(12);
    for (QWidget* part : QWidgetList{m_solution, divider, latest})
        inChip->addWidget(part);
    QPushButton* const change = makeButton("BasicBtn", tr("Change Solution"));
    change->setToolTip(change->text());
    change->setMinimumWidth(124);
    // Disabling the chip also disables the button for the latest version inside it. The list
    // serves the layout below too, so its order is the order on screen.
    m_lockable = {m_mode, chip, change};
    connect(latest, &QPushButton::clicked, this, &CSolutionMainView::sigGetLatest);
    connect(change, &QPushButton::clicked, this, &CSolutionMainView::sigChangeSolution);

    auto* mark = named<QLabel>("labHint");
    mark->setFixedSize(4, 14);
    auto* choice = new QHBoxLayout;
    choice->setSpacing(8);
    for (QWidget* part : QWidgetList{mark, makeLabel(tr("Select Mode & Solution:"), "titleLbl")} + m_lockable)
        choice->addWidget(part);
    choice->addStretch();

    auto* note = new ElidedLabel;
    note->setProperty("caption", true);
    note->setText(
        tr("Note: RPX devices cannot be upgraded, while NVRs managed by RPX need to be added to the "
           "project for NVR channel upgrades."));
    auto* noteRow = new QHBoxLayout;
    noteRow->addWidget(note);
    noteRow->addWidget(makeHelpTip(
        tr("Only IPCs, NVRs, and encoding devices added to RPX via the private protocol can be upgraded.")));
    noteRow->addStretch();
    auto* texts = new QVBoxLayout;
    texts->setContentsMargins(BandIndent, 0, 0, 0);
    texts->setSpacing(4);
    texts->addWidget(m_description);
    texts->addLayout(noteRow);
    // The description takes the lines that it needs, up to three.
    m_description->setFixedHeight(18);
    // The size changes with the text and with the width at which it wraps. Rounding up keeps a
    // fraction from cutting off the last line: 35.2 becomes 36, while 72 is held at 54.
    connect(m_description->document()->documentLayout(), &QAbstractTextDocumentLayout::documentSizeChanged,
            m_description, [edit = m_description](const QSizeF& size) {
                edit->setFixedHeight(qMin(qCeil(size.height()), HighestDescription));
            });

    auto* band = named<QFrame>("oSolutionCaseFrm");
    auto* layout = new QVBoxLayout(band);
    layout->setContentsMargins(PageMargin, 12, PageMargin, 12);
    layout->setSpacing(12);
    layout->addLayout(choice);
    layout->addLayout(texts);
    return band;
}

QLayout* CSolutionMainView::makeFilterRow()
{
    // The order must match AllRows, FailedDownloads and FailedUpgrades, which the slots compare
    // with the index.
    m_statusFilter->addItems({tr("All"), tr("Download Failed"), tr("Upgrade Failed")});
    auto* row = new QHBoxLayout;
    row->setSpacing(12);
    row->addWidget(makeNote(tr("Status")));
    row->addWidget(m_statusFilter);
    row->addSpacing(12);
    row->addWidget(makeNote(tr("Keyword")));
    row->addWidget(m_search);
    row->addStretch();
    return row;
}

QLayout* CSolutionMainView::makeToolbar()
{
    QPushButton* const check =
        makeToolButton(tr("Check for Updates"), "oOkBtn", "upgradecheck_white", "upgradecheck_white");
    QPushButton* const report =
        makeToolButton(tr("Export Upgrade Report"), "BasicBtn", "export_new_inactive", "export_new_active");
    // The two retry buttons are kept as members because the status filter enables and disables
    // them.
    m_retryDownload =
        makeToolButton(tr("Retry Download"), "BasicBtn", "retry_download", "retry_download_active");
    m_retryUpgrade = makeToolButton(tr("Retry Upgrade"), "BasicBtn", "retry_upgrade", "retry_upgrade_active");
    connect(check, &QPushButton::clicked, this, &CSolutionMainView::sigCheckForUpdates);
    connect(report, &QPushButton::clicked, this, &CSolutionMainView::slotExportBtnClicked);
    connect(m_retryDownload, &QPushButton::clicked, this, &CSolutionMainView::slotBatchReDownload);
    connect(m_retryUpgrade, &QPushButton::clicked, this, &CSolutionMainView::slotBatchReUpgrade);

    m_counts->setContentsMargins(8, 0, 0, 0);
    m_counts->setFixedHeight(FormGrid::FieldHeight);
    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    for (QWidget* part : QWidgetList{check, report, m_retryDownload, m_retryUpgrade, m_counts})
        row->addWidget(part);
    row->addStretch();
    CWrapLayout::wrap(row);
    return row;
}

// Solution and mode

void CSolutionMainView::showChoice(const CSolutionSettings& settings)
{
    // Both texts go in with one call. With chained calls, a "%2" within the solution's name would
    // be replaced by the version.
    m_solution->setText(QStringLiteral("%1 (%2)").arg(settings.caseName(), settings.caseVersion()));
    m_description->setPlainText(settings.storedCase().description);
    showMode(settings.isSmartMode() ? UpgradeMode::Smart : UpgradeMode::Full);
}

void CSolutionMainView::showMode(UpgradeMode mode)
{
    // Without this, setting the index would run slotUgdModeChanged() and ask about a switch that
    // the user didn't make.
    const QSignalBlocker silent(m_mode);
    m_mode->setCurrentIndex(int(mode));
}

void CSolutionMainView::setLocked(bool locked)
{
    for (QWidget* control : qAsConst(m_lockable))
        control->setEnabled(!locked);
}

// The box already shows the new mode when the question appears. Agreeing only emits the signal,
// and declining puts the box back. As there are two modes, the one to go back to is the other one.
void CSolutionMainView::slotUgdModeChanged(int index)
{
    const bool smart = UpgradeMode(index) == UpgradeMode::Smart;
    const QString question = smart ? tr("After switching to smart upgrade mode, devices lower than the "
                                        "lowest solution version will be "
                                        "upgraded to the highest solution version. Continue?")
                                   : tr("After switching to full upgrade mode, you will be upgraded directly "
                                        "to the latest version. Do "
                                        "you confirm the switch?");
    // Turns null if the view is destroyed while the question is open. A refusal then leaves the
    // mode box alone, as it is gone with the view.
    const QPointer<CSolutionMainView> alive(this);
    if (confirm(this, question))
        emit sigModeChosen(UpgradeMode(index));
    else if (alive)
        showMode(smart ? UpgradeMode::Full : UpgradeMode::Smart);
}

// The table

void CSolutionMainView::refreshTable()
{
    // Counted over the shared rows, so the totals stay the same whatever the keyword or status
    // hides.
    const CSolutionRows::Counts counts = m_rows.counts();
    m_counts->setText(tr("Total: %1; Upgrading: %2; Downloading: %3.")
                          .arg(counts.total)
                          .arg(counts.upgrading)
                          .arg(counts.downloading));
    m_table->refreshDevList(m_search->text());
}

void CSolutionMainView::slotUpgradeStatusChanged(int filter)
{
    // Each filter for failures leaves only its own retry enabled: with failed upgrades shown,
    // downloads can't be retried. Under "All" both buttons work.
    m_retryDownload->setEnabled(filter != FailedUpgrades);
    m_retryUpgrade->setEnabled(filter != FailedDownloads);
    refreshTable();
}

void CSolutionMainView::slotGetFilterDevList(QList<CUIDeviceBean>& rows)
{
    // The unfiltered choice passes the list on untouched. Any index besides AllRows and
    // FailedDownloads counts as failed upgrades.
    if (m_statusFilter->currentIndex() != AllRows)
        keepOnly(rows,
                 m_statusFilter->currentIndex() == FailedDownloads ? isDownloadFailure : isUpgradeFailure);
}

// Wraps one device in a list, so that a retry from a row uses the same signal as a batch. The list
// is empty if the table has no device for the row.
QList<CUIDeviceBean> CSolutionMainView::rowAt(int row) const
{
    CUIDeviceBean dev;
    return m_table->getRowDev(row, dev) ? QList<CUIDeviceBean>{dev} : QList<CUIDeviceBean>();
}

void CSolutionMainView::slotBatchReDownload()
{
    // An empty result has already been reported by checkedFailures(), so nothing is left to do
    // here.
    if (const auto rows = checkedFailures(isDownloadFailure, "slotBatchReDownload"); !rows.isEmpty())
        emit sigRetryDownload(rows);
}

void CSolutionMainView::slotBatchReUpgrade()
{
    if (const auto rows = checkedFailures(isUpgradeFailure, "slotBatchReUpgrade"); !rows.isEmpty())
        emit sigRetryUpgrade(rows);
}

// Picks the checked devices that a retry applies to. With five checked, two of them failed
// downloads, a download retry gets those two. The user is warned only when nothing is checked; if
// no checked device fits, that is just logged.
QList<CUIDeviceBean> CSolutionMainView::checkedFailures(bool (*isFailure)(const CUIDeviceBean&),
                                                        const QString& caller)
{
    QList<CUIDeviceBean> rows = m_table->getCheckedDevList();
    if (rows.isEmpty()) {
        showWarning(this, tr("Please select devices."));
        return {};
    }
    keepOnly(rows, isFailure);
    if (rows.isEmpty())
        LOG_ERROR(caller + "::The checked list is empty!");
    return rows;
}

void CSolutionMainView::slotExportBtnClicked()
{
    static const QString FolderKey = QStringLiteral("DevInfoExportPath");
    const QString folder = getConfigValue(FolderKey).toString();
    const QString path = askForCsvFile(this, tr("Export Device Info"), tr("csv Files(*.csv)"),
                                       folder.isEmpty() ? getAppDir() : folder, "dev_upgrade_");
    // Without a chosen file, the remembered folder stays as it was.
    if (path.isEmpty())
        return;
    // Keeps the folder with its closing slash: "D:/out/a.csv" gives "D:/out/". This happens before
    // writing, so the folder is remembered even if the export fails.
    setConfigValue(FolderKey, path.left(path.lastIndexOf('/') + 1));
    // Only the path is passed on, so the keyword, the status filter and the check marks have no
    // say in what is exported.
    if (m_rows.writeExportFile(path))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Exported!"));
    else
        TipInfo::getInstance()->showTip(TipInfo::Warning, tr("Export failed!"));
}

#include "moc_CSolutionMainView.cpp"
