#include "CSettingsSession.h"

/// The batch of the dialog's own device. It outlives the session when answers are still to come.
struct CSettingsSession::KeptLogin : DeviceBatch {
    CSettingsSession* session = nullptr;
    CUIDeviceBean dev;
    int unanswered = 0;
    bool requested = false; ///< something was sent since the last save ended
    bool failed = false;
};

CSettingsSession::CSettingsSession(CBatchRunner& runner, const QList<CUIDeviceBean>& devices)
    : m_runner(runner), m_devices(devices), m_kept(std::make_shared<KeptLogin>())
{
    // The login manager would end a login that a record brings along.
    for (CUIDeviceBean& dev : m_devices)
        dev.m_lpUserID = nullptr;
    m_kept->session = this;
    m_kept->onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) { takeLogin(dev); };
    m_kept->onAnswer = [&runner](DeviceBatch& batch, CUIDeviceBean& answer, bool succeeded) {
        auto& kept = static_cast<KeptLogin&>(batch);
        kept.dev = answer;
        kept.failed |= !succeeded;
        kept.unanswered = qMax(0, kept.unanswered - 1);
        if (kept.session && succeeded)
            kept.session->remember(answer);
        if (kept.session)
            kept.session->endSaveIfAnswered();
        else if (kept.unanswered == 0)
            runner.finish(kept.dev);
    };
}

CSettingsSession::~CSettingsSession()
{
    m_kept->session = nullptr;
    for (const BatchPtr& run : qAsConst(m_runs))
        m_runner.abandon(run);
    m_runner.abandon(m_kept);
    if (m_kept->dev.m_asker && m_kept->unanswered == 0)
        m_runner.finish(m_kept->dev);
}

void CSettingsSession::open()
{
    if (m_devices.isEmpty())
        emit sigNobodyLoggedIn();
    else
        m_runner.start(m_kept, {m_devices.first()});
}

const CUIDeviceBean& CSettingsSession::device() const
{
    return m_kept->dev;
}

void CSettingsSession::takeLogin(CUIDeviceBean& dev)
{
    if (dev.m_lpUserID) {
        m_kept->dev = dev;
        emit sigOpened(dev);
        return;
    }
    m_devices.removeFirst();
    ++m_skipped;
    emit sigLoginFailed(dev);
    m_runner.finish(dev);
    open();
}

/// The next save starts from the name, address and port that this one has given, and so does its result.
void CSettingsSession::remember(const CUIDeviceBean& answer)
{
    for (CUIDeviceBean& dev : m_devices) {
        if (dev.m_lDevId == answer.m_lDevId) {
            dev.m_strDevName = answer.m_strDevName;
            dev.m_strIp = answer.m_strIp;
            dev.m_nPort = answer.m_nPort;
        }
    }
}

void CSettingsSession::countRequest(const CUIDeviceBean& dev)
{
    if (dev.m_asker != m_kept->asker()) {
        ++m_replayRequests;
        return;
    }
    if (m_kept->unanswered == 0 && !m_saving)
        m_kept->failed = false;
    m_kept->requested = true;
    ++m_kept->unanswered;
}

void CSettingsSession::save(const std::function<void(CUIDeviceBean& dev)>& replay, Scope scope)
{
    m_saving = true;
    m_savesOwnDevice |= scope == OtherDevices;
    const auto run = std::make_shared<CChangeRun>(m_runner, [this, replay](CUIDeviceBean& dev) {
        m_replayRequests = 0;
        replay(dev);
        return m_replayRequests;
    });
    run->onDeviceDone = [this](CUIDeviceBean& dev, CChangeRun::Outcome outcome) {
        if (outcome == CChangeRun::NoLogin)
            emit sigLoginFailed(dev);
        else if (outcome == CChangeRun::Succeeded)
            remember(dev);
    };
    run->onDone = [this, self = run.get()](const ChangeTally& tally) {
        m_tally.succeeded += tally.succeeded;
        m_tally.failed += tally.failed;
        m_runs.removeOne(self->shared_from_this());
        endSaveIfAnswered();
    };
    m_runs.append(run);
    run->start(scope == AllDevices ? m_devices : m_devices.mid(1));
}

void CSettingsSession::endSaveIfAnswered()
{
    if (!m_saving || m_kept->unanswered > 0 || !m_runs.isEmpty())
        return;
    ChangeTally tally = std::exchange(m_tally, {});
    if (m_savesOwnDevice) {
        ++(m_kept->requested && !m_kept->failed ? tally.succeeded : tally.failed);
        tally.failed += m_skipped;
    }
    m_saving = m_savesOwnDevice = m_kept->requested = false;
    m_runner.whenStored(this, [this, tally] { emit sigSaved(tally); });
}

#include "moc_CSettingsSession.cpp"
