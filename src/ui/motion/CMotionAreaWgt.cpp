/*
 * Edits the detection mode, the areas and the grid in three records of its own, which the video
 * widget shares through pointers. A change made with a control is written to its record first,
 * then slotMotionInfoChanged sends out pointers to all three; the video's own edits end in the
 * same slot. Loading runs the other way: setAreaCfg copies the records in and sets the controls
 * with their signals blocked, so that showing a value isn't taken for an edit. The selected area
 * and the drawing state are kept in the video widget, not here.
 */
#include "CMotionAreaWgt.h"

#include "CMotionAreaList.h"
#include "IconButton.h"
#include "video/CVideoWidget.h"
#include "video/VideoFrame.h"
#include "widgets/CSlider.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"
#include "widgets/WidgetHelpers.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>

namespace
{

constexpr int AreaCount = CMotionAreaList::AreaCount;
// The sliders' lower end, also shown while no area is selected and written to a selected area that
// is deleted.
constexpr int LowestLevel = 1;
constexpr int GroupGap = 12;

QVBoxLayout* makeColumn(QWidget* group)
{
    auto* column = new QVBoxLayout(group);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(FormGrid::RowGap);
    return column;
}

void showLevel(CSlider* slider, uint32_t level)
{
    // Without the blocker, valueChanged would reach the handlers below, and merely selecting an
    // area would be reported as an edit.
    const QSignalBlocker noChange(slider);
    slider->setValue(int(level));
}

} // namespace

// The three groups are built from the controls, so the controls have to stay declared before them
// in the class.
CMotionAreaWgt::CMotionAreaWgt(QWidget* parent)
    : QWidget(parent),
      m_video(makeFramedVideo("oLivePlayWgt", 2 * FormGrid::BlockWidth + FormGrid::BlockGap, this)),
      m_modeCombo(makeCombo("oDetModeCbo")), m_areaList(named<CMotionAreaList>("oAreaAllGbx")),
      m_areaSensitivity(named<CSlider>("oSenAreaSlider")), m_objectSize(named<CSlider>("oSizelSlider")),
      m_gridSensitivity(named<CSlider>("oSenGridSlider")),
      m_drawButton(makeIconButton("oDrawEnableBtn", tr("Draw Area"), ":/images/draw_area.png")),
      m_modeGroup(makeModeGroup()), m_areaGroup(makeAreaGroup()), m_gridGroup(makeGridGroup())
{
    auto* side = new QWidget;
    side->setFixedWidth(FormGrid::BlockWidth);
    QVBoxLayout* groups = makeColumn(side);
    groups->setSpacing(GroupGap);
    groups->addWidget(m_modeGroup);
    groups->addWidget(m_areaGroup);
    groups->addWidget(m_gridGroup);
    groups->addStretch();
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The video's parent goes into the layout; adding the video itself would take it out of that
    // parent.
    layout->addWidget(m_video->parentWidget(), 0, Qt::AlignTop);
    layout->addSpacing(FormGrid::BlockGap);
    layout->addWidget(side);
    layout->addStretch();
    showMode(true);

    // The video keeps these addresses, so a load has to assign into the same members, as
    // setAreaCfg does.
    m_video->m_pAreaInfo = &m_areas;
    m_video->m_pGridInfo = &m_grid;
    connect(this, &CMotionAreaWgt::sigEventTypeChange, m_video, &CVideoWidget::slotEventTypeChange);
    connect(m_video, &CVideoWidget::sigMotionInfoChanged, this, &CMotionAreaWgt::slotMotionInfoChanged);
}

// The form

QWidget* CMotionAreaWgt::makeModeGroup()
{
    m_modeCombo->addItem(tr("Area"), CVideoWidget::AreaMode);
    m_modeCombo->addItem(tr("Grid"), CVideoWidget::GridMode);
    connect(m_modeCombo, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CMotionAreaWgt::slotModeChange);

    auto* group = named<QWidget>("oModeGbx");
    QGridLayout* grid = FormGrid::make(1);
    FormGrid::addField(grid, 0, 0, tr("Detection Mode"), m_modeCombo);
    auto* line = new QFrame;
    line->setFrameShape(QFrame::HLine);
    line->setFixedHeight(1);
    QVBoxLayout* column = makeColumn(group);
    column->setSpacing(GroupGap);
    column->addLayout(grid);
    column->addWidget(line);
    return group;
}

