#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QWidget>

/// The device configuration centre: the page that configures many devices of the list in one go.
class CDevCfgMainWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CDevCfgMainWgt(QWidget* parent = nullptr);

    /// The device list page's filtered list, which outlives this page.
    void setDevList(QList<CUIDeviceBean>* devices);
    void updateColumn(const CUICustomMadeBean& choice);

signals:
    void sigToDevManager();
    void sigCfgFinish();
    void sigRelationMdfIpSuccess(CBatchEditNetAddrBean& row);
    void sigUpdateDevState(const CUIDeviceBean& dev);
    void sigUpdateColumn(CUICustomMadeBean& choice);

public slots:
    void slotClearCheckList();
};
