#include "CAdvOSDWgt.h"

#include "COsdStyleGroup.h"
#include "CTableRowData.h"
#include "video/CVideoWidget.h"
#include "video/VideoFrame.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/CGroupHeading.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QHeaderView>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QTableWidget>

namespace
{
constexpr int RowHeight = 36;
constexpr int GroupGap = 10;
/// Positions are typed in hundredths of the picture.
constexpr int UnitsPerStep = 100;
} // namespace

CAdvOSDWgt::CAdvOSDWgt(QWidget* parent)
    : QWidget(parent), m_video(makeFramedVideo("oLivePlayWgt", FormGrid::BlockWidth, this)),
      m_style(new COsdStyleGroup(this)), m_table(new QTableWidget(0, CTableRowData::ColumnCount, this)),
      m_headerBox(named<QCheckBox>("oHeaderBox")), m_areaHeading(new CGroupHeading),
      m_x(makeField<QLineEdit>("oOSDXEdit")), m_y(makeField<QLineEdit>("oOSDYEdit")),
      m_align(makeCombo("oAlignCbo")), m_picturePath(named<QLineEdit>("oUploadPicFileEdt")),
      m_uploadRows(makeUploadRows()), m_areaGroup(makeAreaGroup())
{
    setObjectName("CAdvOSDWgt");
    buildTable();
    auto* columns = new QHBoxLayout;
    QVBoxLayout* page = makePageLayout(this);
    page->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin, 0);
    page->addLayout(columns);
    columns->setSpacing(FormGrid::BlockGap);
    const auto addColumn = [columns](QWidget* upper, QWidget* lower, int stretch) {
        auto* column = new QVBoxLayout;
        columns->addLayout(column, stretch);
        column->setSpacing(GroupGap);
        column->addWidget(upper);
        column->addWidget(lower);
        column->addStretch();
    };
    m_style->setFixedWidth(FormGrid::BlockWidth);
    addColumn(m_video->parentWidget(), m_style, 0);
    addColumn(m_table, m_areaGroup, 1);
    columns->addStretch();
    tipWithOwnTexts(this);
    m_areaGroup->hide();

    connect(m_video, &CVideoWidget::sigAreaPosChanged, this, &CAdvOSDWgt::onAreaPosChanged);
    connect(m_video, &CVideoWidget::sigLiveFullScreen, this, &CAdvOSDWgt::slotDisconnectAll);
    connect(m_video, &CVideoWidget::sigLiveRestoreScreen, this, &CAdvOSDWgt::slotConnectAll);
    connect(this, &CAdvOSDWgt::sigEventTypeChange, m_video, &CVideoWidget::slotEventTypeChange);
    connect(this, &CAdvOSDWgt::sigContentChanged, this, &CAdvOSDWgt::updateHeaderBox);
}

CAdvOSDWgt::~CAdvOSDWgt()
{
    slotDisconnectAll();
}

// The form

void CAdvOSDWgt::buildTable()
{
    m_table->setObjectName("oTableWidget");
    m_table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_table->setSelectionMode(QAbstractItemView::SingleSelection);
    m_table->setShowGrid(false);
    m_table->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_table->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_table->setFixedHeight(RowHeight);
    m_table->setTabKeyNavigation(false);
    m_table->setFocusPolicy(Qt::NoFocus);
    m_table->verticalHeader()->hide();
    m_table->verticalHeader()->setDefaultSectionSize(RowHeight);
    m_table->setHorizontalHeaderLabels({QString(), tr("No."), tr("Position"), tr("Overlay OSD Content")});

    QHeaderView* header = m_table->horizontalHeader();
    header->setFixedHeight(RowHeight);
    header->setHighlightSections(false);
    header->setSectionResizeMode(QHeaderView::Fixed);
    header->setStretchLastSection(true);
    // The box only shows the state; the press goes to the header below it.
    m_headerBox->setParent(header->viewport());
    m_headerBox->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_headerBox->setFocusPolicy(Qt::NoFocus);
    m_headerBox->setGeometry(7, 0, 20, RowHeight);
    m_table->setColumnWidth(CTableRowData::Check, 30);
    m_table->setColumnWidth(CTableRowData::Number, 30);
    m_table->setColumnWidth(CTableRowData::Area, 112);
    widenForHeadings(m_table);
    for (int column = CTableRowData::Number; column < CTableRowData::ColumnCount; ++column)
        m_table->horizontalHeaderItem(column)->setToolTip(m_table->horizontalHeaderItem(column)->text());
    for (const int column : {CTableRowData::Area, CTableRowData::Content})
        m_table->horizontalHeaderItem(column)->setTextAlignment(Qt::AlignLeft | Qt::AlignVCenter);
}

