#include "devicelist/CSearchCfg.h"

#include "base/Common.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "widgets/IpWidget.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTableWidget>
#include <QtTest>

#include <memory>

namespace
{

using Ranges = QList<QPair<QString, QString>>;

const QPair<QString, QString> Everywhere("0.0.0.0", "0.0.0.0");

QByteArray rangeFile(const QByteArray& content)
{
    return "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n<root>" + content + "</root>\n";
}

} // namespace

class SearchSettingsTest : public QObject
{
    Q_OBJECT
private:
    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<CSearchCfg> m_dialog;

    /// A new dialog, as the program has it after a start, shown with these defaults.
    void open(const CUISearchModeBean& defaults = {})
    {
        m_dialog = std::make_unique<CSearchCfg>();
        show(defaults);
    }
    void show(const CUISearchModeBean& defaults = {})
    {
        m_dialog->loadSearchCfg(defaults);
        m_dialog->show();
        QVERIFY(QTest::qWaitForWindowActive(m_dialog.get()));
    }
    QStringList pressOk() const
    {
        return messagesDuring([this] { child<QPushButton>(m_dialog.get(), "oSaveBtn")->click(); });
    }
    CUISearchModeBean saved() const
    {
        CUISearchModeBean settings;
        CSearchCfg().getSearchCfg(settings);
        return settings;
    }

    int rows() const { return child<QTableWidget>(m_dialog.get(), "tableWidget")->rowCount(); }
    QWidget* row(int index) const
    {
        return child<QTableWidget>(m_dialog.get(), "tableWidget")->cellWidget(index, 0);
    }
    template <class Widget>
    Widget* inRow(int index, const char* name) const
    {
        return row(index)->findChild<Widget*>(name);
    }
    QString tip(int index) const { return inRow<QLabel>(index, "labErrorTip")->text(); }
    void setRange(int index, const char* first, const char* last) const
    {
        inRow<IpWidget>(index, "IpRangeStart")->setText(first);
        inRow<IpWidget>(index, "IpRangeEnd")->setText(last);
    }
    void addRange(const char* first, const char* last) const
    {
        inRow<QPushButton>(rows() - 1, "oAddIPBtn")->click();
        setRange(rows() - 1, first, last);
    }

private slots:
    void init() { m_folder = std::make_unique<ProgramFolder>(); }
    void cleanup()
    {
        m_dialog.reset();
        m_folder.reset();
    }

    void firstStartSearchesEverywhere()
    {
        CUISearchModeBean settings;
        settings.m_strUserName = "installer";
        open(settings);
        QVERIFY(child<QCheckBox>(m_dialog.get(), "oCurrentIP")->isChecked());
        QVERIFY(!child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->isChecked());
        QCOMPARE(child<QLineEdit>(m_dialog.get(), "oUserEdt")->text(), QString("installer"));
        QCOMPARE(rows(), 1);
        QVERIFY(!inRow<QWidget>(0, "oPartA")->isEnabled());

        m_dialog->getSearchCfg(settings);
        QCOMPARE(settings.m_strUserName, QString("installer")); // nothing was saved yet
        QCOMPARE(settings.m_lstIpRange, Ranges({Everywhere}));
        QVERIFY(!QFile::exists(m_folder->path() + "res/IPRangeConfig.xml"));
    }

