#include "CSceneGroup.h"

#include "CQTableRowData.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QHeaderView>
#include <QPointer>
#include <QTableWidget>

CSceneGroup::CSceneGroup()
    : CImageGroup("oSceneGbx", tr("Scenes"), 2),
      m_table(new QTableWidget(SceneSchedule::RowCount, CQTableRowData::ColumnCount)),
      m_switch(new QCheckBox(tr("Enable Scene Schedule")))
{
    fill(m_mode, {{SingleScene, tr("Single Scene")}, {MultipleScenes, tr("Multiple Scenes")}});
    m_switch->setObjectName("oSwitchCbx");
    m_switch->setMinimumHeight(24);
    buildTable();
    addField(0, 0, tr("Mode "), m_mode);
    addWideField(1, tr("Select Scene"), m_scene);
    grid()->addWidget(m_table, 2, 0, 1, grid()->columnCount());
    grid()->addWidget(m_switch, 3, 0, 1, grid()->columnCount(), Qt::AlignRight);
    updateView();

    connect(m_mode, qOverload<int>(&QComboBox::currentIndexChanged), this, &CSceneGroup::sceneModeSlot);
    listen(m_scene, &CSceneGroup::onSceneChanged);
    listen(m_switch, &QCheckBox::clicked, &CSceneGroup::onSwitchCbxClicked);
    connect(m_table->horizontalHeader(), &QHeaderView::sectionPressed, this,
            &CSceneGroup::onTableHeaderClicked);
    // The second press of a double click is not reported as a press.
    connect(m_table->horizontalHeader(), &QHeaderView::sectionDoubleClicked, this,
            &CSceneGroup::onTableHeaderClicked);
}

void CSceneGroup::buildTable()
{
    constexpr int rowHeight = 36;
    m_table->setObjectName("oTableWidget");
    m_table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_table->setSelectionMode(QAbstractItemView::SingleSelection);
    m_table->setShowGrid(false);
    m_table->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_table->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_table->setFixedHeight(rowHeight * (SceneSchedule::RowCount + 1));
    // Tab goes from field to field, not from cell to cell.
    m_table->setTabKeyNavigation(false);
    m_table->setFocusPolicy(Qt::NoFocus);
    m_table->verticalHeader()->hide();
    m_table->verticalHeader()->setDefaultSectionSize(rowHeight);

    QHeaderView* header = m_table->horizontalHeader();
    header->setFixedHeight(rowHeight);
    header->setHighlightSections(false);
    header->setSectionResizeMode(QHeaderView::Fixed);
    header->setSectionResizeMode(CQTableRowData::Scene, QHeaderView::Stretch);
    const struct {
        QString title;
        int width;
        Qt::Alignment side;
    } columns[] = {{QChar(0x221A), 30, Qt::AlignHCenter},   {tr("No."), 30, Qt::AlignHCenter},
                   {tr("Scene"), 150, Qt::AlignLeft},       {tr("Schedule"), 198, Qt::AlignLeft},
                   {tr("Illumination"), 96, Qt::AlignLeft}, {tr("Elevation"), 92, Qt::AlignLeft},
                   {tr("Operation"), 68, Qt::AlignHCenter}};
    for (int column = 0; column < CQTableRowData::ColumnCount; ++column) {
        auto* item = new QTableWidgetItem(columns[column].title);
        item->setTextAlignment(int(columns[column].side | Qt::AlignVCenter));
        if (column != CQTableRowData::Check)
            item->setToolTip(item->text());
        m_table->setHorizontalHeaderItem(column, item);
        m_table->setColumnWidth(column, columns[column].width);
    }
    widenForHeadings(m_table);
    for (int i = 0; i < SceneSchedule::RowCount; ++i) {
        m_pRows[i] = new CQTableRowData(i, m_table);
        connect(m_pRows[i], &CQTableRowData::sigBtnClicked, this, &CSceneGroup::onOperatBtnClicked);
    }
}

// ---- The records

void CSceneGroup::setSceneSupported(bool supported)
{
    m_bSceneAvailable = supported;
    updateView();
}

void CSceneGroup::initSceneCfg(const KAVRIX_IMAGE_CAP_S& capability, const stSceneCfg& scenes)
{
    m_scenes = scenes;
    m_offered = capability.sceneSupported != 0;
    m_conditions = SceneSchedule::conditions(capability);
    const ImageRules::Choices types = m_offered ? ImageRules::sceneTypes(capability) : ImageRules::Choices();
    fill(m_scene, types);
    m_nSceneIndex = m_scene->findData(SceneSchedule::currentType(scenes).value_or(-1));
    initSceneTable(types);
    updateView();
}

