#include "devicetable/CFilterColumn.h"
#include "devicetable/CFilterFrame.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "widgets/CMultiComboBox.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSettings>
#include <QSignalSpy>
#include <QtTest>

/// The filter bar and the choice of columns, and what both remember.
class FilterBar : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        m_guard = std::make_unique<WarningGuard>();
        qRegisterMetaType<stFilterCondition>("stFilterCondition");
    }
    void cleanup()
    {
        m_guard.reset();
        m_folder.reset();
    }

    void startsWithTheUsualTypes()
    {
        CFilterFrame bar;
        const stFilterCondition condition = bar.getFilterCondition();
        QVERIFY(condition.m_bIpc && condition.m_bNvr && condition.m_bDisplayControl &&
                condition.m_bDoorStation && condition.m_bIndoorStation);
        QVERIFY(!condition.m_bOthers && !condition.m_bAllTypes);
    }

    void remembersTheTypes()
    {
        CFilterFrame bar;
        bar.getFilterCondition();
        stFilterCondition told;
        connect(&bar, &CFilterFrame::sigFilter, this, [&](const stFilterCondition& c) { told = c; });
        auto* types = bar.findChild<CMultiComboBox*>();
        for (int id : types->getSelectedMap().keys())
            types->OnTextClosed(id, {});
        QVERIFY(told.m_bAllTypes && !told.m_bIpc && !told.m_bIndoorStation);
        types->OnCheckClicked(true, 5, "Others");
        QVERIFY(!told.m_bAllTypes && told.m_bOthers);

        const stFilterCondition next = CFilterFrame().getFilterCondition();
        QVERIFY(next.m_bOthers && !next.m_bIpc && !next.m_bAllTypes);
    }

    void tellsEachKeywordOnce()
    {
        CFilterFrame bar;
        QSignalSpy told(&bar, &CFilterFrame::sigFilter);
        auto* edit = bar.findChild<QLineEdit*>("oSearchEdit");
        auto* clear = edit->findChild<QPushButton*>();
        QVERIFY(!clear->isEnabled());
        edit->setText("g");
        QCOMPARE(told.last().first().value<stFilterCondition>().m_strKeyword, QString("g"));
        clear->click();
        edit->clear();
        QCOMPARE(told.size(), 2);
        QVERIFY(!clear->isEnabled());
        QVERIFY(!m_folder->read("res/config.ini").contains("IPCSelect"));
    }

    void showsAConditionWithoutTellingIt()
    {
        CFilterFrame bar;
        bar.findChild<QLineEdit*>("oSearchEdit")->setText("gate");
        QSignalSpy told(&bar, &CFilterFrame::sigFilter);
        stFilterCondition condition;
        condition.m_bNvr = true;
        bar.slotSyncFilter(condition);
        QCOMPARE(bar.findChild<CMultiComboBox*>()->getSelectedMap().keys(), QList<int>{1});
        QCOMPARE(told.size(), 0);
    }

    void columnsAreSavedAtOnceAndAppliedLater()
    {
        CFilterColumn panel;
        const QList<QCheckBox*> boxes = panel.findChildren<QCheckBox*>();
        QCOMPARE(boxes.size(), 7);
        QCheckBox* all = boxes.first();
        for (int i = 1; i < boxes.size(); ++i) {
            QVERIFY(!all->isChecked());
            boxes[i]->click();
        }
        QVERIFY(all->isChecked());
        boxes[3]->click();
        QVERIFY(!all->isChecked());

        CUICustomMadeBean choice;
        choice.m_bShowDeviceStatus = true;
        CFilterColumn().getColumnCfg(choice);
        QVERIFY(choice.m_bShowVersion && choice.m_bShowMac && !choice.m_bShowSerialNo && choice.m_bShowPort);
        QVERIFY(choice.m_bShowDeviceStatus);

        panel.show();
        QSignalSpy left(&panel, &CFilterColumn::sigUpdateFilterColumns);
        QEvent leave(QEvent::Leave);
        QApplication::sendEvent(&panel, &leave);
        QCOMPARE(left.size(), 1);
        QVERIFY(!panel.isVisible());
    }

    void allColumnsAtOnce()
    {
        CFilterColumn panel;
        QCheckBox* all = panel.findChild<QCheckBox*>();
        CUICustomMadeBean choice;
        all->click();
        CFilterColumn().getColumnCfg(choice);
        QVERIFY(choice.m_bShowVersion && choice.m_bShowSubnetMask && choice.m_bShowGateway);
        all->click();
        CFilterColumn().getColumnCfg(choice);
        QVERIFY(!choice.m_bShowVersion && !choice.m_bShowPort);
    }

    void aChoiceWithoutVersionIsNone()
    {
        m_folder->write("res/config.ini", "[ListItems]\nShowPort=true\n");
        CUICustomMadeBean choice;
        CFilterColumn().getColumnCfg(choice);
        QVERIFY(!choice.m_bShowPort);
    }

private:
    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_MAIN(FilterBar)
#include "FilterBar.moc"
