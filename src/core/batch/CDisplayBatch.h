#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QTimer>

#include <deque>

class CBatchRunner;
class CCfgCenterThread;

/// Has the engine read or change display controllers, which it logs in itself, and waits for one answer of
/// each. One round at a time; a new round takes the place of the last.
class CDisplayBatch : public QObject
{
    Q_OBJECT
public:
    /// The runner tells how the devices are listed now; it must live longer.
    CDisplayBatch(const CBatchRunner& runner, CCfgCenterThread* engine);

    /// When no device has answered for so long, those that are left end as failed. Two minutes unless set.
    void setPatience(int milliseconds) { m_silence.setInterval(milliseconds); }

    /// Each record names its action. There is at least one.
    void start(QList<CUIDeviceBean> devices);
    /// Waits for nothing any more.
    void stop();
    bool isRunning() const { return !m_waiting.isEmpty(); }
    /// Takes a result of the engine; those of other operations and of earlier rounds are ignored.
    void onXWResult(const CUIDeviceBean& dev);

signals:
    void sigAnswer(const CUIDeviceBean& dev);
    /// A device is given up. sigAnswer() follows with the same record.
    void sigUpdateDevState(const CUIDeviceBean& dev);
    void sigFinished(const QList<CUIDeviceBean>& answers);

    /// To the engine.
    void sigGetAduCfgInfo(QList<CUIDeviceBean>& devices);

private:
    void giveUp();

    const CBatchRunner& m_runner;
    std::deque<char> m_rounds; ///< their addresses stand in m_asker, and are never used twice
    QHash<qint64, CUIDeviceBean> m_waiting;
    QList<CUIDeviceBean> m_lstXWResult;
    QTimer m_silence;
};
