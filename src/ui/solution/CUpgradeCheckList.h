#pragma once

#include "solution/DeviceTree.h"

#include <QWidget>

#include <functional>

class CSolutionDevTableView;
class QLabel;
class QLineEdit;
class WaitWidget;

/// The devices and channels that a solution can upgrade, to be searched and checked: the second step of the
/// wizard, and the content of "Check for Updates".
class CUpgradeCheckList : public QWidget
{
    Q_OBJECT

public:
    explicit CUpgradeCheckList(QWidget* parent = nullptr);

    /// Starts afresh, without checks and keyword.
    void setDevChnMap(const DeviceTree& tree);
    /// Shows how the devices and channels are by now.
    void updateStatus(const std::function<qint64(const CUIDeviceBean&)>& statusOf);
    QList<CUIDeviceBean> getCheckedDevList() const;
    /// The recorders and platforms above these rows.
    QList<CUIDeviceBean> getParentDevList(const QList<CUIDeviceBean>& rows) const;
    /// Covers the list while recorders are asked for their channels.
    void setWaiting(bool waiting);

protected:
    void focusInEvent(QFocusEvent* event) override;

private:
    DeviceTree m_tree;
    QLabel* m_count;
    QLineEdit* m_search;
    CSolutionDevTableView* m_table;
    WaitWidget* m_pWaitWidget;
};
