#include "CPlanEditDlg.h"

#include "CPlanTableView.h"
#include "model/Codes.h"
#include "widgets/CResultBanner.h"
#include "widgets/CTextTabs.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QHeaderView>
#include <QPushButton>
#include <QTableWidget>
#include <QTimeEdit>

namespace
{

constexpr int RowHeight = 36;

QTimeEdit* addTimeEdit(QTableWidget* table, int row, int column, const QString& name, bool withSeconds)
{
    auto* edit = named<QTimeEdit>(name + QString::number(row + 1));
    edit->setDisplayFormat(withSeconds ? "hh:mm:ss" : "hh:mm");
    acceptTypedSeparators(edit);
    edit->setFixedSize(FormGrid::FieldWidth, 27);
    auto* cell = new QWidget;
    auto* layout = new QHBoxLayout(cell);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(edit, 0, Qt::AlignLeft);
    table->setCellWidget(row, column, cell);
    return edit;
}

int secondsOf(const QTimeEdit* edit)
{
    return edit->time().msecsSinceStartOfDay() / 1000;
}

} // namespace

CPlanEditDlg::CPlanEditDlg(stPlanInfo* plan, qint64 devType, QWidget* parent)
    : DialogEx(parent), m_callersPlan(plan), m_plan(*plan), m_withSeconds(!isRecorder(devType)),
      m_dayTabs(named<CTextTabs>("oWeekBtnframe"))
{
    setWindowTitle(tr("Edit"));
    setResizable(false);
    for (int day = 0; day < m_plan.days.size(); ++day)
        m_dayTabs->addTab(CPlanTableView::dayName(day));

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    auto* form = new QVBoxLayout;
    layout->addLayout(form);
    form->setContentsMargins(FormGrid::SideMargin, FormGrid::RowGap, FormGrid::SideMargin,
                             FormGrid::TopMargin);
    form->setSpacing(12);
    form->addWidget(m_dayTabs);
    form->addWidget(initTable());
    form->addLayout(makeCopyChoice());
    layout->addWidget(makeButtons());
    setFixedSize(qMax(600, sizeHint().width()), sizeHint().height());

    showDay(0);
    connect(m_dayTabs, &QTabBar::currentChanged, this, &CPlanEditDlg::onDayChosen);
}

QTableWidget* CPlanEditDlg::initTable()
{
    auto* table = new QTableWidget(m_plan.periodsPerDay(), 3);
    table->setObjectName("oTableWidget");
    table->setHorizontalHeaderLabels({tr("No."), tr("Start Time"), tr("End Time")});
    table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    table->setSelectionMode(QAbstractItemView::NoSelection);
    table->setShowGrid(false);
    table->setTabKeyNavigation(false);
    table->setFocusPolicy(Qt::NoFocus);
    table->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    table->setFixedHeight(RowHeight * (table->rowCount() + 1));
    table->verticalHeader()->hide();
    table->verticalHeader()->setDefaultSectionSize(RowHeight);

    QHeaderView* header = table->horizontalHeader();
    header->setFixedHeight(RowHeight);
    header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    header->setSectionsClickable(false);
    header->setSectionResizeMode(QHeaderView::Stretch);
    header->setSectionResizeMode(0, QHeaderView::Fixed);
    table->setColumnWidth(0, 64);
    for (int row = 0; row < table->rowCount(); ++row) {
        table->setItem(row, 0, new QTableWidgetItem(QString::number(row + 1)));
        m_rows.append(RowEdits{addTimeEdit(table, row, 1, "oStartEdt", m_withSeconds),
                               addTimeEdit(table, row, 2, "oEndEdt", m_withSeconds)});
    }
    return table;
}

