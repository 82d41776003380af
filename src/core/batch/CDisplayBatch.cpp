#include "CDisplayBatch.h"

#include "CBatchRunner.h"
#include "configure/CCfgCenterThread.h"
#include "configure/DisplayControl.h"

CDisplayBatch::CDisplayBatch(const CBatchRunner& runner, CCfgCenterThread* engine) : m_runner(runner)
{
    m_silence.setInterval(120000);
    connect(&m_silence, &QTimer::timeout, this, &CDisplayBatch::giveUp);
    connect(this, &CDisplayBatch::sigGetAduCfgInfo, engine, &CCfgCenterThread::slotReadyModifyXWCfg);
}

void CDisplayBatch::start(QList<CUIDeviceBean> devices)
{
    stop();
    m_runner.bringUpToDate(devices);
    const void* const round = &m_rounds.emplace_back();
    for (CUIDeviceBean& dev : devices) {
        dev.m_enDevTask = DEV_TASK_DISPLAY_CONTROL;
        dev.m_asker = round;
        m_waiting.insert(dev.m_lDevId, dev);
    }
    m_silence.start();
    emit sigGetAduCfgInfo(devices);
}

void CDisplayBatch::stop()
{
    m_silence.stop();
    m_waiting.clear();
    m_lstXWResult.clear();
}

void CDisplayBatch::onXWResult(const CUIDeviceBean& dev)
{
    const auto waiting = m_waiting.find(dev.m_lDevId);
    if (waiting == m_waiting.end() || waiting->m_asker != dev.m_asker)
        return;
    m_waiting.erase(waiting);
    m_lstXWResult.append(dev);
    m_silence.start();
    emit sigAnswer(dev);
    if (!m_waiting.isEmpty())
        return;
    m_silence.stop();
    emit sigFinished(std::exchange(m_lstXWResult, {}));
}

void CDisplayBatch::giveUp()
{
    for (CUIDeviceBean dev : m_waiting.values()) {
        dev.m_enOperateStatus = dev.m_nXWCfgAction == DISPLAY_REFRESH ? OPERATE_STATUS_LOGIN_FAILED
                                                                      : OPERATE_STATUS_OPERATE_FAILED;
        emit sigUpdateDevState(dev);
        onXWResult(dev);
    }
}

#include "moc_CDisplayBatch.cpp"
