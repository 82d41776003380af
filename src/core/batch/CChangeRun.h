#pragma once

#include "CBatchRunner.h"

/// How many devices of a run took a change, and how many didn't.
struct ChangeTally {
    int succeeded = 0;
    int failed = 0;

    bool allSucceeded() const { return failed == 0; }
};

/// One change on many devices. Logs each in, lets a step send it its requests, logs it out after the last
/// answer, and ends once, with a tally. A device fails when it can't be logged in, when nothing is sent to
/// it, or when any of its answers is a failure.
///
/// The run is a batch of its runner: the page hands every result to CBatchRunner::takeAnswer(), and cancels,
/// abandons or shows the run like any other batch. An abandoned run calls none of its steps any more.
class CChangeRun : public DeviceBatch
{
public:
    /// Sends a logged-in device its requests, each with a copy of this record, and returns how many answers
    /// they will bring. Answers may come before it returns.
    using Step = std::function<int(CUIDeviceBean& dev)>;

    /// Make it with std::make_shared(). The runner keeps it as long as it has devices.
    CChangeRun(CBatchRunner& runner, Step step);

    /// Called once. Without devices the run ends before this returns.
    void start(const QList<CUIDeviceBean>& devices);

    enum Outcome { Succeeded, Failed, NoLogin, NothingSent };
    /// Optional: a device is done, with its last answer or else the record of its login.
    std::function<void(CUIDeviceBean& dev, Outcome outcome)> onDeviceDone;
    /// Optional: the run has ended. Devices that a cancel has dropped count as failed.
    std::function<void(const ChangeTally& tally)> onDone;

private:
    struct Device {
        CUIDeviceBean record;
        int answers = 0;
        int requests = -1; ///< unknown while the step runs
        bool failed = false;
    };

    void takeLogin(CUIDeviceBean& dev);
    void takeAnswer(const CUIDeviceBean& dev, bool succeeded);
    void finishIfAnswered(qint64 id);
    void finish(CUIDeviceBean& dev, Outcome outcome);
    void end();

    CBatchRunner& m_runner;
    const Step m_step;
    QHash<qint64, Device> m_working;
    int m_succeeded = 0;
};
