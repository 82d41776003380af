#include "devicetable/CFilterFrame.h"
#include "support/ModalAnswers.h"
#include "support/RunningProgram.h"
#include "widgets/CVTTableModel.h"

#include <QLineEdit>
#include <QTableView>

/// A part of the site is looked up and written to a list for the customer.
class Inventory : public QObject
{
    Q_OBJECT

private slots:
    void listsTheDoorStations()
    {
        RunningProgram program(R"({"devices": [
            {"address": "10.64.0.1", "type": 1, "model": "IPC-R4", "name": "Gate camera"},
            {"address": "10.64.0.2", "type": 4, "model": "DOOR-1", "name": "Gate inside"},
            {"address": "10.64.0.3", "type": 4, "model": "DOOR-1", "name": "大门"},
            {"address": "10.64.0.4", "type": 501, "model": "ENC-4", "name": "Encoder"}]})");
        program.start();
        QTRY_COMPARE_WITH_TIMEOUT(program.find<QLabel>("oCntLbl")->text(), QString("4"), 30000);

        // Encoders are not among the types that are shown at first.
        auto* rows = static_cast<CVTTableModel*>(
            child<QTableView>(program.find<CBasicMainWgt>(), "oTableView")->model());
        QTRY_COMPARE(rows->rowCount(), 3);
        program.find<CFilterFrame>()->findChild<QLineEdit*>("oSearchEdit")->setText("door");
        QCOMPARE(rows->rowCount(), 2);
        QCOMPARE(program.find<QLabel>("oCntLbl")->text(), QString("4"));

        rows->checkAll();
        const QString file = program.folder.path() + "doors.csv";
        chooseFile(file, [&] { click(program.window(), "Export"); });
        QTRY_VERIFY(QFile::exists(file));
        const QString list = QString::fromUtf8(program.folder.read("doors.csv"));
        QCOMPARE(list.count("DOOR-1"), 2);
        QVERIFY2(list.contains("Gate inside") && list.contains("大门"), qPrintable(list));
        QVERIFY2(!list.contains("IPC-R4") && !list.contains("870293"), qPrintable(list));
    }
};

QTEST_MAIN(Inventory)
#include "Inventory.moc"
