/*
 * Hands a display batch the engine's answers one by one and watches when it reports its end. The
 * engine's signal only fills a list here, so an answer can be held back past the batch's patience
 * and delivered during the next batch.
 */
#include "batch/CDisplayBatch.h"
#include "configure/DisplayControl.h"
#include "support/PageRun.h"

/// Waiting for display controllers. The test decides when the engine's answers arrive.
class DisplaysTest : public QObject
{
    Q_OBJECT
private slots:
    void givesUpASilentDeviceAndIgnoresItsLateAnswer()
    {
        PageRun page;
        CDisplayBatch batch(page.runner, page.engine());
        QList<CUIDeviceBean> answers;
        connect(page.engine(), &CCfgCenterThread::sigFinishedResult, this,
                [&](const CUIDeviceBean& dev) { answers << dev; });
        QList<qint64> statuses;
        connect(&batch, &CDisplayBatch::sigFinished, this, [&](const QList<CUIDeviceBean>& devices) {
            for (const CUIDeviceBean& dev : devices)
                statuses << dev.m_enOperateStatus;
        });
        QList<CUIDeviceBean> devices = PageRun::devices({51, 53});
        devices[0].m_nXWCfgAction = devices[1].m_nXWCfgAction = DISPLAY_KVM_MODE;
        batch.start(devices);
        QTRY_COMPARE_WITH_TIMEOUT(answers.size(), 2, 30000);
        batch.onXWResult(answers[0]);
        QVERIFY(statuses.isEmpty());
        // One of two answers is in, so the batch still waits. The shorter patience applies to this
        // running wait and ends it.
        batch.setPatience(1);
        QTRY_COMPARE(statuses,
                     (QList<qint64>{OPERATE_STATUS_OPERATE_SUCCEED, OPERATE_STATUS_OPERATE_FAILED}));

        statuses.clear();
        batch.setPatience(120000);
        const CUIDeviceBean late = answers[1];
        batch.start({late});
        // This answer belongs to the batch that was given up, so it must not complete the new one
        // for the same device.
        batch.onXWResult(late);
        QVERIFY(statuses.isEmpty());
        QTRY_COMPARE_WITH_TIMEOUT(answers.size(), 3, 30000);
        batch.onXWResult(answers[2]);
        QCOMPARE(statuses.size(), 1);
    }
};

QTEST_GUILESS_MAIN(DisplaysTest)
#include "Displays.moc"
