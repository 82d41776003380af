/*
 * Presents a list of channels as table rows. Column 0 and every role but CellTextRole go to
 * CVTTableModel, while columns 1 to 3 are read from the list at each call.
 */
#include "CCapTableModel.h"

CCapTableModel::CCapTableModel(QTableView* view, QList<CUIChanBean>* channels, QObject* parent)
    : CVTTableModel(view, parent), m_channels(channels)
{
    setRows(channels, &CUIChanBean::m_lChanId);
    setIpColumn(2);
    initHeaderLabels();
}

int CCapTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : m_headerLabels.size();
}

QVariant CCapTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.column() == 0 || role != CellTextRole)
        return CVTTableModel::data(index, role);
    // The row number is the position in the list: row 2 shows the third channel.
    const CUIChanBean& channel = m_channels->at(index.row());
    return index.column() == 1   ? channel.m_strName
           : index.column() == 2 ? channel.m_strIp
                                 : channel.m_strModel;
}

void CCapTableModel::initHeaderLabels()
{
    m_headerLabels = QStringList{"√", tr("Channel Name"), tr("IP"), tr("Model")};
}

#include "moc_CCapTableModel.cpp"
