/*
 * Lists recorders in a tree, with their channels as children. Each call merges the recorders it is
 * given into a map by device id, then builds the tree anew from that map.
 */
#include "CNvrMainWgt.h"

#include <QHeaderView>
#include <QTreeWidget>
#include <QVBoxLayout>

CNvrMainWgt::CNvrMainWgt(QWidget* parent) : QWidget(parent), m_tree(new QTreeWidget(this))
{
    m_tree->setHeaderLabels({tr("Device Name"), tr("IP"), tr("Model")});
    m_tree->header()->setDefaultSectionSize(240);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_tree);
}

void CNvrMainWgt::SetDevMap(const QMap<qint64, CUIDeviceBean>& devices)
{
    // A known id is overwritten. Recorders absent from this call stay in the map and in the tree.
    for (const CUIDeviceBean& dev : devices) {
        if (isRecorder(dev.m_lDevType))
            m_recorders.insert(dev.m_lDevId, dev);
    }

    m_tree->clear();
    for (const CUIDeviceBean& dev : qAsConst(m_recorders)) {
        auto* recorder = new QTreeWidgetItem(m_tree, {dev.m_strDevName, dev.m_strIp, dev.m_strModel});
        for (const CUIDeviceBean& channel : dev.m_lstChannel)
            new QTreeWidgetItem(recorder, {channel.m_strDevName, channel.m_strIp, channel.m_strModel});
    }
}

#include "moc_CNvrMainWgt.cpp"
