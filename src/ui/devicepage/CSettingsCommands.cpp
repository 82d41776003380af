#include "CSettingsCommands.h"

#include "CPageOverlay.h"
#include "CRowCommands.h"
#include "basicsettings/CBasicCfgDlg.h"
#include "batch/CSettingsSession.h"
#include "configure/CCfgCenterThread.h"

#include <QTimer>

#include <tuple>

using Engine = CCfgCenterThread;

static bool hasBasicSettings(qint64 type)
{
    return (isFrontEnd(type) && type != DT_INDOOR_STATION_6) || isRecorder(type);
}

CSettingsCommands::CSettingsCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine,
                                     CPageOverlay& overlay, CRowCommands& rowCommands)
    : m_page(page), m_batches(batches), m_engine(engine), m_overlay(overlay), m_rowCommands(rowCommands)
{
}

CSettingsCommands::~CSettingsCommands()
{
    delete m_dialog;
}

void CSettingsCommands::stop()
{
    if (!m_session)
        return;
    if (!m_dialog)
        m_overlay.hide();
    // The dialog goes first: its live streams run over the session's login.
    delete m_dialog;
    m_session.reset();
}

void CSettingsCommands::finish()
{
    stop();
    emit sigCfgFinish();
}

void CSettingsCommands::begin(QList<CUIDeviceBean> devices, int task, Opener showDialog)
{
    stop();
    for (CUIDeviceBean& dev : devices)
        dev.m_enDevTask = task;
    m_selected = devices.size();
    m_session = std::make_unique<CSettingsSession>(m_batches, devices);

    // What ends the session or may show a message waits until the runner's tick has returned. With the
    // session as its context it is dropped when the session goes first.
    CSettingsSession* const session = m_session.get();
    const auto later = [this, session](Opener step) {
        return [this, session, step] { QTimer::singleShot(0, session, [this, step] { (this->*step)(); }); };
    };
    connect(session, &CSettingsSession::sigOpened, this, later(showDialog));
    connect(session, &CSettingsSession::sigNobodyLoggedIn, this, later(&CSettingsCommands::finish));
    connect(session, &CSettingsSession::sigLoginFailed, this, &CSettingsCommands::sigLoginFailed);
    m_overlay.show(false, false);
    session->open();
}

/// Connects a request that the engine answers with sigFinishedResult. The dialog waits while the engine
/// copies the records, so no address of a record ever stands in a queue.
template <class Dialog, class... Args, class Slot>
void CSettingsCommands::route(Dialog* dialog, void (Dialog::*request)(Args...), Slot slot)
{
    connect(dialog, request, m_session.get(),
            [this](Args... args) { m_session->countRequest(std::get<CUIDeviceBean&>(std::tie(args...))); });
    connect(dialog, request, m_engine, slot, Qt::BlockingQueuedConnection);
}

// Basic settings

void CSettingsCommands::openBasic(const QList<CUIDeviceBean>& devices)
{
    if (m_rowCommands.canStart(devices, hasBasicSettings))
        begin(devices, DEV_TASK_BASIC_BATCH, &CSettingsCommands::onBasicLogined);
}

void CSettingsCommands::onBasicLogined()
{
    auto* dialog = new CBasicCfgDlg(m_page);
    m_dialog = dialog;
    connectBasicDlg(dialog);

    const CUIDeviceBean dev = m_session->device();
    const bool isBatch = m_session->devices().size() > 1;
    dialog->setWindowTitle(isBatch ? tr("Basic Config (%1 devices selected)").arg(m_selected)
                                   : tr("Basic Config (%1)").arg(dev.m_strIp));
    dialog->setDevList({dev});
    dialog->setBatchDevList(m_session->devices());
    dialog->setBatchMode(isBatch);
    m_overlay.hide();
    dialog->setModal(true);
    dialog->show();
}

void CSettingsCommands::connectBasicDlg(CBasicCfgDlg* dialog)
{
    using Dialog = CBasicCfgDlg;
    route(dialog, &Dialog::sigSetTimeCfg, &Engine::onReadyModifyTime);
    route(dialog, &Dialog::sigSetNetCfg, &Engine::onReadyModifyNet);
    route(dialog, &Dialog::sigSetIPCfg, &Engine::onModifyDevIP);
    route(dialog, &Dialog::sigSetSNMPCfg, &Engine::onReadyModifySNMP);
    route(dialog, &Dialog::sigSetOnvifCfg, &Engine::onReadyModifyOnvif);
    route(dialog, &Dialog::sigSDStorageFormat, &Engine::onReadySDStorageFormat);
    route(dialog, &Dialog::sigSetStorageCfg, &Engine::onReadyModifyStorage);
    connect(m_engine, &Engine::sigDstCfgResult, dialog, &Dialog::slotDstCfgFinished);

    CSettingsSession* const session = m_session.get();
    connect(dialog, &Dialog::sigBasicMdf, session, [this, session](CUIDeviceBean& dev, bool succeeded) {
        session->countRequest(dev);
        emit sigResult(dev, succeeded);
    });
    connect(dialog, &Dialog::sigStartBatchCfg, session, [dialog, session] {
        session->save([dialog, menu = dialog->getBasicMenuInfo()](CUIDeviceBean& dev) {
            dialog->saveBeanCfgByInfo(menu, dev);
        });
    });
    connect(session, &CSettingsSession::sigSaved, dialog, [this, dialog](const ChangeTally& tally) {
        dialog->setBatchCfgResult(tally.allSucceeded());
        emit sigCfgFinish();
    });
    connect(
        dialog, &Dialog::sigCloseWindow, session, [this] { finish(); }, Qt::QueuedConnection);
}

#include "moc_CSettingsCommands.cpp"