    void savesOnlyWithOk()
    {
        const WarningGuard guard;
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        setRange(0, "192.168.1.2", "192.168.1.200");
        addRange("10.0.0.1", "10.0.0.9");
        child<QLineEdit>(m_dialog.get(), "oUserEdt")->setText("installer");
        child<QLineEdit>(m_dialog.get(), "oPwdEdt")->setText(QStringLiteral("Ger\u00e4t 7"));
        child<QPushButton>(m_dialog.get(), "BasicBtn")->click();
        QCOMPARE(m_dialog->result(), int(QDialog::Rejected));
        QCOMPARE(saved().m_lstIpRange, Ranges({Everywhere}));

        show();
        QCOMPARE(rows(), 1);
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        setRange(0, "192.168.1.2", "192.168.1.200");
        addRange("", "");
        addRange("10.0.0.1", "10.0.0.9");
        child<QLineEdit>(m_dialog.get(), "oUserEdt")->setText("installer");
        child<QLineEdit>(m_dialog.get(), "oPwdEdt")->setText(QStringLiteral("Ger\u00e4t 7"));
        QCOMPARE(pressOk(), QStringList());
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));

        const Ranges ranges{{"192.168.1.2", "192.168.1.200"}, {"10.0.0.1", "10.0.0.9"}};
        const CUISearchModeBean settings = saved();
        QVERIFY(settings.m_bAutoSearch);
        QVERIFY(settings.m_bSpecifiedSearch);
        QCOMPARE(settings.m_strUserName, QString("installer"));
        QCOMPARE(settings.m_strPassword, QStringLiteral("Ger\u00e4t 7"));
        QCOMPARE(settings.m_lstIpRange, ranges + Ranges{Everywhere});
        QVERIFY(!m_folder->read("res/config.ini").contains("Ger"));
        const QByteArray file = m_folder->read("res/IPRangeConfig.xml");
        QVERIFY(file.contains("<IPAddress2>10.0.0.1-10.0.0.9</IPAddress2>"));

        show();
        QCOMPARE(rows(), 2);
        QCOMPARE(inRow<IpWidget>(1, "IpRangeEnd")->text(false), QString("10.0.0.9"));
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        QCOMPARE(rows(), 1);
        QCOMPARE(pressOk(), QStringList());
        QCOMPARE(saved().m_lstIpRange, Ranges({Everywhere}));
    }

    void readsWhatIsStored()
    {
        m_folder->write("res/config.ini",
                        "[DevSearch]\nEnableAutoSearch=false\nEnableSpecifiedSearch=false\n");
        m_folder->write("res/IPRangeConfig.xml",
                        rangeFile("<IPAddress1>10.0.0.1-10.0.0.2</IPAddress1><IPAddress3>10.0.0.5-10.0.0.6"
                                  "</IPAddress3><IPAddress4>10.0.0.7</IPAddress4><Other>1-2</Other>"));
        const CUISearchModeBean settings = saved();
        QVERIFY(settings.m_bAutoSearch);
        QCOMPARE(settings.m_strUserName, QString("admin"));
        QCOMPARE(settings.m_strPassword, QString("870293"));
        QCOMPARE(settings.m_lstIpRange,
                 Ranges({{"10.0.0.1", "10.0.0.2"}, {"10.0.0.5", "10.0.0.6"}, Everywhere}));
    }

    void oneKindOfSearchIsAlwaysOn()
    {
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        child<QCheckBox>(m_dialog.get(), "oCurrentIP")->click();
        QVERIFY(!child<QCheckBox>(m_dialog.get(), "oCurrentIP")->isChecked());
        setRange(0, "10.0.0.1", "10.0.0.2");
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        QVERIFY(child<QCheckBox>(m_dialog.get(), "oCurrentIP")->isChecked());
        QVERIFY(!inRow<QWidget>(0, "oPartA")->isEnabled());
        QCOMPARE(inRow<IpWidget>(0, "IpRangeStart")->text(true), QString());
    }

    void tellsWhatIsWrongWithARange()
    {
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        const QString invalid = "Error: Please enter valid IP addresses.";
        QCOMPARE(pressOk(), QStringList(invalid)); // nothing typed

        setRange(0, "10.0.0.9", "10.0.0.8");
        QCOMPARE(tip(0), QString("The end IP address must be greater than the start IP address."));
        QCOMPARE(pressOk(), QStringList());
        QVERIFY(m_dialog->isVisible());
        setRange(0, "10.0.0.9", "10.0.0.18");
        QCOMPARE(tip(0), QString("Discovered device(s): 10"));
        QCOMPARE(pressOk(), QStringList());
        QVERIFY(!m_dialog->isVisible());
    }

    void countsEachAddressOnce()
    {
        const QString tooMany = "The number of devices discovered has exceeded the limit 10000.";
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        setRange(0, "10.0.0.1", "10.0.20.255"); // 21 networks of 255 addresses
        addRange("10.0.0.1", "10.0.20.255");
        addRange("10.0.20.1", "10.0.38.255");
        QCOMPARE(tip(2), QString("Discovered device(s): 4863"));
        addRange("10.1.0.1", "10.1.0.55"); // 9945 + 55
        QCOMPARE(tip(3), QString("Discovered device(s): 55"));
        addRange("10.2.0.1", "10.2.0.1");
        QCOMPARE(tip(4), tooMany);
        addRange("10.0.0.1", "10.0.0.1");
        QCOMPARE(tip(5), tooMany);
        QCOMPARE(pressOk(), QStringList());
        QVERIFY(m_dialog->isVisible());

        inRow<QPushButton>(3, "oDelIPBtn")->click();
        QCOMPARE(rows(), 5);
        QCOMPARE(tip(3), QString("Discovered device(s): 1"));
        QCOMPARE(tip(4), QString("Discovered device(s): 1"));
        pressOk();
        QVERIFY(!m_dialog->isVisible());
        QCOMPARE(saved().m_lstIpRange.size(), 6);
    }

    void hasRoomForFortyRanges()
    {
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->click();
        setRange(0, "10.7.0.1", "10.7.0.1");
        QVERIFY(!inRow<QWidget>(0, "oDelIPBtn")->isVisible());
        for (int i = 1; i < 40; ++i) {
            QVERIFY(inRow<QWidget>(i - 1, "oAddIPBtn")->isVisible());
            inRow<QPushButton>(i - 1, "oAddIPBtn")->click();
            QCOMPARE(inRow<IpWidget>(i, "IpRangeStart")->text(false), QString("10.7.0.0"));
        }
        QVERIFY(!inRow<QWidget>(39, "oAddIPBtn")->isVisible());
        QVERIFY(inRow<QWidget>(39, "oDelIPBtn")->isVisible());
        QCOMPARE(m_dialog->height(), 7 * 58 + 200);
        inRow<QPushButton>(0, "oDelIPBtn")->click();
        QCOMPARE(rows(), 39);
        QVERIFY(inRow<QWidget>(38, "oAddIPBtn")->isVisible());
    }

    void canBeFilledInWithTheKeyboard()
    {
        const WarningGuard guard;
        open();
        const auto type = [](const char* text) {
            for (; *text; ++text)
                QTest::keyClick(QApplication::focusWidget(), *text);
        };
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->setFocus();
        type(" 172.16.5.20\t\t\t\t21\t"); // ends on the button for another row
        QCOMPARE(tip(0), QString("Discovered device(s): 2"));
        type(" 10.0.0.1\t\t\t\t3\r");
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
        QCOMPARE(saved().m_lstIpRange,
                 Ranges({{"172.16.5.20", "172.16.5.21"}, {"10.0.0.1", "10.0.0.3"}, Everywhere}));
    }

    void tellsWhenItCannotSave()
    {
        open();
        m_folder->write("res/IPRangeConfig.xml/in-the-way", "");
        QCOMPARE(pressOk(), QStringList("Error: Unable to save!"));
        QVERIFY(m_dialog->isVisible());
    }

    void putsTheRangesBackWhenTheRestCannotBeSaved()
    {
        open();
        child<QCheckBox>(m_dialog.get(), "oSpecifiedIP")->setChecked(true);
        inRow<IpWidget>(0, "IpRangeStart")->setText("172.16.5.20");
        inRow<IpWidget>(0, "IpRangeEnd")->setText("172.16.5.21");
        QFile::remove(getConfigPath());
        m_folder->write("res/config.ini/in-the-way", "");
        QCOMPARE(pressOk(), QStringList("Error: Unable to save!"));
        QVERIFY(m_folder->read("res/IPRangeConfig.xml").contains("root"));
        QVERIFY(!m_folder->read("res/IPRangeConfig.xml").contains("172.16.5.20"));
    }
};

QTEST_MAIN(SearchSettingsTest)
#include "SearchSettings.moc"
