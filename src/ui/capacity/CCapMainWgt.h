#pragma once

#include "CUIChanBean.h"
#include "model/CUIDeviceBean.h"

#include <QList>
#include <QWidget>

#include <memory>

class CVTTableModel;

/// Collects the cameras of the device list whose recordings are to be planned.
class CCapMainWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CCapMainWgt(QWidget* parent = nullptr);
    ~CCapMainWgt() override;

    /// Offers the cameras among the devices.
    void setDevList(QList<CUIDeviceBean>& devices);

signals:
    /// Asks for setDevList().
    void sigGetDevList();
    /// Asks to log these devices in; the kind comes back with them.
    void sigloginCap(QList<CUIDeviceBean>& devices, ULONG kind);
    /// A device whose channels are known now.
    void sendResult(CUIDeviceBean& dev);

public slots:
    void onsigloginResultCapslot(QList<CUIDeviceBean>& devices);
    void slotUpdateDev(CUIDeviceBean& dev);

private:
    void slotAddClicked();

    QList<CUIDeviceBean> m_cameras;
    QList<CUIChanBean> m_channels;
    std::unique_ptr<CVTTableModel> m_cameraModel;
    std::unique_ptr<CVTTableModel> m_channelModel;
};

/// Makes the tables of this page known to CTableModelFactory.
void registerCapacityModels();
