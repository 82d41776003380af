#include "CSettingsCommands.h"

#include "CPageOverlay.h"
#include "CRowCommands.h"
#include "base/CVTLogThread.h"
#include "basicsettings/CBasicCfgDlg.h"
#include "batch/CSettingsSession.h"
#include "channelsettings/CAdvCfgDlg.h"
#include "configure/CCfgCenterThread.h"
#include "widgets/Messages.h"

#include <QTimer>

#include <tuple>

using Engine = CCfgCenterThread;

static bool hasBasicSettings(qint64 type)
{
    return (isFrontEnd(type) && type != DT_INDOOR_STATION_6) || isRecorder(type);
}

static bool hasChannelSettings(const CUIDeviceBean& dev)
{
    return hasBasicSettings(dev.m_lDevType) || dev.m_lDevType == DT_DISPLAY_ENCODER_301;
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

void CSettingsCommands::begin(QList<CUIDeviceBean> devices, int task, Opener showDialog, QDialog* given)
{
    stop();
    m_given = given;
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

template <class Dialog>
Dialog* CSettingsCommands::takeDialog()
{
    Dialog* dialog = qobject_cast<Dialog*>(std::exchange(m_given, nullptr));
    if (!dialog)
        dialog = new Dialog(m_page);
    m_dialog = dialog;
    return dialog;
}

void CSettingsCommands::disconnectDlg(QDialog* dialog)
{
    if (!dialog || dialog != m_dialog)
        return;
    for (QObject* other : std::initializer_list<QObject*>{m_engine, m_session.get()}) {
        dialog->disconnect(other);
        other->disconnect(dialog);
    }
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

void CSettingsCommands::openBasic(const QList<CUIDeviceBean>& devices, CBasicCfgDlg* dialog)
{
    if (!m_rowCommands.canStart(devices, hasBasicSettings))
        return;
    begin(devices, DEV_TASK_BASIC_BATCH, &CSettingsCommands::onBasicLogined, dialog);
    // The ten pages are built while the first device logs in. They go with the session when none does.
    QTimer::singleShot(0, m_session.get(), [this] {
        if (m_given || m_dialog)
            return;
        m_given = new CBasicCfgDlg(m_page);
        connect(m_session.get(), &QObject::destroyed, m_given, [built = m_given] { delete built; });
    });
}

void CSettingsCommands::onBasicLogined()
{
    auto* dialog = takeDialog<CBasicCfgDlg>();
    connectBasicDlg(dialog);

    const CUIDeviceBean dev = m_session->device();
    const bool isBatch = m_session->devices().size() > 1;
    if (!isBatch)
        m_session->forgetSkipped();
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
    connect(dialog, &Dialog::sigStartBatchCfg, session, [this] { slotBasicStartBatch(); });
    connect(session, &CSettingsSession::sigSaved, dialog, [this, dialog](const ChangeTally& tally) {
        const QList<CUIDeviceBean> devices = m_session->devices();
        dialog->setBatchDevList(devices);
        // A network save may have given the device another address.
        if (devices.size() == 1) {
            dialog->setWindowTitle(tr("Basic Config (%1)").arg(devices.first().m_strIp));
            dialog->setTitle(dialog->windowTitle());
        }
        dialog->setBatchCfgResult(tally.allSucceeded());
        emit sigCfgFinish();
    });
    connect(
        dialog, &Dialog::sigCloseWindow, session, [this] { finish(); }, Qt::QueuedConnection);
}

void CSettingsCommands::slotBasicStartBatch()
{
    auto* const dialog = qobject_cast<CBasicCfgDlg*>(m_dialog);
    if (!dialog)
        return;
    m_session->save([dialog, menu = dialog->getBasicMenuInfo()](CUIDeviceBean& dev) {
        dialog->saveBeanCfgByInfo(menu, dev);
    });
}

// Channel settings

void CSettingsCommands::openAdvanced(const QList<CUIDeviceBean>& devices, CAdvCfgDlg* dialog)
{
    if (!m_rowCommands.canStart(devices))
        return;
    const CUIDeviceBean& first = devices.first();
    const auto hasSameModel = [&first](const CUIDeviceBean& dev) {
        return dev.m_strModel == first.m_strModel;
    };
    if (!std::all_of(devices.begin(), devices.end(), hasSameModel))
        showWarning(m_page, tr("Please select devices of the same model."));
    else if (!std::all_of(devices.begin(), devices.end(), hasChannelSettings))
        showMessage(m_page, CMsgDlg::Error, tr("Unsupported device type."));
    else if (isRecorder(first.m_lDevType) && devices.size() > 1)
        showWarning(m_page, tr("Please select one NVR."));
    else
        begin(devices, DEV_TASK_ADVANCED_BATCH, &CSettingsCommands::onAdvLogined, dialog);
}

void CSettingsCommands::onAdvLogined()
{
    const CUIDeviceBean dev = m_session->device();
    LOG_INFO(QStringLiteral("login finish, ip:%1, handle:%2")
                 .arg(dev.m_strIp, QString::number(quintptr(dev.m_lpUserID))));
    const QPointer<CAdvCfgDlg> dialog = takeDialog<CAdvCfgDlg>();
    LOG_INFO(QStringLiteral("batchAdvCfg SetCfgDevTotalNum:%1").arg(m_session->devices().size()));
    dialog->SetCfgDevTotalNum(m_session->devices());
    dialog->setSkippedDevices(m_selected - m_session->devices().size());
    connectAdvDlg(dialog);
    dialog->setTitle(m_selected > 1 ? tr("Advanced Config (%1 devices selected)").arg(m_selected)
                                    : tr("Advanced Config (%1)").arg(dev.m_strIp));
    m_overlay.hide();
    const bool hasChannel = dialog->setDevList({dev});
    // The page may have stopped everything while a message box of the dialog was open.
    if (!dialog)
        return;
    if (!hasChannel) {
        finish();
        showWarning(m_page, tr("No online channels of the NVR."));
        return;
    }
    dialog->setModal(true);
    dialog->show();
}

void CSettingsCommands::connectAdvDlg(CAdvCfgDlg* dialog)
{
    using Dialog = CAdvCfgDlg;
    using Dev = CUIDeviceBean&;
    route(dialog, &Dialog::sigSetImageCfg, &Engine::onReadyModifyImage);
    route(dialog, &Dialog::sigSetSceneCfg, &Engine::onReadyModifyScene);
    route(dialog, &Dialog::sigSetEncodeCfg, &Engine::onReadyModifyEncode);
    route(dialog, &Dialog::sigSetEncodeAndMode, &Engine::onSetEncodeAndMode);
    route(dialog, &Dialog::sigSetCaptureMode, &Engine::onReadyModifyCaptureMode);
    route(dialog, &Dialog::sigSetOSDCfg, qOverload<ULONG, void*, Dev>(&Engine::onReadyModifyOSD));
    route(dialog, &Dialog::sigSetOSDCopyCfg, qOverload<void*, void*, Dev>(&Engine::onReadyModifyOSD));
    route(dialog, &Dialog::sigSetOSDPicCfg, &Engine::onReadyModifyOSDPic);
    route(dialog, &Dialog::sigSetAudioCfg, &Engine::onReadyModifyAudio);
    route(dialog, &Dialog::sigSetServerCfg, &Engine::onReadyModifyServer);
    route(dialog, &Dialog::sigSetNVRMotionCfg,
          qOverload<void*, void*, void*, Dev>(&Engine::onReadyModifyMotion));
    route(dialog, &Dialog::sigSetIPCMotionCfg,
          qOverload<void*, void*, void*, void*, void*, Dev>(&Engine::onReadyModifyMotion));

    // All channels of a copy belong to one device, which answers once.
    CSettingsSession* const session = m_session.get();
    connect(dialog, &Dialog::sigChnCopyCfg, session,
            [session](QList<CUIDeviceBean>& channels) { session->countRequest(channels.first()); });
    connect(dialog, &Dialog::sigChnCopyCfg, m_engine, &Engine::onReadyCopyCfg, Qt::BlockingQueuedConnection);
    connect(dialog, &Dialog::sigMotionMode, m_engine, &Engine::slotMotionMode, Qt::BlockingQueuedConnection);
    connect(dialog, &Dialog::sigCfgChnTotalNum, m_engine, &Engine::slotCfgChnTotalNum);

    connect(m_engine, &Engine::sigCopyParametersResult, dialog, &Dialog::slotCopyParametersResult);
    connect(m_engine, &Engine::sigCaptureModeResult, dialog, &Dialog::slotCaptureChangedResult);
    connect(m_engine, &Engine::sigshowWaitDlg, dialog, &Dialog::slotshowWaitDlg);
    connect(m_engine, &Engine::sigExportEnd, dialog, &Dialog::slotExportEndDlg);
    connect(m_engine, qOverload<QString, ULONG>(&Engine::sigImportEnd), dialog,
            qOverload<const QString&, ULONG>(&Dialog::slotImportEndDlg));
    using Style = KAVRIX_OSD_CONTENT_STYLE_S;
    using Content = KAVRIX_OSD_CONTENT_S;
    connect(m_engine, qOverload<QString, ULONG, Style&, Content&>(&Engine::sigImportEnd), dialog,
            qOverload<const QString&, ULONG, const Style&, const Content&>(&Dialog::slotImportEndDlg));
    connect(m_engine, &Engine::sigOSDResult, dialog, &Dialog::OSDResult);
    // sigBasicAdvResult is not for the dialog: it tells of one write to one recorder, and a save ends with
    // the result of all its writes.

    connect(dialog, &Dialog::sigStartBatchCfg, session, [this] { slotAdvStartBatch(); });
    connect(session, &CSettingsSession::sigSaved, dialog, [this, dialog](const ChangeTally& tally) {
        emit sigCfgFinish();
        // The dialog may read again and show a message, so it waits until the runner has returned.
        QTimer::singleShot(0, dialog, [dialog, tally] {
            if (dialog->getAdvMenuInfo().enAdvMenuType == ADV_MENU_SERVER)
                dialog->hideWaitDlg(tally.allSucceeded(), tally.succeeded, tally.failed);
            else
                dialog->setBatchCfgResult(tally.allSucceeded());
        });
    });
    connect(
        dialog, &Dialog::sigCloseWindow, session, [this] { finish(); }, Qt::QueuedConnection);
}

void CSettingsCommands::slotAdvStartBatch()
{
    auto* const dialog = qobject_cast<CAdvCfgDlg*>(m_dialog);
    if (!dialog)
        return;
    LOG_INFO(QStringLiteral("slotAdvStartBatch m_oBatchCfgList size:%1").arg(m_session->devices().size()));
    if (const int replays = m_session->devices().size() - (dialog->isCopyMode() ? 0 : 1); replays > 0)
        LOG_INFO(QStringLiteral("slotAdvStartBatch oTmpList size:%1").arg(replays));
    m_session->save([dialog, menu = dialog->getAdvMenuInfo()](
                        CUIDeviceBean& dev) { dialog->saveBeanCfgByInfo(menu, dev); },
                    dialog->isCopyMode() ? CSettingsSession::AllDevices : CSettingsSession::OtherDevices);
}

#include "moc_CSettingsCommands.cpp"
