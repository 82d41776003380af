#pragma once

#include "CChangeRun.h"

/// The logins behind one settings dialog. Finds the first of the chosen devices that logs in and keeps that
/// login while the dialog is open. A save goes to that device, then to the others.
///
/// Whoever connects the dialog to an engine tells countRequest() of every request that passes, and hands the
/// answers to the runner. Deleting the session ends it; the runner must live longer.
class CSettingsSession : public QObject
{
    Q_OBJECT
public:
    /// The records name the task of their logins.
    CSettingsSession(CBatchRunner& runner, const QList<CUIDeviceBean>& devices);
    /// Drops the logins that a save has not begun. The dialog's device is logged out after its last answer.
    ~CSettingsSession() override;

    /// Tries the devices one after the other. Either sigOpened() or sigNobodyLoggedIn() follows.
    void open();
    /// The dialog's device, logged in.
    const CUIDeviceBean& device() const;
    /// The dialog's device and those behind it, without logins. Those before it could not be logged in.
    const QList<CUIDeviceBean>& devices() const { return m_devices; }
    /// The devices before the dialog's own miss every change, so a save to the other devices counts them as
    /// failed. After this call it doesn't: for a dialog that presents itself as that of a single device.
    void forgetSkipped() { m_skipped = 0; }

    /// A request for this device is being sent, and one answer will come for it.
    void countRequest(const CUIDeviceBean& dev);
    enum Scope {
        OtherDevices, ///< the dialog has just sent its own device the change
        AllDevices,   ///< the dialog's device is logged in once more and treated like the others
    };
    /// Calls the replay with each device of the scope that logs in. sigSaved() follows the last answer; saves
    /// that overlap share one.
    void save(const std::function<void(CUIDeviceBean& dev)>& replay, Scope scope = OtherDevices);

signals:
    void sigOpened(CUIDeviceBean& dev);
    void sigNobodyLoggedIn();
    /// A device could not be logged in, for the opening or for a save. Its record says why.
    void sigLoginFailed(CUIDeviceBean& dev);
    void sigSaved(const ChangeTally& tally);

private:
    struct KeptLogin;

    void takeLogin(CUIDeviceBean& dev);
    void remember(const CUIDeviceBean& answer);
    void endSaveIfAnswered();

    CBatchRunner& m_runner;
    QList<CUIDeviceBean> m_devices;
    const std::shared_ptr<KeptLogin> m_kept;
    QList<BatchPtr> m_runs;
    int m_skipped = 0;        ///< devices that could not be logged in for the opening
    int m_replayRequests = 0; ///< counted since the replay of a device began
    bool m_saving = false;
    bool m_savesOwnDevice = false;
    ChangeTally m_tally;
};