QLayout* CPlanEditDlg::makeCopyChoice()
{
    m_allBox = named<QCheckBox>("oAllCBox");
    m_allBox->setText(tr("All"));
    connect(m_allBox, &QCheckBox::clicked, this, &CPlanEditDlg::slotAllBoxClicked);

    auto* days = new QHBoxLayout;
    days->setSpacing(16);
    for (int day = 0; day < m_plan.days.size(); ++day) {
        m_dayBoxes.append(new QCheckBox(CPlanTableView::dayName(day)));
        days->addWidget(m_dayBoxes.last());
        connect(m_dayBoxes.last(), &QCheckBox::clicked, this, &CPlanEditDlg::slotCheckBoxClicked);
    }
    days->addStretch();

    QPushButton* copy = makeButton("oCopyWeekBtn", tr("Copy"));
    copy->setToolTip(copy->text());
    copy->setMinimumWidth(FormGrid::LeastButtonWidth);
    connect(copy, &QPushButton::clicked, this, &CPlanEditDlg::slotCopyBtnClicked);

    auto* choice = new QVBoxLayout;
    choice->setSpacing(12);
    choice->addWidget(m_allBox, 0, Qt::AlignLeft);
    choice->addLayout(days);
    choice->addWidget(copy, 0, Qt::AlignLeft);
    return choice;
}

QWidget* CPlanEditDlg::makeButtons()
{
    m_banner = new CResultBanner;
    m_banner->setDuration(2000);
    QPushButton* ok = makeButton("oOkBtn", tr("OK"));
    QPushButton* cancel = makeButton("oCancelBtn", tr("Cancel"));
    connect(ok, &QPushButton::clicked, this, &CPlanEditDlg::slotOkBtnClicked);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);

    QFrame* bar = makeButtonBar();
    auto* row = static_cast<QHBoxLayout*>(bar->layout());
    row->addWidget(m_banner, 1);
    row->addWidget(ok);
    row->addWidget(cancel);
    ok->setDefault(true);
    tipWithOwnTexts(bar);
    return bar;
}

void CPlanEditDlg::onDayChosen(int day)
{
    if (day == m_shownDay)
        return;
    // The tabs go on naming the day whose rows a warning is about.
    m_dayTabs->setCurrentIndex(m_shownDay);
    if (takeRows())
        showDay(day);
}

void CPlanEditDlg::showDay(int day)
{
    m_shownDay = day;
    m_dayTabs->setCurrentIndex(day);
    const auto timeOf = [this](int seconds) {
        return QTime(0, 0).addSecs(m_withSeconds ? seconds : seconds / 60 * 60);
    };
    for (int row = 0; row < m_rows.size(); ++row) {
        const WeekPlan::Row period = WeekPlan::loadPeriod(m_plan.days[day][row]);
        m_rows[row].start->setTime(timeOf(period.start));
        m_rows[row].end->setTime(timeOf(period.end));
    }
    m_allBox->setChecked(false);
    slotAllBoxClicked();
}

bool CPlanEditDlg::takeRows()
{
    QVector<WeekPlan::Row> rows;
    for (const RowEdits& edits : qAsConst(m_rows))
        rows.append({secondsOf(edits.start), secondsOf(edits.end)});
    switch (WeekPlan::checkPeriods(rows)) {
    case WeekPlan::StartNotBeforeEnd:
        showWarning(this, tr("The start time of the arming schedule must be earlier than the end time."));
        return false;
    case WeekPlan::Overlap:
        showWarning(this, tr("Overlapping periods are not allowed."));
        return false;
    case WeekPlan::NoFault:
        break;
    }
    m_plan.days[m_shownDay] = WeekPlan::savePeriods(rows);
    return true;
}

void CPlanEditDlg::slotAllBoxClicked()
{
    for (int day = 0; day < m_dayBoxes.size(); ++day) {
        m_dayBoxes[day]->setChecked(day == m_shownDay || m_allBox->isChecked());
        m_dayBoxes[day]->setEnabled(day != m_shownDay);
    }
}

void CPlanEditDlg::slotCheckBoxClicked()
{
    m_allBox->setChecked(std::all_of(m_dayBoxes.cbegin(), m_dayBoxes.cend(),
                                     [](const QCheckBox* box) { return box->isChecked(); }));
}

void CPlanEditDlg::slotCopyBtnClicked()
{
    if (!takeRows())
        return;
    for (int day = 0; day < m_dayBoxes.size(); ++day) {
        if (day != m_shownDay && m_dayBoxes[day]->isChecked()) {
            m_plan.days[day] = m_plan.days.at(m_shownDay);
            m_banner->showResult(tr("Operation succeeded"), true);
        }
    }
}

void CPlanEditDlg::slotOkBtnClicked()
{
    if (!takeRows())
        return;
    *m_callersPlan = m_plan;
    accept();
}

#include "moc_CPlanEditDlg.cpp"
