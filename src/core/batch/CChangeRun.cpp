#include "CChangeRun.h"

CChangeRun::CChangeRun(CBatchRunner& runner, Step step) : m_runner(runner), m_step(std::move(step))
{
    onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) { takeLogin(dev); };
    onAnswer = [this](DeviceBatch&, CUIDeviceBean& dev, bool succeeded) { takeAnswer(dev, succeeded); };
    onEnd = [this](DeviceBatch&) { end(); };
}

void CChangeRun::start(const QList<CUIDeviceBean>& devices)
{
    if (devices.isEmpty())
        end();
    else
        m_runner.start(shared_from_this(), devices);
}

void CChangeRun::takeLogin(CUIDeviceBean& dev)
{
    if (!dev.m_lpUserID || isCancelled()) {
        finish(dev, dev.m_lpUserID ? NothingSent : NoLogin);
        return;
    }
    const qint64 id = dev.m_lDevId;
    m_working[id].record = dev;
    const int requests = qMax(0, m_step(dev));
    m_working[id].requests = requests;
    finishIfAnswered(id);
}

void CChangeRun::takeAnswer(const CUIDeviceBean& dev, bool succeeded)
{
    const auto device = m_working.find(dev.m_lDevId);
    if (device == m_working.end())
        return;
    device->record = dev;
    device->failed |= !succeeded;
    ++device->answers;
    finishIfAnswered(dev.m_lDevId);
}

void CChangeRun::finishIfAnswered(qint64 id)
{
    const Device& working = m_working[id];
    if (working.requests < 0 || working.answers < working.requests)
        return;
    Device device = m_working.take(id);
    finish(device.record, device.requests == 0 ? NothingSent : device.failed ? Failed : Succeeded);
}

void CChangeRun::finish(CUIDeviceBean& dev, Outcome outcome)
{
    if (outcome == Succeeded)
        ++m_succeeded;
    if (onDeviceDone && !isAbandoned())
        onDeviceDone(dev, outcome);
    m_runner.finish(dev);
}

void CChangeRun::end()
{
    if (onDone)
        onDone({m_succeeded, total - m_succeeded});
}
