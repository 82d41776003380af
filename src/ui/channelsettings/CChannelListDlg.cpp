/*
 * Lets the user check channels and groups of parameters, and gives both as lists of ids.
 * setMenuType and setChannelList rebuild their check boxes, and new boxes start enabled, so
 * enableOnly and disableChannel have to come after them. The boxes are wired by clicked, which
 * setChecked doesn't emit, so the slots don't set each other off. Save copies the checked ids into
 * m_chosenChannels and m_chosenParameters, which getCheckedList returns, and closes the dialog
 * only when neither is empty.
 */
#include "CChannelListDlg.h"

#include "ChannelSave.h"
#include "configure/ChannelCopy.h"
#include "widgets/CGroupHeading.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QPushButton>
#include <QScrollArea>

namespace
{

constexpr int ChannelColumns = 4;
constexpr int ParameterColumns = 2;
constexpr int ColumnWidth = 108;
constexpr int RowHeight = 32;

// One row for each box that setMenuType may build; boxes of the same page appear in this order.
// The texts are only marked for translation here and pass through tr when the box is made.
const struct {
    ADV_MENU_TYPE_E page;
    COPY_GROUP_E group;
    const char* name;
    const char* text;
} Parameters[] = {
    {ADV_MENU_IMAGE, COPY_IMAGE_ENHANCEMENT, "oEhanceChk",
     QT_TRANSLATE_NOOP("CChannelListDlg", "Image Enhancement")},
    {ADV_MENU_IMAGE, COPY_EXPOSURE, "oExpoChk", QT_TRANSLATE_NOOP("CChannelListDlg", "Exposure")},
    {ADV_MENU_IMAGE, COPY_LAMP, "oLampChk", QT_TRANSLATE_NOOP("CChannelListDlg", "Smart Illumination")},
    {ADV_MENU_IMAGE, COPY_WHITE_BALANCE, "oWhtChk", QT_TRANSLATE_NOOP("CChannelListDlg", "White Balance")},
    {ADV_MENU_ENCODING, COPY_MAIN_STREAM, "oMainChk", QT_TRANSLATE_NOOP("CChannelListDlg", "Main Stream")},
    {ADV_MENU_ENCODING, COPY_SUB_STREAM, "oSubChk", QT_TRANSLATE_NOOP("CChannelListDlg", "Sub Stream")},
    {ADV_MENU_OSD, COPY_OSD_STYLE, "osdStyleChk", QT_TRANSLATE_NOOP("CChannelListDlg", "OSD Style")},
    {ADV_MENU_MOTION, COPY_DETECTION_AREA, "oAreaChk",
     QT_TRANSLATE_NOOP("CChannelListDlg", "Detection Area")},
    {ADV_MENU_MOTION, COPY_SCHEDULE, "oPlanChk", QT_TRANSLATE_NOOP("CChannelListDlg", "Arming Schedule")},
};

using Boxes = QList<QPair<ULONG, QCheckBox*>>;

QGridLayout* makeGrid(QWidget* widget)
{
    auto* grid = new QGridLayout(widget);
    grid->setContentsMargins(0, 8, 0, 0);
    grid->setSpacing(0);
    grid->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    return grid;
}

// The columns of either grid share the same total width: 108 * 4 / 4 = 108 for a channel, 108 * 4
// / 2 = 216 for a parameter.
QCheckBox* addBox(Boxes& boxes, ULONG id, const QString& text, QGridLayout* grid, int columns)
{
    auto* box = new QCheckBox(text);
    box->setFixedHeight(RowHeight);
    // The last column leaves room for the scroll bar.
    if (boxes.size() % columns != columns - 1)
        box->setFixedWidth(ColumnWidth * ChannelColumns / columns);
    // The count so far gives the place: in four columns the sixth box finds 5 boxes and goes to
    // row 5 / 4 = 1, column 5 % 4 = 1.
    grid->addWidget(box, boxes.size() / columns, boxes.size() % columns);
    boxes.append({id, box});
    return box;
}

// A deleted widget leaves its layout by itself, and the emptied list makes addBox start again at
// row 0, column 0.
void removeBoxes(Boxes& boxes)
{
    while (!boxes.isEmpty())
        delete boxes.takeLast().second;
}

void checkEnabled(const Boxes& boxes, bool checked)
{
    for (const auto& entry : boxes) {
        // A disabled box keeps its mark, whether set or not.
        if (entry.second->isEnabled())
            entry.second->setChecked(checked);
    }
}

QList<ULONG> checkedIds(const Boxes& boxes)
{
    QList<ULONG> ids;
    for (const auto& [id, box] : boxes) {
        if (box->isChecked())
            ids.append(id);
    }
    return ids;
}

/// Lets the keyboard visit the boxes right after their "All".
void orderAfter(QWidget* previous, const Boxes& boxes)
{
    for (const auto& entry : boxes)
        QWidget::setTabOrder(std::exchange(previous, entry.second), entry.second);
}

} // namespace