QWidget* CMotionAreaWgt::makeAreaGroup()
{
    QPushButton* add = makeIconButton("oAddAreaBtn", tr("Detection Area"), ":/images/add_newinactive.png",
                                      ":/images/add_active.png");
    auto* group = named<QWidget>("oAreaEditGbx");
    QVBoxLayout* column = makeColumn(group);
    column->addWidget(add, 0, Qt::AlignLeft);
    column->addWidget(m_areaList);
    column->addWidget(makeSliderRow(tr("Sensitivity"), tr("Low"), tr("High"), m_areaSensitivity));
    QWidget* size = makeSliderRow(tr("Object Size"), tr("Small"), tr("Large"), m_objectSize);
    column->addWidget(size);
    // Hidden on its own account, so it stays away when showMode shows the group around it.
    size->hide();

    connect(add, &QPushButton::clicked, this, &CMotionAreaWgt::slotAddAreaBtnClicked);
    connect(m_areaList, &CMotionAreaList::sigAreaClicked, this, &CMotionAreaWgt::selectArea);
    connect(m_areaList, &CMotionAreaList::sigDeleteClicked, this, &CMotionAreaWgt::deleteArea);
    connect(m_areaSensitivity, &CSlider::valueChanged, this,
            [this](int value) { changeSelectedArea(&KAVRIX_MOTION_AREA_ENTRY_S::sensitivity, value); });
    connect(m_objectSize, &CSlider::valueChanged, this,
            [this](int value) { changeSelectedArea(&KAVRIX_MOTION_AREA_ENTRY_S::objectSize, value); });
    return group;
}

QWidget* CMotionAreaWgt::makeGridGroup()
{
    QPushButton* clear = makeIconButton("oClearAreaBtn", tr("Clear All"), ":/images/clear_all.png");
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(m_drawButton, 1);
    buttons->addWidget(clear, 1);
    auto* group = named<QWidget>("oGridEditGbx");
    QVBoxLayout* column = makeColumn(group);
    column->addWidget(makeSliderRow(tr("Sensitivity"), tr("Low"), tr("High"), m_gridSensitivity));
    column->addLayout(buttons);

    connect(m_drawButton, &QPushButton::clicked, this, &CMotionAreaWgt::slotDrawEnableChange);
    connect(clear, &QPushButton::clicked, this, &CMotionAreaWgt::slotClearAllGrid);
    connect(m_gridSensitivity, &CSlider::valueChanged, this, [this](int value) {
        m_grid.sensitivity = uint32_t(value);
        slotMotionInfoChanged();
    });
    return group;
}

QWidget* CMotionAreaWgt::makeSliderRow(const QString& label, const QString& low, const QString& high,
                                       CSlider* slider)
{
    constexpr int numberBoxWidth = 42;
    // Setting the range can move the slider's value. The callers connect valueChanged after this,
    // so that move isn't reported.
    slider->setRange(LowestLevel, 100);
    auto* field = new QWidget;
    field->setFixedSize(FormGrid::FieldWidth, 46);
    // The captions stand above the ends of the groove, in the free upper part of the slider's height.
    auto* captions = new QHBoxLayout(field);
    // The right margin leaves out the slider's number box, so the second caption ends where the
    // groove does and not above the number.
    captions->setContentsMargins(0, 0, numberBoxWidth, 0);
    for (const auto& [text, side] : {std::pair(low, Qt::AlignLeft), std::pair(high, Qt::AlignRight)}) {
        auto* caption = new QLabel(text);
        caption->setProperty("caption", true);
        captions->addWidget(caption, 0, side | Qt::AlignTop);
    }
    // Placed by hand because the slider has to overlap the captions' area, which a layout would
    // not allow. It starts 12 pixels down in a field 46 high.
    slider->setParent(field);
    slider->move(0, 12);

    auto* row = new QWidget;
    FormGrid::addField(FormGrid::make(1, row), 0, 0, label, field);
    return row;
}

// Loading

void CMotionAreaWgt::setAreaCfg(qint64 devType, const KAVRIX_MOTION_MODE_S& mode,
                                const KAVRIX_MOTION_AREA_S& areas, const KAVRIX_MOTION_GRID_S& grid)
{
    m_mode = mode;
    m_areas = areas;
    m_grid = grid;
    // Otherwise selecting the loaded mode would run slotModeChange and report an edit.
    const QSignalBlocker noChange(m_modeCombo);
    selectCode(m_modeCombo, mode.mode);
    m_modeGroup->setVisible(!isRecorder(devType));
    // A recorder gets the grid whatever its mode record says, and that record stays as loaded. For
    // other devices, a mode other than AreaMode shows the grid.
    showMode(isRecorder(devType) || mode.mode != CVideoWidget::AreaMode);
    showLevel(m_gridSensitivity, grid.sensitivity);
    updateAreaBtns();
    // Ends a drawing that was still going on for the previous channel.
    setDrawing(false);
}

bool CMotionAreaWgt::startPlay(const CUIDeviceBean& dev)
{
    if (m_video->startPlay(dev) == 0)
        return true;
    showMessage(this, CMsgDlg::Error, tr("Failed to open media stream!"), tr("Error"));
    return false;
}

void CMotionAreaWgt::stopPlay()
{
    m_video->stopPlay();
}

