/*
 * Lets the user pick cameras from a found list and collect them in a second one. Search only emits
 * a signal; the answer arrives through setDevList(), and later changes to a device through
 * slotUpdateDev(). Add copies the checked cameras into m_channels. Both tables work on lists kept
 * by the widget, whose addresses their models and delegates are given.
 */
#include "CCapMainWgt.h"

#include "CCapTableModel.h"
#include "CCapWgtTableModel.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"

#include <QHeaderView>
#include <QPushButton>
#include <QTableView>
#include <QVBoxLayout>

namespace
{
// The list has to outlive the table's use of it, since model and delegate get its address. A view
// doesn't own its model, so the caller must keep the returned pointer; the delegate belongs to the
// table.
template <class Row>
std::unique_ptr<CVTTableModel> showRows(QTableView* table, QList<Row>* rows)
{
    std::unique_ptr<CVTTableModel> model(
        CTableModelFactory::getInstance()->createTableModel(TABLE_CAPACITY, table, rows));
    table->setModel(model.get());
    table->setItemDelegate(new CVTNoFocusDelegate(table, rows, TABLE_CAPACITY, table));
    table->horizontalHeader()->setDefaultSectionSize(240);
    // Set after the default width, so that only the first column is narrow.
    table->setColumnWidth(0, 30);
    table->setSelectionBehavior(QAbstractItemView::SelectRows);
    table->setShowGrid(false);
    table->verticalHeader()->hide();
    table->verticalHeader()->setDefaultSectionSize(48);
    table->horizontalHeader()->setStretchLastSection(true);
    table->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    return model;
}
} // namespace

// Has to run before a CCapMainWgt is built, because its constructor asks the factory for both
// models. They share one table number and differ in their row type.
void registerCapacityModels()
{
    CTableModelFactory::getInstance()->registerModel<CCapWgtTableModel, CUIDeviceBean>(TABLE_CAPACITY);
    CTableModelFactory::getInstance()->registerModel<CCapTableModel, CUIChanBean>(TABLE_CAPACITY);
}

CCapMainWgt::CCapMainWgt(QWidget* parent) : QWidget(parent)
{
    auto* search = new QPushButton(tr("Search"), this);
    search->setObjectName("SearchBtn");
    auto* add = new QPushButton(tr("Add"), this);
    auto* cameras = new QTableView(this);
    auto* channels = new QTableView(this);
    m_cameraModel = showRows(cameras, &m_cameras);
    m_channelModel = showRows(channels, &m_channels);

    auto* buttons = new QHBoxLayout;
    buttons->addWidget(search);
    buttons->addWidget(add);
    buttons->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(buttons);
    layout->addWidget(cameras);
    layout->addWidget(channels);

    connect(search, &QPushButton::clicked, this, &CCapMainWgt::sigGetDevList);
    connect(add, &QPushButton::clicked, this, &CCapMainWgt::slotAddClicked);
}

CCapMainWgt::~CCapMainWgt() = default;

void CCapMainWgt::setDevList(QList<CUIDeviceBean>& devices)
{
    m_cameras.clear();
    for (const CUIDeviceBean& dev : devices) {
        // Relies on the camera types being consecutive; devices of other types are dropped.
        if (dev.m_lDevType >= DT_IPC_1 && dev.m_lDevType <= DT_IPC_3)
            m_cameras.append(dev);
    }
    // Checks are looked up by device number, so those of the previous list must not carry over to
    // the new one.
    m_cameraModel->clearChecked();
}

void CCapMainWgt::slotAddClicked()
{
    for (const CUIDeviceBean& dev : qAsConst(m_cameras)) {
        // An added row takes the device's number as its channel number, which is what is compared
        // here. With 5 and 7 checked and 5 already listed, only 7 is added, and a second click
        // adds nothing.
        const bool isListed =
            std::any_of(m_channels.cbegin(), m_channels.cend(),
                        [&](const CUIChanBean& channel) { return channel.m_lChanId == dev.m_lDevId; });
        if (m_cameraModel->isChecked(dev.m_lDevId) && !isListed)
            m_channels.append({dev.m_lDevId, dev.m_strDevName, dev.m_strIp, dev.m_strModel});
    }
    m_channelModel->clearChecked();
}

void CCapMainWgt::onsigloginResultCapslot(QList<CUIDeviceBean>& devices)
{
    for (CUIDeviceBean& dev : devices)
        slotUpdateDev(dev);
}

// Replaces the whole entry of a camera with the same number. A device that isn't listed is
// ignored, and rows in m_channels aren't touched.
void CCapMainWgt::slotUpdateDev(CUIDeviceBean& dev)
{
    for (CUIDeviceBean& camera : m_cameras) {
        if (camera.m_lDevId == dev.m_lDevId)
            camera = dev;
    }
}

#include "moc_CCapMainWgt.cpp"
