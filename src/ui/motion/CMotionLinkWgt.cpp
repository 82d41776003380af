/*
 * Shows three separate lists side by side in one table, so the cells of a row have nothing to do
 * with each other. setLinkCfg makes a check box for each entry and keeps the ids by row;
 * getLinkCfg finds the boxes again by the same row numbers. It therefore needs a setLinkCfg before
 * it: in an empty table everything counts as unchecked.
 */
#include "CMotionLinkWgt.h"

#include "configure/MotionLinkage.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QHeaderView>
#include <QTableWidget>

// An id holds the source and the output's number in one value. With OutputsPerSource above 3, an
// id of 2 * OutputsPerSource + 3 reads "D2->3", and a plain 3, whose source is 0, reads "A->3".
static QString outputText(int id)
{
    const int source = id / MotionLinkage::OutputsPerSource;
    return source < 1 ? QStringLiteral("A->%1").arg(id)
                      : QStringLiteral("D%1->%2").arg(source).arg(id % MotionLinkage::OutputsPerSource);
}

CMotionLinkWgt::CMotionLinkWgt(QWidget* parent) : QWidget(parent), m_table(new QTableWidget(0, ColumnCount))
{
    constexpr int rowHeight = 36;
    m_table->setObjectName("oTableWidget");
    m_table->setHorizontalHeaderLabels({tr("Conventional Linkage"), tr("Alarm Output"), tr("Recording")});
    m_table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_table->setSelectionMode(QAbstractItemView::NoSelection);
    m_table->setShowGrid(false);
    // Tab is to move between the check boxes, not between the cells.
    m_table->setTabKeyNavigation(false);
    m_table->verticalHeader()->hide();
    m_table->verticalHeader()->setDefaultSectionSize(rowHeight);

    QHeaderView* header = m_table->horizontalHeader();
    header->setObjectName("oPlanHeader");
    header->setFixedHeight(rowHeight);
    header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    header->setSectionsClickable(false);
    header->setSectionResizeMode(QHeaderView::Stretch);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_table);
}

void CMotionLinkWgt::setLinkCfg(const CUIDeviceBean& dev, const KAVRIX_MOTION_LINKAGE_S& linkage)
{
    m_cameras = MotionLinkage::listCameras(dev);
    m_outputs = MotionLinkage::listAlarmOutputs(dev);
    // Going through 0 removes the old boxes; otherwise a shorter list would leave some of them
    // behind.
    m_table->setRowCount(0);
    // Buzzer and email need two rows even without outputs or cameras; 5 outputs and 8 cameras give
    // 8.
    m_table->setRowCount(std::max({2, m_outputs.size(), m_cameras.size()}));

    // The boxes take the table's place among the Tab stops, which it can hand on only while it is one itself.
    m_table->setFocusPolicy(Qt::TabFocus);
    // The chain starts over here, since the last box of an earlier load went with its row.
    m_lastBox = m_table;
    addBox(0, Conventional, tr("Buzzer"), linkage.buzzer);
    addBox(1, Conventional, tr("Email"), linkage.email);
    const QList<int> outputs = MotionLinkage::linkedOutputs(linkage);
    for (int row = 0; row < m_outputs.size(); ++row)
        addBox(row, AlarmOutput, outputText(m_outputs[row]), outputs.contains(m_outputs[row]));
    const QList<int> cameras = MotionLinkage::linkedCameras(linkage);
    for (int row = 0; row < m_cameras.size(); ++row)
        addBox(row, Recording, QStringLiteral("D%1").arg(m_cameras[row]), cameras.contains(m_cameras[row]));
    m_table->setFocusPolicy(Qt::NoFocus);
}

void CMotionLinkWgt::getLinkCfg(KAVRIX_MOTION_LINKAGE_S* linkage) const
{
    linkage->buzzer = isChecked(0, Conventional);
    linkage->email = isChecked(1, Conventional);
    // Both the shown and the checked ids are passed on, so an unchecked entry can be told from one
    // without a box.
    MotionLinkage::linkOutputs(*linkage, m_outputs, checkedOf(m_outputs, AlarmOutput));
    MotionLinkage::linkCameras(*linkage, m_cameras, checkedOf(m_cameras, Recording));
}

void CMotionLinkWgt::addBox(int row, Column column, const QString& text, bool checked)
{
    auto* box = new QCheckBox(text);
    box->setChecked(checked);
    m_table->setCellWidget(row, column, box);
    // The previous box is linked to the new one, which then becomes the last. This follows
    // setCellWidget because setTabOrder needs both in the same window.
    setTabOrder(std::exchange(m_lastBox, box), box);
}

bool CMotionLinkWgt::isChecked(int row, Column column) const
{
    const auto* box = qobject_cast<QCheckBox*>(m_table->cellWidget(row, column));
    // Below the end of a shorter list the cell has no widget; the cast then gives null, which
    // counts as unchecked.
    return box && box->isChecked();
}

QList<int> CMotionLinkWgt::checkedOf(const QList<int>& ids, Column column) const
{
    QList<int> checked;
    for (int row = 0; row < ids.size(); ++row) {
        if (isChecked(row, column))
            checked.append(ids[row]);
    }
    return checked;
}

#include "moc_CMotionLinkWgt.cpp"
