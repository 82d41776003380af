/*
 * Drives the cloud dialog through its own widgets, found by object name, while a simulated device
 * behind the KAVRIX calls holds the real state. The helper open loads the configuration, fills the
 * widgets and shows the dialog; cloud then reads the device again, so that a test can compare what
 * is displayed with what is stored. Faults injected into SiteControl alter an answer or make a
 * call fail, and they have to be in place before the step that is to meet them. Clicks on links
 * end up in m_opened instead of a browser.
 */
#include "basicsettings/CCloudServeDlg.h"
#include "support/EngineRun.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include "SiteControl.h"

#include <QDesktopServices>
#include <QPushButton>
#include <QRadioButton>
#include <QtTest>

/// The dialog against a simulated device, in the order its openers have.
class CloudService : public QObject
{
    Q_OBJECT

private slots:
    // The tests expect call counts that start at zero and no faults left by the test before, hence
    // the reset ahead of the login.
    void init()
    {
        SiteControl::reset();
        m_guard = std::make_unique<WarningGuard>();
        m_dev = EngineRun::loggedIn(Address);
        m_dialog = std::make_unique<CCloudServeDlg>();
    }

    void cleanup()
    {
        // The reverse of the order in init: the guard is still there while the dialog is
        // destroyed.
        m_dialog.reset();
        m_guard.reset();
    }

    void showsWhatTheDeviceSays()
    {
        open();
        QCOMPARE(text("Cloudlabel"), "Nimbral:");
        QVERIFY(radio("CloudRadioBtn_on")->isChecked());
        QVERIFY(radio("ConvenientRadioBtn_off")->isChecked());
        QCOMPARE(text("label_registerCode"), QString(cloud().registerCode));
        QCOMPARE(text("label_CloudUserName"), QString(cloud().userName));
        QCOMPARE(text("pStateLbl"), "Online");
        QVERIFY(m_dialog->findChild<QWidget*>("oRedefaultBtn")->isVisible());
        // Setting the radio buttons from the loaded configuration must not pass for a change by
        // the user, so no write may have reached the device.
        QCOMPARE(SiteControl::calls("KAVRIX_SetNetWorkCloudInfo"), 0);
    }

    void hidesWhatTheDeviceLacks()
    {
        m_dev = EngineRun::loggedIn("192.168.61.16");
        // Changes two fields of the answer: state 0 must read as Offline, and the different server
        // name turns the label from Nimbral to P2P.
        SiteControl::inject(
            Fault("KAVRIX_GetNetWorkCloudInfo").alters<KAVRIX_CLOUD_INFO_S>([](KAVRIX_CLOUD_INFO_S& info) {
                info.state = 0;
                qstrcpy(info.server, "cloud.other.example");
            }));
        open();
        QCOMPARE(text("Cloudlabel"), "P2P:");
        QCOMPARE(text("pStateLbl"), "Offline");
        QVERIFY(!m_dialog->findChild<QWidget*>("oRedefaultBtn")->isVisible());
        QVERIFY(!m_dialog->findChild<QWidget*>("convenient")->isVisible());
        QVERIFY(!m_dialog->findChild<QWidget*>("oConvenientLbl")->isVisible());
    }

    // getCloudCfg reports failure twice over, by a message and by returning false. A device
    // without a login and a logged-in device without the cloud service get different messages.
    void saysWhenThereIsNothingToShow()
    {
        CUIDeviceBean offline = EngineRun::record(Address);
        bool shown = true;
        QCOMPARE(messagesDuring([&] { shown = m_dialog->getCloudCfg(offline); }),
                 QStringList("Error: Failed to get the cloud configurations."));
        QVERIFY(!shown);
        CUIDeviceBean unsupported = EngineRun::loggedIn("192.168.61.15");
        QCOMPARE(messagesDuring([&] { shown = m_dialog->getCloudCfg(unsupported); }),
                 QStringList("Message: This device does not support the cloud service."));
        QVERIFY(!shown);
    }

    void writesEachChangeAtOnce()
    {
        open();
        // Taken before the click, to show that switching the service off keeps the server name in
        // the device's record.
        const KAVRIX_CLOUD_INFO_S before = cloud();
        radio("CloudRadioBtn_off")->click();
        QCOMPARE(cloud().enabled, 0);
        QCOMPARE(QString(cloud().server), QString(before.server));
        QCOMPARE(text("oMsgLbl"), "Operation succeeded. Please click Refresh.");
        QVERIFY(m_dialog->findChild<QWidget*>("oIconLbl")->isVisible());

        radio("ConvenientRadioBtn_on")->click();
        // Starts at 0, so the 1 expected below can come only from the device.
        int32_t flag = 0;
        KAVRIX_GetDevConfig(m_dev.m_lpUserID, -1, KAVRIX_GET_ADD_WITHOUT_SIGNUP, &flag, sizeof flag, nullptr);
        QCOMPARE(flag, 1);
        QCOMPARE(text("oMsgLbl"), "Operation succeeded.");

        SiteControl::inject(Fault("KAVRIX_SetNetWorkCloudInfo").failsWith(10));
        QCOMPARE(messagesDuring([&] { radio("CloudRadioBtn_on")->click(); }),
                 QStringList("Error: Failed to set the cloud service."));
        // After a failed write the button stays where the click put it; the dialog does not return
        // to the device's setting.
        QVERIFY(radio("CloudRadioBtn_on")->isChecked());
    }

