#include "CFilterColumn.h"

#include "base/Common.h"
#include "model/Records.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QSettings>

#include <algorithm>

namespace
{
struct Column {
    const char* key; ///< in the group "ListItems"
    const char* text;
    const char* boxName;
    bool CUICustomMadeBean::*shown;
};
const std::array<Column, 6> Columns{{
    {"ShowVersion", QT_TRANSLATE_NOOP("CFilterColumn", "Version"), "oVersionCbtn",
     &CUICustomMadeBean::m_bShowVersion},
    {"ShowMAC", QT_TRANSLATE_NOOP("CFilterColumn", "MAC"), "oMacCbtn", &CUICustomMadeBean::m_bShowMac},
    {"ShowSerialNo", QT_TRANSLATE_NOOP("CFilterColumn", "Serial No."), "oSerialCbtn",
     &CUICustomMadeBean::m_bShowSerialNo},
    {"ShowSubnetMask", QT_TRANSLATE_NOOP("CFilterColumn", "Subnet Mask"), "oSubnetCbtn",
     &CUICustomMadeBean::m_bShowSubnetMask},
    {"ShowGateway", QT_TRANSLATE_NOOP("CFilterColumn", "Gateway"), "oGatewayCbtn",
     &CUICustomMadeBean::m_bShowGateway},
    {"ShowPort", QT_TRANSLATE_NOOP("CFilterColumn", "Port"), "oPortCbtn", &CUICustomMadeBean::m_bShowPort},
}};
} // namespace

CFilterColumn::CFilterColumn(QWidget* parent) : QWidget(parent)
{
    auto* frame = new QFrame(this);
    frame->setObjectName("oFilterColumnFrame");
    auto* outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(frame);

    auto* title = new QLabel(tr("Select field(s) to display"), frame);
    title->setObjectName("oFilterTextLbl");
    title->setFixedHeight(40);
    auto* grid = new QGridLayout;
    grid->setContentsMargins(16, 10, 16, 10);
    grid->setVerticalSpacing(6);
    auto* inner = new QVBoxLayout(frame);
    inner->setContentsMargins(0, 0, 0, 0);
    inner->setSpacing(0);
    inner->addWidget(title);
    inner->addLayout(grid);
    inner->addStretch();
    m_allBox = new QCheckBox(tr("All"), frame);
    m_allBox->setObjectName("oAllCbtn");
    m_allBox->setMinimumHeight(25);
    grid->addWidget(m_allBox, 0, 0);
    connect(m_allBox, &QCheckBox::clicked, this, &CFilterColumn::slotAllBtnClicked);
    for (int i = 0; i < int(Columns.size()); ++i) {
        m_boxes[i] = new QCheckBox(tr(Columns[i].text), frame);
        m_boxes[i]->setObjectName(Columns[i].boxName);
        m_boxes[i]->setMinimumHeight(25);
        grid->addWidget(m_boxes[i], 1 + i / 3, i % 3);
        connect(m_boxes[i], &QCheckBox::clicked, this, &CFilterColumn::slotFilterColumns);
    }
    ensurePolished();
    setFixedSize(qMax(358, sizeHint().width()), 158);
    loadColumnCfg();
}

void CFilterColumn::loadColumnCfg()
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup("ListItems");
    if (!settings.value(Columns.front().key).toString().isEmpty()) {
        for (int i = 0; i < int(Columns.size()); ++i)
            m_boxes[i]->setChecked(settings.value(Columns[i].key).toBool());
    }
    showWhetherAll();
}

void CFilterColumn::getColumnCfg(CUICustomMadeBean& choice) const
{
    for (int i = 0; i < int(Columns.size()); ++i)
        choice.*Columns[i].shown = m_boxes[i]->isChecked();
}

void CFilterColumn::leaveEvent(QEvent* event)
{
    QWidget::leaveEvent(event);
    emit sigUpdateFilterColumns();
    hide();
}

void CFilterColumn::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    m_allBox->setFocus();
}

void CFilterColumn::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Escape) {
        QWidget::keyPressEvent(event);
        return;
    }
    emit sigUpdateFilterColumns();
    hide();
}

void CFilterColumn::slotAllBtnClicked()
{
    for (QCheckBox* box : m_boxes)
        box->setChecked(m_allBox->isChecked());
    slotFilterColumns();
}

void CFilterColumn::slotFilterColumns()
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup("ListItems");
    for (int i = 0; i < int(Columns.size()); ++i)
        settings.setValue(Columns[i].key, m_boxes[i]->isChecked());
    showWhetherAll();
}

void CFilterColumn::showWhetherAll()
{
    m_allBox->setChecked(
        std::all_of(m_boxes.cbegin(), m_boxes.cend(), [](const QCheckBox* box) { return box->isChecked(); }));
}

#include "moc_CFilterColumn.cpp"
