#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "devicepage/CBasicImportDlg.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QtTest>

namespace
{

QByteArray fields(int count)
{
    return QByteArray(count - 1, ',');
}

} // namespace

class SettingsFile : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        m_guard = std::make_unique<WarningGuard>();
        m_dialog = std::make_unique<CBasicImportDlg>();
        m_requests = std::make_unique<QSignalSpy>(m_dialog.get(), &CBasicImportDlg::sigUpdateDevList);
    }

    void cleanup()
    {
        m_requests.reset();
        m_dialog.reset();
        m_guard.reset();
        m_folder.reset();
    }

    void offersTheProtocolsOfServers_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("customized");
        QTest::addColumn<QStringList>("protocols");
        QTest::newRow("names") << 1 << 0 << QStringList();
        QTest::newRow("intelligent server") << 3 << 0 << QStringList{"KRT 0", "GA/T1400 1"};
        QTest::newRow("customised edition") << 3 << 1 << QStringList{"KR-V2 0", "GA/T1400 1"};
        QTest::newRow("management server") << 4 << 0 << QStringList{"GB/T28181 2", "ORMIX 3"};
    }
    void offersTheProtocolsOfServers()
    {
        QFETCH(int, type);
        QFETCH(int, customized);
        CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized = customized;
        m_dialog->setImportType(CBasicImportDlg::ManagementServer);
        m_dialog->setImportType(ULONG(type));
        CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized = 0;

        auto* combo = m_dialog->findChild<QComboBox*>("oTypeCmb");
        QStringList protocols;
        for (int i = 0; i < combo->count(); ++i) {
            combo->setCurrentIndex(i);
            protocols << QString("%1 %2").arg(combo->currentText()).arg(m_dialog->getProtocolType());
        }
        QTEST(protocols, "protocols");
        m_dialog->show();
        QCOMPARE(combo->isVisible(), !protocols.isEmpty());
        QCOMPARE(m_dialog->focusWidget()->objectName(), protocols.isEmpty() ? "oExportTmpBtn" : "oTypeCmb");
    }

    void exportsWhereTheUserWants()
    {
        m_dialog->setImportType(CBasicImportDlg::OsdSettings);
        m_dialog->show();
        chooseFile({}, [this] { click(m_dialog.get(), "oExportTmpBtn"); });
        QCOMPARE(m_requests->size(), 0);
        QVERIFY(!waits());

        QString proposed;
        answerDuring([this] { click(m_dialog.get(), "oExportTmpBtn"); },
                     [&](QWidget* window) {
                         auto* dialog = qobject_cast<QFileDialog*>(window);
                         proposed = dialog->selectedFiles().value(0);
                         dialog->selectFile(m_folder->path() + "osd");
                         QMetaObject::invokeMethod(dialog, "accept");
                     });
        QVERIFY(QRegularExpression("/OSD_info_\\d{14}\\.csv$").match(proposed).hasMatch());
        QCOMPARE(*m_requests, (QList<QVariantList>{{m_folder->path() + "osd.csv", true}}));
        QCOMPARE(getConfigValue("DevInfoExportPath").toString(), m_folder->path());

        // Nobody gets out before the owner has answered.
        QVERIFY(waits());
        QTest::keyClick(m_dialog.get(), Qt::Key_Escape);
        m_dialog->close();
        QVERIFY(m_dialog->isVisible());
        m_dialog->slotImportResult(OPERATE_STATUS_IMPORT_SUCCEED, 1);
        QVERIFY(waits());
        m_dialog->slotExportEndDlg("Exported!", TipInfo::Success);
        QVERIFY(!waits());
        QTest::keyClick(m_dialog.get(), Qt::Key_Escape);
        QVERIFY(!m_dialog->isVisible());
    }

    void testsTheFile_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<bool>("usable");
        QTest::newRow("names") << 1 << fields(4) << true;
        QTest::newRow("names, short") << 1 << fields(3) << false;
        QTest::newRow("OSD") << 2 << fields(66) << true;
        QTest::newRow("OSD, short") << 2 << fields(65) << false;
        QTest::newRow("KRT") << 3 << "x:KRT\n" + fields(6) << true;
        QTest::newRow("KRT, short") << 3 << "x:KRT\n" + fields(5) << false;
        QTest::newRow("KR-V2") << 3 << "x:KR-V2\r\n" + fields(6) << true;
        QTest::newRow("the first name found decides") << 3 << "GA/T1400 KRT\n" + fields(6) << true;
        QTest::newRow("GA/T1400") << 3 << "x:GA/T1400\n" + fields(10) << true;
        QTest::newRow("GA/T1400, short") << 3 << "x:GA/T1400\n" + fields(9) << false;
        QTest::newRow("GB/T28181") << 4 << "x:GB/T28181\n" + fields(11) << true;
        QTest::newRow("GB/T28181, short") << 4 << "x:GB/T28181\n" + fields(10) << false;
        QTest::newRow("ORMIX") << 4 << "x:ORMIX\n" + fields(5) << true;
        QTest::newRow("other server") << 4 << "x:KRT\n" + fields(20) << false;
        QTest::newRow("title alone") << 4 << QByteArray("x:ORMIX") << false;
        QTest::newRow("addresses") << 5 << fields(10) << true;
        QTest::newRow("addresses, short") << 5 << fields(9) << false;
        QTest::newRow("empty") << 5 << QByteArray() << false;
    }
    void testsTheFile()
    {
        QFETCH(int, type);
        QFETCH(QByteArray, content);
        QFETCH(bool, usable);
        const QString path = m_folder->path() + "settings.csv";
        m_folder->write("settings.csv", content);
        m_dialog->setImportType(ULONG(type));
        m_dialog->show();
        QCOMPARE(messagesDuring([this] { click(m_dialog.get(), "oOkBtn"); }),
                 QStringList("Message: Please select import file."));

        chooseFile(path, [this] { m_dialog->findChild<QPushButton*>("BasicBtn")->click(); });
        QCOMPARE(m_dialog->findChild<QLineEdit*>("lineEdit")->text(), path);
        const QStringList messages = messagesDuring([this] { click(m_dialog.get(), "oOkBtn"); });
        QCOMPARE(messages.join('|'),
                 usable ? ""
                        : "Message: The imported file is invalid. Please export the config and try again.");
        QCOMPARE(*m_requests, usable ? (QList<QVariantList>{{path, false}}) : QList<QVariantList>());
        QCOMPARE(waits(), usable);

        if (!usable) {
            QFile::remove(path);
            QCOMPARE(messagesDuring([this] { click(m_dialog.get(), "oOkBtn"); }),
                     QStringList("Message: Failed to open the file."));
        }
    }

    void countsResults_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<QList<int>>("channels"); // of each device
        QTest::addColumn<QList<QPair<int, int>>>("results");
        QTest::addColumn<QString>("summary");
        using Results = QList<QPair<int, int>>;
        QTest::newRow("addresses") << 5 << QList<int>{1, 4, 1} << Results{{34, 1}, {28, 1}, {34, 1}}
                                   << "Completed. 2 device(s) succeeded, 1 device(s) failed.";
        QTest::newRow("names") << 1 << QList<int>{-1, 4} << Results{{28, 1}, {28, 1}}
                               << "Completed. 2 device(s) succeeded, 0 device(s) failed.";
        QTest::newRow("channels") << 2 << QList<int>{4, 4, 4}
                                  << Results{{28, 1}, {28, 1}, {29, 2}, {1, 4}, {29, 1}, {29, 3}}
                                  << "Completed. 2 channel(s) succeeded, 10 channel(s) failed.";
        QTest::newRow("a failed device counts with its channels")
            << 2 << QList<int>{4, 4} << Results{{1, 1}, {29, 4}}
            << "Completed. 0 channel(s) succeeded, 8 channel(s) failed.";
        QTest::newRow("large device first") << 2 << QList<int>{4, 1} << Results{{29, 4}, {28, 1}}
                                            << "Completed. 1 channel(s) succeeded, 4 channel(s) failed.";
        QTest::newRow("small device first") << 2 << QList<int>{1, 4} << Results{{28, 1}, {1, 4}}
                                            << "Completed. 1 channel(s) succeeded, 4 channel(s) failed.";
    }
    void countsResults()
    {
        QFETCH(int, type);
        QFETCH(QList<int>, channels);
        using Results = QList<QPair<int, int>>;
        QFETCH(Results, results);
        m_folder->write("settings.csv", "KRT ORMIX\n" + fields(66));
        m_dialog->setImportType(ULONG(type));
        chooseFile(m_folder->path() + "settings.csv",
                   [this] { m_dialog->findChild<QPushButton*>("BasicBtn")->click(); });

        QList<CUIDeviceBean> devices;
        for (int count : channels) {
            devices.append(CUIDeviceBean());
            devices.last().m_lChannelNum = count;
        }
        // The same dialog serves again.
        for (int run = 0; run < 2; ++run) {
            m_dialog->show();
            m_dialog->slotSetDevList(devices);
            for (const auto& [status, count] : results) {
                QVERIFY(m_dialog->isVisible());
                m_dialog->slotImportResult(OPERATE_STATUS_E(status), count);
            }
            QVERIFY(!m_dialog->isVisible());
            QTEST(toast(), "summary");
        }
    }

private:
    bool waits() const { return m_dialog->findChild<WaitWidget*>()->isVisible(); }

    static QString toast()
    {
        for (const QLabel* label : TipInfo::getInstance()->findChildren<QLabel*>()) {
            if (!label->text().isEmpty())
                return label->text();
        }
        return {};
    }

    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<CBasicImportDlg> m_dialog;
    std::unique_ptr<QSignalSpy> m_requests;
};

QTEST_MAIN(SettingsFile)
#include "SettingsFile.moc"
