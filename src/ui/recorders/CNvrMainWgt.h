#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>
#include <QWidget>

class QTreeWidget;

/// Shows the recorders of the device list with their channels.
class CNvrMainWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CNvrMainWgt(QWidget* parent = nullptr);

    /// Adds the recorders among the devices, or brings them up to date.
    void SetDevMap(const QMap<qint64, CUIDeviceBean>& devices);

private:
    QTreeWidget* m_tree;
    QMap<qint64, CUIDeviceBean> m_recorders;
};
