#pragma once

#include "model/CSubject.h"
#include "model/CUIDeviceBean.h"

#include <QList>
#include <QObject>

#include <memory>

class CDevProducer;

/// Logs devices in for all pages: 40 at a time, the others wait in the order in which they came. Logins that
/// somebody waits for go ahead of those in the background.
///
/// Callers can rest on this: every login that startLogin() took ends exactly once.
/// - Either its record is announced to the observers of m_oSubject, logged in or not, with its owner in
///   m_asker.
/// - Or its owner takes it back with stopTask() before it has begun. Then the record is in the answer of
///   stopTask() and is not announced.
/// Nobody takes back what another owner has started, and what has begun is always announced, also after a
/// stop: the login handle in the record has to be logged out by somebody.
class CDevLoginMgr : public QObject
{
    Q_OBJECT
public:
    enum Urgency { Awaited, Background };

    /// The manager exists from before main() and is never destroyed.
    static CDevLoginMgr* instance();

    /// Copies the records and returns at once. Each brings its address, port, user name, password and task
    /// code, and the login handle that it had before, which is given up. The owner is any address of the
    /// caller's own, the same one for stopTask(): a page, or one batch of it.
    void startLogin(const QList<CUIDeviceBean>& devices, const void* owner, Urgency urgency = Awaited);
    void startLogin(const CUIDeviceBean& dev, const void* owner);
    /// Takes back those of the owner's logins that still wait, and returns them in their order.
    QList<CUIDeviceBean> stopTask(const void* owner);

    /// For the end of the program: gives up what waits, takes nothing more and returns when no login runs.
    void endLogins();

    /// Tells of every login that has ended, one at a time, on the thread that made it. An observer copies the
    /// record and returns soon; the other logins wait meanwhile.
    CSubject<CUIDeviceBean> m_oSubject;

signals:
    /// No login runs or waits any more, of no owner. Comes on the main thread, after the last announcement,
    /// and once for batches that overlapped.
    void sigTaskFinished();

private:
    CDevLoginMgr();
    ~CDevLoginMgr() override;

    void handleFinished();

    std::unique_ptr<CDevProducer> m_producer;
};