    void leavesTheAccountOnlyWhenAsked()
    {
        open();
        auto* remove = m_dialog->findChild<QPushButton*>("oRedefaultBtn");
        // Here the question is merely recorded and not agreed to, so no unregister call follows.
        // The second click presses OK in the question, and the user name on the device becomes
        // empty.
        QCOMPARE(messagesDuring([&] { remove->click(); }),
                 QStringList("Message: Delete the device from the cloud account?"));
        QCOMPARE(SiteControl::calls("KAVRIX_UnRegCloud"), 0);
        answerDuring([&] { remove->click(); },
                     [](QWidget* question) { question->findChild<QPushButton*>("oOkBtn")->click(); });
        QCOMPARE(QString(cloud().userName), QString());
        QCOMPARE(text("oMsgLbl"), "Operation succeeded. Please click Refresh.");
    }

    /// A failed refresh must not leave an empty record behind that the next change would write.
    void refreshesFromTheDevice()
    {
        open();
        // Takes the device out of its account without the dialog's knowledge, so its display is
        // out of date until the refresh.
        KAVRIX_UnRegCloud(m_dev.m_lpUserID, cloud().userName);
        m_dialog->findChild<QPushButton*>("BasicBtn")->click();
        // The click returns while the refresh is still running behind a modal widget. The next
        // line keeps events going until the new state is displayed, and by then the widget must be
        // gone.
        QVERIFY(QApplication::activeModalWidget());
        QTRY_COMPARE(text("pStateLbl"), "Offline");
        QVERIFY(!QApplication::activeModalWidget());

        // Read before the fault is set, because cloud uses the very call that is about to fail.
        const QString server = cloud().server;
        const int fault = SiteControl::inject(Fault("KAVRIX_GetNetWorkCloudInfo").failsWith(114));
        QCOMPARE(messagesDuring([&] { QMetaObject::invokeMethod(m_dialog.get(), "onRefreshStatueSlot"); }),
                 QStringList("Message: This device does not support the cloud service."));
        SiteControl::removeFault(fault);
        radio("CloudRadioBtn_off")->click();
        QCOMPARE(QString(cloud().server), server);
    }

    void opensNothingButWebPages_data()
    {
        QTest::addColumn<QString>("server");
        QTest::addColumn<QStringList>("opened");
        QTest::newRow("host") << "cloud.nimbral.example"
                              << QStringList{"http://cloud.nimbral.example",
                                             "http://cloud.nimbral.example/doc/termsofservice.html"};
        QTest::newRow("web address") << "https://cloud.other.example"
                                     << QStringList{"https://cloud.other.example",
                                                    "https://cloud.other.example/doc/termsofservice.html"};
        QTest::newRow("file") << "file:///tmp/http.desktop" << QStringList();
        QTest::newRow("program") << "vnc://host/http" << QStringList();
    }
    void opensNothingButWebPages()
    {
        QFETCH(QString, server);
        SiteControl::inject(Fault("KAVRIX_GetNetWorkCloudInfo")
                                .alters<KAVRIX_CLOUD_INFO_S>([server](KAVRIX_CLOUD_INFO_S& info) {
                                    qstrncpy(info.server, server.toUtf8(), sizeof info.server);
                                }));
        open();
        m_opened.clear();
        const QStringList schemes{"http", "https", "file", "vnc"};
        // Handlers for file and vnc too: if the dialog did open such an address, it would show up
        // in m_opened instead of starting a program.
        for (const QString& scheme : schemes)
            QDesktopServices::setUrlHandler(scheme, this, "noteUrl");
        // Several labels share this object name. They are clicked in the order findChildren
        // returns them, which has to match the expected list: the server first, then its terms of
        // service.
        for (QWidget* link : m_dialog->findChildren<QWidget*>("oLinkLbl"))
            QTest::mouseClick(link, Qt::LeftButton);
        // URL handlers apply to the whole process, so they are removed before the next data row.
        for (const QString& scheme : schemes)
            QDesktopServices::unsetUrlHandler(scheme);
        QTEST(m_opened, "opened");
    }

public slots:
    // Qt calls this by the name given to setUrlHandler, so it has to remain a slot with this
    // signature.
    void noteUrl(const QUrl& url) { m_opened << url.toString(); }

private:
    static constexpr auto Address = "192.168.61.11";

    // Loads, fills, connects and shows, in that order. getCloudCfg works on a copy, which keeps
    // m_dev as the login left it for the calls the tests make themselves.
    void open()
    {
        CUIDeviceBean copy = m_dev;
        QVERIFY(m_dialog->getCloudCfg(copy));
        m_dialog->updateCloudUI();
        m_dialog->initConnect();
        m_dialog->show();
    }

    // Asks the device anew on each call and bypasses the dialog. Injected faults apply here as
    // well; the record starts zeroed, so its strings are empty if the call fills in nothing.
    KAVRIX_CLOUD_INFO_S cloud() const
    {
        KAVRIX_CLOUD_INFO_S info{};
        KAVRIX_GetNetWorkCloudInfo(m_dev.m_lpUserID, &info);
        return info;
    }

    QString text(const char* label) const { return m_dialog->findChild<QLabel*>(label)->text(); }
    QRadioButton* radio(const char* name) const { return m_dialog->findChild<QRadioButton*>(name); }

    ProgramFolder m_folder;
    std::unique_ptr<WarningGuard> m_guard;
    CUIDeviceBean m_dev;
    std::unique_ptr<CCloudServeDlg> m_dialog;
    QStringList m_opened;
};

QTEST_MAIN(CloudService)
#include "CloudService.moc"
