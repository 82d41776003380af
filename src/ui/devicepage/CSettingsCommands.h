#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>
#include <QPointer>

#include <memory>

class CAdvCfgDlg;
class CBasicCfgDlg;
class CBatchRunner;
class CCfgCenterThread;
class CPageOverlay;
class CRowCommands;
class CSettingsSession;
class QDialog;

/// Opens the settings dialogs for a page of devices. A dialog works on the first device that logs in, and
/// what the user saves there is repeated on the others.
///
/// The page hands the engine's results to its runner as always, and does the same with sigResult().
class CSettingsCommands : public QObject
{
    Q_OBJECT
public:
    /// The engine lives on a thread of its own. Runner, overlay and row commands must outlive this.
    CSettingsCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine, CPageOverlay& overlay,
                      CRowCommands& rowCommands);
    ~CSettingsCommands() override;

    /// Returns at once, or after telling the user why these devices can't be configured together.
    /// A dialog that the caller has made is opened in place of a new one, and from then on belongs to this.
    void openBasic(const QList<CUIDeviceBean>& devices, CBasicCfgDlg* dialog = nullptr);
    /// The same for the channel settings, which take devices of one model, or one recorder.
    void openAdvanced(const QList<CUIDeviceBean>& devices, CAdvCfgDlg* dialog = nullptr);
    /// Cuts the open dialog off from the engine and its batch. Does nothing for any other.
    void disconnectDlg(QDialog* dialog);
    /// Closes the dialog, or gives up opening it. The page calls this when it drops its devices.
    void stop();

public slots:
    /// Both repeat the last save of the open dialog on the other devices.
    void slotBasicStartBatch();
    void slotAdvStartBatch();

signals:
    /// The result of a change that a dialog has made itself, past the engine.
    void sigResult(CUIDeviceBean& dev, bool succeeded);
    /// A device could not be logged in. Its record says why.
    void sigLoginFailed(CUIDeviceBean& dev);
    /// A save has ended on all devices, or the batch is over.
    void sigCfgFinish();

private:
    using Opener = void (CSettingsCommands::*)();

    void begin(QList<CUIDeviceBean> devices, int task, Opener showDialog, QDialog* given);
    template <class Dialog>
    Dialog* takeDialog();
    void finish();

    void onBasicLogined();
    void connectBasicDlg(CBasicCfgDlg* dialog);
    void onAdvLogined();
    void connectAdvDlg(CAdvCfgDlg* dialog);
    template <class Dialog, class... Args, class Slot>
    void route(Dialog* dialog, void (Dialog::*request)(Args...), Slot slot);

    QWidget* m_page;
    CBatchRunner& m_batches;
    CCfgCenterThread* m_engine;
    CPageOverlay& m_overlay;
    CRowCommands& m_rowCommands;

    std::unique_ptr<CSettingsSession> m_session;
    QPointer<QDialog> m_given; ///< the caller's dialog or one built ahead, until it is opened
    QPointer<QDialog> m_dialog;
    int m_selected = 0; ///< how many devices the user has chosen, whether they log in or not
};