QWidget* CAdvOSDWgt::makeAreaGroup()
{
    const auto* steps = new QIntValidator(0, OsdRules::LastPosition / UnitsPerStep, this);
    m_x->setValidator(steps);
    m_y->setValidator(steps);
    m_align->addItem(tr("Left"), 0);
    m_align->addItem(tr("Right"), 1);

    QGridLayout* position = FormGrid::make(2);
    FormGrid::addField(position, 0, 0, tr("X"), m_x);
    FormGrid::addField(position, 0, 1, tr("Y"), m_y);
    auto* alignRow = new QWidget;
    FormGrid::addField(FormGrid::make(1, alignRow), 0, 0, tr("Aligning"), m_align);

    auto* group = named<QWidget>("oOSDGbx");
    auto* column = new QVBoxLayout(group);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(FormGrid::RowGap);
    column->addWidget(m_areaHeading);
    column->addLayout(position);
    column->addWidget(alignRow);
    column->addWidget(m_uploadRows);
    m_uploadRows->hide();
    return group;
}

QWidget* CAdvOSDWgt::makeUploadRows()
{
    m_picturePath->setFixedHeight(FormGrid::FieldHeight);
    auto* browse = new CEmbedBtn(m_picturePath);
    browse->setObjectName("oPicFileBtn");
    browse->setIcon(QIcon(":/images/mtn_filedialog.png"));
    browse->setAutoDefault(false);
    m_picturePath->layout()->setContentsMargins(0, 0, 4, 0);
    QPushButton* upload = makeButton("oSaveBtn", tr("Upload"));
    upload->setMinimumWidth(FormGrid::LeastButtonWidth);
    auto* note = new QLabel(
        tr("Note: The uploaded picture should be a 24-bit or 32-bit BMP/PNG file, with max size 64K. "));
    note->setProperty("caption", true);
    note->setWordWrap(true);
    connect(browse, &QPushButton::clicked, this, &CAdvOSDWgt::onPicFileBtnClicked);
    connect(upload, &QPushButton::clicked, this, &CAdvOSDWgt::sigPicFileUpload);

    auto* path = new QHBoxLayout;
    path->setSpacing(8);
    path->addWidget(m_picturePath, 1);
    path->addWidget(upload);
    auto* rows = new QWidget;
    QGridLayout* grid = FormGrid::make(1, rows);
    grid->setVerticalSpacing(4);
    grid->addWidget(new QLabel(tr("Upload Picture")), 0, 0);
    grid->addLayout(path, 0, 1, 1, 2);
    grid->addWidget(note, 1, 1, 1, 2);
    return rows;
}

void CAdvOSDWgt::slotConnectAll()
{
    slotDisconnectAll();
    if (!m_hasStyle)
        return;
    const QHeaderView* header = m_table->horizontalHeader();
    m_editorConnections = {
        connect(m_style, &COsdStyleGroup::sigStyleChanged, this, &CAdvOSDWgt::sigStyleChanged),
        connect(m_align, qOverload<int>(&QComboBox::currentIndexChanged), this, &CAdvOSDWgt::sigStyleChanged),
        connect(m_table, &QTableWidget::itemSelectionChanged, this, &CAdvOSDWgt::onSelectionAreaChanged),
        connect(header, &QHeaderView::sectionPressed, this, &CAdvOSDWgt::onTableHeaderClicked),
        // The second press of a double click is not reported as a press.
        connect(header, &QHeaderView::sectionDoubleClicked, this, &CAdvOSDWgt::onTableHeaderClicked),
        connect(m_x, &QLineEdit::editingFinished, this, &CAdvOSDWgt::onCurAreaPosChanged),
        connect(m_y, &QLineEdit::editingFinished, this, &CAdvOSDWgt::onCurAreaPosChanged),
    };
}

void CAdvOSDWgt::slotDisconnectAll()
{
    for (const QMetaObject::Connection& connection : std::exchange(m_editorConnections, {}))
        disconnect(connection);
}

void CAdvOSDWgt::setOSDEnabled(bool enabled)
{
    for (QWidget* part : std::initializer_list<QWidget*>{m_style, m_table, m_areaGroup})
        part->setEnabled(enabled);
}