CChannelListDlg::CChannelListDlg(QWidget* parent) : DialogEx(parent)
{
    setResizable(false);
    setFixedSize(480, 412);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    auto* body = new QVBoxLayout;
    body->setContentsMargins(FormGrid::SideMargin - 1, 12, FormGrid::SideMargin - 1, 8);
    layout->addLayout(body, 1);
    const auto addHeading = [body](const QString& text, const char* name) {
        auto* all = named<QCheckBox>(name);
        all->setText(tr("All"));
        all->setFixedWidth(ColumnWidth);
        auto* heading = new CGroupHeading(text);
        heading->addWidget(all, Qt::AlignRight);
        body->addWidget(heading);
        return all;
    };

    m_allParameters = addHeading(tr("Parameters"), "oParAllCheck");
    auto* parameters = new QWidget;
    m_parameterGrid = makeGrid(parameters);
    body->addWidget(parameters);
    body->addSpacing(12);
    m_allChannels = addHeading(tr("Channel"), "oChnAllCheck");
    auto* channels = named<QWidget>("oChannelList");
    m_channelGrid = makeGrid(channels);
    // The channel list takes the spare height and scrolls; the parameters come to four boxes at
    // most, on the image page.
    body->addWidget(makeScrollArea(channels), 1);

    QFrame* bar = makeButtonBar();
    QPushButton* save = makeButton("oSaveBtn", tr("Save"));
    save->setDefault(true);
    static_cast<QHBoxLayout*>(bar->layout())->addWidget(save, 0, Qt::AlignRight);
    layout->addWidget(bar);

    connect(m_allParameters, &QCheckBox::clicked, this, &CChannelListDlg::onParAllCheckChanged);
    connect(m_allChannels, &QCheckBox::clicked, this, &CChannelListDlg::onChnAllCheckChanged);
    connect(save, &QPushButton::clicked, this, &CChannelListDlg::on_oSaveBtn_clicked);
}

// Without a sub stream the encoding page offers Main Stream alone. A type that has no row in
// Parameters leaves the grid empty, and Save then can't close the dialog.
void CChannelListDlg::setMenuType(ULONG menuType, int hasSubStream)
{
    removeBoxes(m_parameters);
    for (const auto& parameter : Parameters) {
        if (ULONG(parameter.page) != menuType || (parameter.group == COPY_SUB_STREAM && !hasSubStream))
            continue;
        QCheckBox* box =
            addBox(m_parameters, parameter.group, tr(parameter.text), m_parameterGrid, ParameterColumns);
        box->setObjectName(parameter.name);
        connect(box, &QCheckBox::clicked, this, &CChannelListDlg::onParametersClicked);
    }
    orderAfter(m_allParameters, m_parameters);
}

void CChannelListDlg::enableOnly(const QList<ULONG>& groups)
{
    for (const auto& [group, box] : qAsConst(m_parameters))
        box->setEnabled(groups.contains(group));
}

void CChannelListDlg::setChannelList(const QList<CChannelBean>& channels)
{
    removeBoxes(m_channels);
    // The new boxes start unchecked, so the running count starts at 0 with them.
    m_checkedChannelNum = 0;
    for (const CChannelBean& channel : channels) {
        QCheckBox* box = addBox(m_channels, ULONG(channel.m_lChannelId),
                                tr("Channel %1").arg(channel.m_lChannelId), m_channelGrid, ChannelColumns);
        connect(box, &QCheckBox::clicked, this, &CChannelListDlg::onCellStateChanged);
    }
    orderAfter(m_allChannels, m_channels);
}

void CChannelListDlg::disableChannel(int channelId)
{
    for (const auto& [id, box] : qAsConst(m_channels)) {
        if (id == ULONG(channelId)) {
            box->setEnabled(false);
            return;
        }
    }
}

// Gives what was checked when Save was last pressed, not the present marks; both lists are empty
// before that. A refused Save stores its lists too, so they count only once the dialog is
// accepted.
void CChannelListDlg::getCheckedList(QList<ULONG>& channels, QList<ULONG>& parameters) const
{
    channels = m_chosenChannels;
    parameters = m_chosenParameters;
}

void CChannelListDlg::onChnAllCheckChanged()
{
    checkEnabled(m_channels, m_allChannels->isChecked());
    m_checkedChannelNum = m_allChannels->isChecked() ? m_channels.size() : 0;
}

void CChannelListDlg::onCellStateChanged(bool checked)
{
    m_checkedChannelNum += checked ? 1 : -1;
    // Unchecking a single box clears "All" without touching the rest.
    m_allChannels->setChecked(checked && m_checkedChannelNum == m_channels.size());
}

void CChannelListDlg::onParAllCheckChanged()
{
    checkEnabled(m_parameters, m_allParameters->isChecked());
}

void CChannelListDlg::onParametersClicked()
{
    // Disabled boxes don't hold "All" back: with White Balance disabled, the other three image
    // boxes are enough to check it.
    m_allParameters->setChecked(
        std::all_of(m_parameters.cbegin(), m_parameters.cend(), [](const auto& entry) {
            return entry.second->isChecked() || !entry.second->isEnabled();
        }));
}

void CChannelListDlg::on_oSaveBtn_clicked()
{
    // Channels are looked at first, so with both lists empty only that message shows. The dialog
    // stays open after either.
    m_chosenChannels = checkedIds(m_channels);
    m_chosenParameters = checkedIds(m_parameters);
    if (m_chosenChannels.isEmpty())
        showMessage(this, CMsgDlg::Note, tr("Please select channel(s)."));
    else if (m_chosenParameters.isEmpty())
        showMessage(this, CMsgDlg::Note, tr("Please select parameter(s)."));
    else
        accept();
}

#include "moc_CChannelListDlg.cpp"
