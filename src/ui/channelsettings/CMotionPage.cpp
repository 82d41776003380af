#include "CMotionPage.h"

#include "CAdvCfgDlg.h"
#include "configure/ChannelCopy.h"
#include "motion/CAdvMotionDetWgt.h"
#include "video/CVideoWidget.h"

CMotionPage::CMotionPage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_MOTION, PerChannel | SaveButton),
      m_widget(new CAdvMotionDetWgt(dialog))
{
    connect(m_widget, &CAdvMotionDetWgt::sigAreaUIChanged, this, [this] {
        if (isFilled())
            save();
    });
}

QWidget* CMotionPage::widget() const
{
    return m_widget;
}

void CMotionPage::onShown()
{
    emit m_widget->sigEventTypeChange(CVideoWidget::MotionEvents);
}

ChannelRead CMotionPage::read(const CUIDeviceBean& dev)
{
    return m_settings.readMotionCfg(dev);
}

void CMotionPage::setPageEnabled(bool enabled)
{
    m_widget->setPageEnabled(enabled);
}

bool CMotionPage::startPlay(const CUIDeviceBean& dev)
{
    return m_widget->startPlay(dev);
}

void CMotionPage::stopPlay()
{
    m_widget->stopPlay();
}

void CMotionPage::fill(const CUIDeviceBean& dev)
{
    m_isRecorder = isRecorder(dev.m_lDevType);
    const MotionRecords& read = m_settings.motion;
    m_widget->setMotionCfg(dev.m_lDevType, read.mode, read.areas, read.grid, read.interval, read.schedule,
                           read.linkage);
}

std::shared_ptr<MotionRecords> CMotionPage::collect() const
{
    const auto records = std::make_shared<MotionRecords>();
    m_widget->getMotionCfg(records->mode, records->areas, records->grid, records->interval, records->schedule,
                           records->linkage);
    return records;
}

void CMotionPage::save()
{
    const auto write = [this, records = collect(), ofRecorder = m_isRecorder](CUIDeviceBean& dev) {
        // The records that a device of the other kind takes were never read.
        if (isRecorder(dev.m_lDevType) != ofRecorder)
            return;
        if (ofRecorder)
            emit m_dialog->sigSetNVRMotionCfg(&records->grid, &records->schedule, &records->linkage, dev);
        else
            emit m_dialog->sigSetIPCMotionCfg(&records->mode, &records->areas, &records->grid,
                                              &records->interval, &records->schedule, dev);
    };
    emit sigSave({type(), write});
}

std::shared_ptr<MotionRecords> CMotionPage::collectForCopy() const
{
    const auto records = collect();
    // A recorder's page shows the grid whatever its mode says, and its areas were never read.
    if (m_isRecorder)
        records->mode.mode = CVideoWidget::GridMode;
    return records;
}

QList<ULONG> CMotionPage::copyGroups() const
{
    if (collectForCopy()->mode.mode > CVideoWidget::GridMode)
        return {COPY_SCHEDULE};
    return {COPY_DETECTION_AREA, COPY_SCHEDULE};
}

CopyRecords CMotionPage::collectCopy(const QList<ULONG>& groups)
{
    const auto records = collectForCopy();
    const auto part = [&records](void* record) { return std::shared_ptr<void>(records, record); };
    CopyRecords copy;
    copy.motionMode = part(&records->mode);
    if (groups.contains(COPY_DETECTION_AREA))
        copy.groups.insert(COPY_DETECTION_AREA, records->mode.mode == CVideoWidget::AreaMode
                                                    ? part(&records->areas)
                                                    : part(&records->grid));
    if (groups.contains(COPY_SCHEDULE))
        copy.groups.insert(COPY_SCHEDULE, part(&records->schedule));
    return copy;
}