void CAdvOSDWgt::setOSDVisible(bool visible)
{
    m_table->setVisible(visible);
    m_areaGroup->setVisible(visible);
    showOSDPicArea(false);
}

QString CAdvOSDWgt::defaultContentText(int area)
{
    const QList<uint32_t> types{OsdRules::Name, OsdRules::DateAndTime, OsdRules::PeopleCounting};
    return OsdRules::contentTypeText(types.value(area, OsdRules::NoContent));
}

void CAdvOSDWgt::hideAlign()
{
    m_align->parentWidget()->hide();
}

void CAdvOSDWgt::showOSDPicArea(bool show)
{
    m_uploadRows->setVisible(show && !OsdRules::reservesAreas(m_devType));
}

// Loading

bool CAdvOSDWgt::startPlay(const CUIDeviceBean& dev)
{
    if (m_video->startPlay(dev) == 0)
        return true;
    showMessage(this, CMsgDlg::Error, tr("Failed to open media stream!"), tr("Error"));
    return false;
}

bool CAdvOSDWgt::stopPlay()
{
    return m_video->stopPlay() == 0;
}

bool CAdvOSDWgt::setOSDInfo(const stOSDInfo& info, qint64 devType)
{
    slotDisconnectAll();
    m_info = info;
    m_devType = devType;
    m_positions = OsdRules::positionsOf(info.content);
    const KAVRIX_OSD_CAP_S& capability = info.capability;
    m_hasStyle = capability.osdSupported && capability.areaNum && capability.contentNum;

    m_style->setStyleCfg(capability, info.style, !OsdRules::reservesAreas(devType));
    if (!m_hasStyle)
        m_style->setEnabled(false);
    setOSDVisible(m_hasStyle);
    const bool hasRows = initAreaTable();
    onSelectionAreaChanged();
    updateAreaInfo();
    slotConnectAll();
    return hasRows;
}

bool CAdvOSDWgt::initAreaTable()
{
    m_rows.clear();
    m_table->setRowCount(0);
    QVector<OsdRules::Row> rows;
    if (m_hasStyle && m_info.capability.areaContentNum)
        rows = OsdRules::rowsOf(m_info, m_devType);
    m_table->setRowCount(rows.size());
    m_table->setFixedHeight(RowHeight * (rows.size() + 1));

    // New widgets would come last for the Tab key, behind the dialog's buttons.
    QWidget* tabStop = m_style->findChildren<QComboBox*>().constLast();
    for (int index = 0; index < rows.size(); ++index) {
        CTableRowData* row = m_rows.emplace_back(std::make_unique<CTableRowData>(index, m_table)).get();
        row->setAreaCount(int(std::min<uint32_t>(m_info.capability.areaNum, OsdRules::MostAreas)));
        row->setContentTypes(OsdRules::contentTypes(m_info.capability));
        row->setRow(rows[index]);
        for (QWidget* next : row->tabStops())
            setTabOrder(std::exchange(tabStop, next), next);
        // A press on a row's number takes no focus, so it has to end the typing of a position itself.
        connect(row, &CTableRowData::sigSelectRow, this, &CAdvOSDWgt::onCurAreaPosChanged);
        connect(row, &CTableRowData::sigSelectRow, this, &CAdvOSDWgt::onSelectRow);
        connect(row, &CTableRowData::sigSelectRow, this, &CAdvOSDWgt::updateHeaderBox);
        connect(row, &CTableRowData::sigContentChanged, this, &CAdvOSDWgt::sigContentChanged);
        connect(row, &CTableRowData::sigAreaIDChanged, this, &CAdvOSDWgt::onAreaIDChanged);
        connect(row, &CTableRowData::sigShowPicArea, this, &CAdvOSDWgt::showOSDPicArea);
    }
    onSelectRow(0);
    updateHeaderBox();
    return !rows.isEmpty();
}

void CAdvOSDWgt::updateHeaderBox()
{
    // Rows without a text don't count: they can't stay checked.
    const auto anyRow = [this](bool checked) {
        return std::any_of(m_rows.begin(), m_rows.end(),
                           [=](const auto& row) { return row->hasText() && row->row().checked == checked; });
    };
    m_headerBox->setCheckState(!anyRow(true)   ? Qt::Unchecked
                               : anyRow(false) ? Qt::PartiallyChecked
                                               : Qt::Checked);
}

