/*
 * Works the configuration page as a user would: it ticks the devices, presses a button, then waits
 * for a dialog, its banner text or its end. Dialogs are looked up on each call, not stored, so a
 * pointer from an earlier opening isn't reused. One has to be open before awaitBanner() or
 * closeDialog() is called.
 */
#pragma once

#include "CMenuFrame.h"
#include "basicsettings/CBasicCfgDlg.h"
#include "channelsettings/CAdvCfgDlg.h"
#include "support/Eventually.h"
#include "support/Installer.h"
#include "widgets/CResultBanner.h"

/// Works with the configuration centre of the running program and its two settings dialogs.
class CentreUser
{
public:
    explicit CentreUser(const RunningProgram& program) : m_program(program) {}

    CDevCfgMainWgt* page() const { return m_program.find<CDevCfgMainWgt>(); }
    CBasicCfgDlg* dialog() const { return m_program.window()->findChild<CBasicCfgDlg*>(); }
    bool isCovered() const
    {
        // Dialogs are children of the page and can hold a WaitWidget too, which a recursive search
        // might return instead.
        return page()->findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly)->isVisible();
    }

    void pressForAll(const QString& button = "Basic Config") const
    {
        emit m_program.find<CMenuFrame>()->sigShowDevCfgMainWgt();
        QVERIFY(page()->isVisible());
        auto* model = static_cast<CVTTableModel*>(child<QTableView>(page(), "oTableView")->model());
        // Rows are collected only when each device has one; sooner, late devices would stay
        // unticked. Three devices give rows 0, 1, 2.
        QVERIFY(eventually([&] { return model->rowCount() == SiteControl::deviceCount(); }));
        QList<int> rows;
        for (int row = 0; row < model->rowCount(); ++row)
            rows.append(row);
        model->checkOnly(rows);
        Installer(m_program).press(button);
    }
    bool openForAll() const
    {
        pressForAll();
        return eventually([this] { return dialog() && dialog()->isVisible(); });
    }
    /// Null when the channel settings don't open.
    CAdvCfgDlg* openAdvancedForAll() const
    {
        pressForAll("Advanced Config");
        // A time-out needs no handling here, as the lookup below then returns null.
        eventually([this] { return page()->findChild<CAdvCfgDlg*>(); });
        return page()->findChild<CAdvCfgDlg*>();
    }

    // These two take the basic settings unless another dialog is named.
    QString awaitBanner(const QWidget* in = nullptr) const
    {
        const auto* banner = child<CResultBanner>(in ? in : dialog());
        eventually([banner] { return !banner->text().isEmpty(); });
        return banner->text();
    }
    bool closeDialog(QWidget* which = nullptr) const
    {
        // Turns null when the dialog is deleted, so the wait can notice that without touching a
        // dead object.
        const QPointer<QWidget> closing = which ? which : dialog();
        QTest::keyClick(closing.data(), Qt::Key_Escape);
        return eventually(
            [&] { return !closing && SiteControl::openSessions() + SiteControl::openStreams() == 0; });
    }

private:
    const RunningProgram& m_program;
};