void CSceneGroup::initSceneTable(const ImageRules::Choices& types)
{
    m_table->setColumnHidden(CQTableRowData::Elevation, !m_conditions.elevation);
    for (int i = 0; i < SceneSchedule::RowCount; ++i) {
        m_pRows[i]->fillSceneTypes(types);
        m_pRows[i]->setRow(SceneSchedule::rowOf(m_scenes.allTemplates.templates[i], m_conditions));
    }
    m_nOperRow = m_scenes.defaultScene.value;
    markRowInUse();
    m_table->clearSelection();
    m_table->selectRow(m_scenes.current.value);
}

void CSceneGroup::getSceneCfg(stSceneCfg& scenes)
{
    scenes = m_scenes;
    scenes.writeNum = 0;
    if (!isAvailable())
        return;
    if (valueOf(m_mode) == SingleScene) {
        if (m_scene->currentIndex() >= 0)
            SceneSchedule::planSingleScene(scenes, valueOf(m_scene), m_batch);
    } else if (m_nOperRow != m_scenes.defaultScene.value) {
        m_scenes.defaultScene.value = m_nOperRow;
        SceneSchedule::planRowInUse(scenes, m_nOperRow);
    } else {
        SceneSchedule::Rows rows;
        std::transform(m_pRows.begin(), m_pRows.end(), rows.begin(), std::mem_fn(&CQTableRowData::row));
        SceneSchedule::planSchedule(scenes, rows, m_conditions, m_batch);
    }
}

bool CSceneGroup::isScheduleOn() const
{
    return isAvailable() && m_scenes.autoSwitch.value != 0;
}

// ---- The view

void CSceneGroup::updateView()
{
    const bool schedule = isAvailable() && valueOf(m_mode) == MultipleScenes;
    showField(m_scene, !schedule);
    m_table->setVisible(schedule);
    m_switch->setVisible(schedule);
    m_mode->setEnabled(isAvailable());
    m_scene->setEnabled(isAvailable() && !isScheduleOn());
    m_table->setEnabled(!isScheduleOn());
    m_switch->setChecked(isScheduleOn());
    const QSignalBlocker noQuestion(m_scene);
    m_scene->setCurrentIndex(isAvailable() ? m_nSceneIndex : -1);
}

void CSceneGroup::markRowInUse()
{
    for (int i = 0; i < SceneSchedule::RowCount; ++i)
        m_pRows[i]->setInUse(i == m_nOperRow);
}

// ---- Changes

void CSceneGroup::sceneModeSlot()
{
    updateView();
}

void CSceneGroup::onSceneChanged()
{
    const QPointer<QObject> alive(this);
    const int wanted = m_scene->currentIndex();
    if (confirm(this,
                tr("Replacing scene template will overwrite current image parameters of the scene.Do you "
                   "want to continue?"))) {
        m_nSceneIndex = wanted;
        emit changed();
    } else if (alive) {
        updateView();
    }
}

bool CSceneGroup::checkSceneRow(int row)
{
    const QString refusal = SceneSchedule::refusal(m_pRows[row]->row());
    if (!refusal.isEmpty())
        showWarning(this, refusal);
    return refusal.isEmpty();
}

void CSceneGroup::onOperatBtnClicked(int row)
{
    const QPointer<QObject> alive(this);
    const bool accepted = isListening() && row != m_nOperRow && checkSceneRow(row);
    if (!alive)
        return;
    if (accepted)
        m_nOperRow = row;
    markRowInUse();
    if (accepted)
        emit changed();
}

void CSceneGroup::onSwitchCbxClicked()
{
    const QPointer<QObject> alive(this);
    bool on = m_switch->isChecked() &&
              std::any_of(m_pRows.begin(), m_pRows.end(), std::mem_fn(&CQTableRowData::isTicked));
    for (int i = 0; on && i < SceneSchedule::RowCount; ++i)
        on = !m_pRows[i]->isTicked() || checkSceneRow(i);
    if (!alive)
        return;
    const bool switched = on != isScheduleOn();
    m_scenes.autoSwitch.value = on;
    updateView();
    if (switched)
        emit changed();
}

void CSceneGroup::onTableHeaderClicked(int section)
{
    if (section != CQTableRowData::Check)
        return;
    const bool allTicked = std::all_of(m_pRows.begin(), m_pRows.end(), [](const CQTableRowData* row) {
        return row->isTicked() || row->isInUse();
    });
    for (CQTableRowData* row : m_pRows) {
        if (!row->isInUse())
            row->setTicked(!allTicked);
    }
}