void CAdvOSDWgt::updateAreaInfo()
{
    for (uint32_t index = 0; index < OsdRules::MostAreas; ++index) {
        const KAVRIX_OSD_AREA_S& area = m_info.content.areas[index];
        const bool exists = index < m_info.content.areaNum && !m_rows.empty();
        m_video->setAreaInfo(index, exists ? OsdAreas::pack({int(area.x), int(area.y)}) : 0,
                             tr("Area%1").arg(index + 1), exists && area.enabled);
    }
}

// Collecting

void CAdvOSDWgt::getOSDContent(KAVRIX_OSD_CONTENT_S& content, const QString& name)
{
    QVector<OsdRules::Row> rows;
    for (const auto& row : m_rows)
        rows.append(row->collect());
    content = m_info.content = OsdRules::collect(m_info, m_devType, rows, m_positions, name);
}

void CAdvOSDWgt::getOSDStyle(KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    m_style->getStyleCfg(style);
    if (m_currentArea >= 0)
        style.alignments[m_currentArea] = m_align->currentData().toUInt();
    m_info.style = style;
}

void CAdvOSDWgt::getPicFilePath(QString& path) const
{
    path = m_picturePath->text();
}

// Editing

void CAdvOSDWgt::onSelectRow(int row)
{
    // Made current in the usual way, a cell would take the focus from the field that was pressed.
    m_table->selectionModel()->select(m_table->model()->index(row, 0),
                                      QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void CAdvOSDWgt::onSelectionAreaChanged()
{
    const int row = m_table->selectionModel()->selectedRows().value(0).row();
    if (row < 0 && !m_rows.empty())
        return;
    m_currentArea = row < 0 ? -1 : qMax(0, m_rows[size_t(row)]->row().area);
    m_areaGroup->setVisible(m_currentArea >= 0);
    if (m_currentArea < 0)
        return;
    m_areaHeading->setText(tr("Overlay Area%1").arg(m_currentArea + 1));
    showPosition(m_positions[size_t(m_currentArea)]);
    const QSignalBlocker noChange(m_align);
    selectCode(m_align, m_info.style.alignments[m_currentArea]);
}

void CAdvOSDWgt::showPosition(const QPoint& position)
{
    m_x->setText(QString::number(qMin(position.x(), OsdRules::LastPosition) / UnitsPerStep));
    m_y->setText(QString::number(qMin(position.y(), OsdRules::LastPosition) / UnitsPerStep));
}

void CAdvOSDWgt::onCurAreaPosChanged()
{
    // The fields show a dragged position rounded. Only typing may make that the position, not a passing
    // focus.
    if (m_currentArea < 0 || (!m_x->isModified() && !m_y->isModified()))
        return;
    const QPoint position = QPoint(m_x->text().toInt(), m_y->text().toInt()) * UnitsPerStep;
    m_video->setAreaPos(ULONG(m_currentArea), OsdAreas::pack(position));
    onAreaPosChanged(ULONG(m_currentArea), position);
}

void CAdvOSDWgt::onAreaPosChanged(ULONG index, QPoint position)
{
    if (index >= m_positions.size() || position == m_positions[index])
        return;
    m_positions[index] = position;
    if (int(index) == m_currentArea)
        showPosition(position);
    emit sigContentChanged();
}

void CAdvOSDWgt::onTableHeaderClicked(int section)
{
    if (section != CTableRowData::Check)
        return;
    const bool check = std::any_of(m_rows.begin(), m_rows.end(),
                                   [](const auto& row) { return !row->row().checked && row->hasText(); });
    for (const auto& row : m_rows)
        row->setChecked(check);
    emit sigContentChanged();
}

void CAdvOSDWgt::onAreaIDChanged(int row)
{
    // Position and alignment below the table follow the row to its new area.
    onSelectRow(row);
    onSelectionAreaChanged();
    if (m_rows[size_t(row)]->hasText())
        emit sigContentChanged();
}

void CAdvOSDWgt::onPicFileBtnClicked()
{
    const QPointer<CAdvOSDWgt> alive(this);
    const QString path = QFileDialog::getOpenFileName(this, tr("Select Picture File"), m_pictureFolder,
                                                      tr("PNG Pictures (*.png);;BMP Pictures (*.bmp)"));
    if (!alive || path.isEmpty())
        return;
    m_pictureFolder = path.left(path.lastIndexOf('/') + 1);
    m_picturePath->setText(path);
}

#include "moc_CAdvOSDWgt.cpp"