void CMotionAreaWgt::slotMotionInfoChanged()
{
    // The receiver gets the live records, not copies, and has to know their types and order: mode,
    // areas, grid. What it wants to keep it must copy, since the next edit changes them.
    emit sigMotionCfgChanged(&m_mode, &m_areas, &m_grid);
}

void CMotionAreaWgt::slotModeChange()
{
    takeCode(m_modeCombo, m_mode.mode);
    showMode(m_mode.mode != CVideoWidget::AreaMode);
    slotMotionInfoChanged();
}

void CMotionAreaWgt::showMode(bool grid)
{
    m_video->m_lMotionMode = grid ? CVideoWidget::GridMode : CVideoWidget::AreaMode;
    m_areaGroup->setVisible(!grid);
    m_gridGroup->setVisible(grid);
}

// Areas

void CMotionAreaWgt::updateAreaBtns()
{
    const KAVRIX_MOTION_AREA_ENTRY_S* const entries = m_areas.areas;
    // The count comes with the record, so it is held to the array's size before it bounds the
    // search.
    const size_t count = std::min<size_t>(m_areas.areaNum, std::size(m_areas.areas));
    int first = -1;
    // Counting down leaves the lowest used area in first. With areas 1 and 3 in use, first becomes
    // 3, then 1, and area 1 is selected. With none in use it stays -1, which clears the selection.
    for (int area = AreaCount - 1; area >= 0; --area) {
        const bool used =
            std::any_of(entries, entries + count, [area](const KAVRIX_MOTION_AREA_ENTRY_S& entry) {
                return entry.enabled && entry.areaIndex == uint32_t(area);
            });
        m_areaList->setListed(area, used);
        if (used)
            first = area;
    }
    selectArea(first);
}

void CMotionAreaWgt::selectArea(int area)
{
    // Set before the rest because changeSelectedArea takes its target from here. With -1 the
    // sliders are disabled and shown at their lower ends, and the array isn't touched.
    m_video->m_lSelectedArea = area;
    m_areaList->setSelected(area);
    m_areaSensitivity->setEnabled(area >= 0);
    m_objectSize->setEnabled(area >= 0);
    showLevel(m_areaSensitivity, area >= 0 ? m_areas.areas[area].sensitivity : LowestLevel);
    showLevel(m_objectSize, area >= 0 ? m_areas.areas[area].objectSize : LowestLevel);
}

void CMotionAreaWgt::slotAddAreaBtnClicked()
{
    // The lowest free row is taken: with rows 0 and 2 listed, the new area is 1. The warning below
    // is reached when all four are listed.
    for (int area = 0; area < AreaCount; ++area) {
        if (m_areaList->isListed(area))
            continue;
        m_areas.areas[area].enabled = 1;
        m_areaList->setListed(area, true);
        // Shows the sensitivity and the size that the entry already holds; they aren't reset for a
        // new area.
        selectArea(area);
        slotMotionInfoChanged();
        return;
    }
    showWarning(this, tr("No more detection area allowed."));
}

void CMotionAreaWgt::deleteArea(int area)
{
    KAVRIX_MOTION_AREA_ENTRY_S& entry = m_areas.areas[area];
    // The entry is switched off in place and the others don't move up, so their indexes stay
    // valid. Deleting an area that isn't selected leaves the selection and the sliders alone.
    entry.enabled = 0;
    m_areaList->setListed(area, false);
    if (m_video->m_lSelectedArea == area) {
        // The entry follows its sliders to their lower ends.
        entry.sensitivity = entry.objectSize = LowestLevel;
        selectArea(-1);
    }
    slotMotionInfoChanged();
}

void CMotionAreaWgt::changeSelectedArea(uint32_t KAVRIX_MOTION_AREA_ENTRY_S::*field, int value)
{
    // With no selection the index is -1, which would write in front of the array.
    if (m_video->m_lSelectedArea < 0)
        return;
    // The member pointer lets both sliders share this method: with area 2 selected, moving the
    // sensitivity to 60 sets areas[2].sensitivity to 60.
    m_areas.areas[m_video->m_lSelectedArea].*field = uint32_t(value);
    slotMotionInfoChanged();
}

// The grid

void CMotionAreaWgt::slotDrawEnableChange()
{
    setDrawing(!m_video->m_bDrawEnable);
}

void CMotionAreaWgt::setDrawing(bool drawing)
{
    m_video->m_bDrawEnable = drawing;
    m_drawButton->setText(drawing ? tr("Finish Drawing") : tr("Draw Area"));
    // The tooltip is a copy of the text, so it has to be renewed whenever the text changes.
    m_drawButton->setToolTip(m_drawButton->text());
    setStyleProperty(m_drawButton, "state", drawing ? "finish" : "normal");
}

void CMotionAreaWgt::slotClearAllGrid()
{
    m_video->slotClearRect();
    slotMotionInfoChanged();
}

#include "moc_CMotionAreaWgt.cpp"
