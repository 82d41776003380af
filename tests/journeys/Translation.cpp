/*
 * Walks through the running program in a made-up language and fails when the proofreader finds
 * something in what it shows. Before each test function a fresh Visitor starts the program on a
 * simulated site, and the functions steer it with choose(), press() and visit(), while read()
 * hands each window to the one Proofreader of that Visitor. Its findings are gathered until
 * cleanup(), so one function can report many at once. The made-up translator is shared by all
 * functions and has to be installed again before a function that removes it ends. A few functions
 * open no window and compare texts or stored settings directly.
 */
#include "CMenuFrame.h"
#include "CTitleFrame.h"
#include "CUpgradeCardWgt.h"
#include "CustomUpgradeMenu.h"
#include "base/Common.h"
#include "configcentre/CKVMCfgTabelModel.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/CFilterColumn.h"
#include "maintenance/CPasswordDlg.h"
#include "model/StatusText.h"
#include "projects/CProjectCardWgt.h"
#include "solution/CSolutionMainView.h"
#include "solution/CSolutionSettings.h"
#include "solution/CSoultionUgdForm.h"
#include "solution/CUgdUpdateCase.h"
#include "support/Installer.h"
#include "support/Proofreader.h"
#include "upgrade/CMaintainThread.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "upgradetables/CUgdDownload.h"
#include "widgets/CResultBanner.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"

namespace
{

// The names in it have no small letters, which would pass for English.
const char Site[] = R"({"devices": [
    {"address": "10.64.0.1", "model": "IPC-R4", "version": "X.5.1.D1", "profile": "rich", "name": "A",
     "capabilityFile": ["VMServer", "SmartTms"]},
    {"address": "10.64.0.2", "model": "IPC-R4", "version": "X.5.1.D1", "name": "B", "password": "other"},
    {"address": "10.64.0.3", "type": 101, "model": "REC-8", "version": "X.5.1.D1", "profile": "recorder",
     "name": "C", "channels": [{"lapi": true, "access": 2}, {"lapi": true, "access": 2}]},
    {"address": "10.64.0.5", "type": 201, "model": "DISP-9", "profile": "display", "name": "E",
     "displayer": ["ManageService", "KVM"], "workingMode": 5}],
    "latestVersions": {"IPC-R4": "X.5.4.D2", "REC-8": "X.5.4.D5"},
    "solutions": [{"type": "S", "name": "T", "versions": [{"version": "V1", "models": [
        ["IPC-R4", "X.5.2.D1", "X.5.4.D2"], ["REC-8", "X.5.2.D1", "X.5.4.D5"]]}]}]})";
// These have to match addresses in Site, since choose() ends the whole run when no row has the
// address it is given.
const QString Camera = "10.64.0.1";
const QString Recorder = "10.64.0.3";
const QString Display = "10.64.0.5";

/// Names of the program and its language, what devices tell, paths and addresses of channels.
const QString Data =
    R"(Site Toolkit|^English$|^(admin|installer|Recorded)$|^Camera \d+$|(^| )/\S+|\S+\.example\S*|_Channel\d+)";

/// Somebody who opens everything in the running program and reads it. With PICTURES in the environment,
/// a picture of each view goes into that folder.
class Visitor
{
public:
    Visitor()
    {
        CMaintainThread::setTimeScale(20);
        program.start();
        // A QVERIFY would only leave the constructor, so qFatal ends the run: without the full
        // list no test could do its work.
        if (!list.seesDevices(SiteControl::deviceCount()))
            qFatal("The site was not found");
    }

    // Waits until no WaitWidget is visible, lets the layouts settle and only then proofreads, so
    // that texts are measured at their final size. The window must not be null.
    void read(QWidget* window)
    {
        if (!QTest::qWaitFor([window] { return !isBusy(window); }, 60000))
            qFatal("%s stays busy", window->metaObject()->className());
        // Layouts inside layouts settle one after the other.
        for (int depth = 0; depth < 5; ++depth)
            QCoreApplication::sendPostedEvents();
        proofreader.read(window);
        if (qEnvironmentVariableIsSet("PICTURES")) {
            // Static, so the numbering goes on from one Visitor to the next and pictures of an
            // earlier test function are not overwritten. The first is 101.png, and three digits
            // keep the names in order up to 999.
            static int number = 100;
            QPixmap picture(window->size());
            window->render(&picture);
            picture.save(qEnvironmentVariable("PICTURES") + QString("/%1.png").arg(++number));
        }
    }
    void readWindow() { read(program.window()); }

    /// Reads every page of the dialog that the action opens, lets `inside` go on there, and closes it.
    void visit(const std::function<void()>& action, const std::function<void(QWidget*)>& inside = {})
    {
        // The action may block in the exec() of a dialog, so it cannot simply be called here. It
        // is queued instead, and a timer that also ticks inside such a nested event loop looks for
        // the new dialog, deals with it and closes it. Only then can the action return and `loop`
        // end.
        bool isDone = false;
        QObject context;
        QTimer::singleShot(0, &context, action);
        // Dialogs in m_open are passed over, so a visit from within `inside` finds the inner
        // dialog and not the one around it.
        const auto isNew = [this](QWidget* window) {
            return window->isVisible() && qobject_cast<DialogEx*>(window) && !m_open.contains(window);
        };
        QEventLoop loop;
        QTimer look;
        QObject::connect(&look, &QTimer::timeout, [&] {
            const QWidgetList windows = QApplication::topLevelWidgets();
            const auto found = std::find_if(windows.cbegin(), windows.cend(), isNew);
            if (found == windows.cend())
                return;
            // Reading runs the event loop, so a timer still ticking would enter this handler again
            // for the same or another dialog.
            look.stop();
            // `inside` may press a button that closes and deletes the dialog; the QPointer is null
            // in that case and the dialog is left alone below.
            const QPointer<QWidget> dialog = *found;
            // From here on press() works on this dialog. Nested visits add and remove their own
            // entries in between, so m_open works as a stack and removeLast() takes away exactly
            // this one.
            m_open << dialog;
            readPages(dialog);
            if (inside)
                inside(dialog);
            m_open.removeLast();
            if (dialog && dialog->isVisible())
                static_cast<QDialog*>(dialog.data())->reject();
            isDone = true;
            loop.quit();
        });
        look.start(5);
        // Ends the wait when no dialog turns up. If the time runs out while a dialog is still
        // being read, the handler finishes first, so isDone is already true when it is checked.
        QTimer::singleShot(30000, &loop, &QEventLoop::quit);
        loop.exec();
        QVERIFY2(isDone, "No dialog opened");
    }
    // The button is looked up when the queued action runs, and then in the window that is foremost
    // at that time.
    void visit(const QString& button, const std::function<void(QWidget*)>& inside = {})
    {
        visit([&] { press(button); }, inside);
    }
    /// A button or menu entry of the foremost window, by its English text or its name.
    void press(const QString& text) const
    {
        QWidget* window = m_open.isEmpty() ? program.window() : m_open.last();
        // Buttons must be visible, as hidden pages may hold one with the same text. The first
        // match wins. An object name also finds buttons without text and does not depend on the
        // language.
        for (QAbstractButton* button : window->findChildren<QAbstractButton*>()) {
            if (button->isVisible() &&
                (button->text() == MadeUpLanguage::of(text) || button->objectName() == text))
                return button->click();
        }
        // Entries count even while their menu is closed, so no menu has to be opened first.
        for (QAction* action : window->findChildren<QAction*>()) {
            if (action->text() == MadeUpLanguage::of(text))
                return action->trigger();
        }
        qFatal("The window offers no %s", qPrintable(text));
    }
    /// Checks one device in the table of the page, and makes its row the current one.
    void choose(const QString& address) const
    {
        // Unlike press(), this looks in the main window even while a dialog is open.
        auto* table = child<CVTTableView>(program.window());
        auto* model = static_cast<CVTTableModel*>(table->model());
        for (int row = 0; row < model->rowCount(); ++row) {
            if (model->device(row)->m_strIp == address) {
                table->setCurrentIndex(model->index(row, 1));
                return model->checkOnly({row});
            }
        }
        qFatal("The table has no %s", qPrintable(address));
    }

    // The order matters: `list` is built from `program`, so it has to be created after it and
    // destroyed before it.
    RunningProgram program{Site};
    const Installer list{program};
    Proofreader proofreader{Data};

private:
    static bool isBusy(const QWidget* window)
    {
        const QList<WaitWidget*> overlays = window->findChildren<WaitWidget*>();
        return std::any_of(overlays.cbegin(), overlays.cend(), std::mem_fn(&QWidget::isVisible));
    }

    // Reads the dialog as it opened, then clicks its way through the other pages. It ends on the
    // last page reached, so whoever needs a certain page in `inside` has to press its button
    // again.
    void readPages(QWidget* dialog)
    {
        read(dialog);
        // The side pages, also those whose buttons are hidden, and the modes of a dialog that has no pages.
        QList<QAbstractButton*> choices = dialog->findChildren<QAbstractButton*>("oCfgBtn");
        if (choices.isEmpty()) {
            for (QRadioButton* mode : dialog->findChildren<QRadioButton*>())
                choices << mode;
        }
        // The state is asked at each button's turn. With the first of three exclusive buttons
        // checked at the start, that page has been read already and the other two are clicked.
        // With the second checked, a click on the first unchecks it, so the second page is read
        // twice but none is left out.
        for (QAbstractButton* choice : qAsConst(choices)) {
            if (choice->isChecked())
                continue;
            // click() also works on a hidden button, which press() would not find.
            choice->click();
            read(dialog);
            for (QTabBar* tabs : dialog->findChildren<QTabBar*>()) {
                // The page was just read with its current tab, so the loop begins at the second
                // one. Visibility is asked because findChildren() also returns the tab bars of
                // pages that are not on show.
                for (int tab = 1; tabs->isVisible() && tab < tabs->count(); ++tab) {
                    tabs->setCurrentIndex(tab);
                    read(dialog);
                }
            }
        }
        if (auto* tree = dialog->findChild<QTreeWidget*>()) {
            for (int page = 1; page < tree->topLevelItemCount(); ++page) {
                // The rectangle of an item is given in coordinates of the viewport, so the click
                // has to go there and not to the tree itself.
                QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                                  tree->visualItemRect(tree->topLevelItem(page)).center());
                read(dialog);
            }
        }
    }

    QWidgetList m_open;
};

} // namespace

/// In another language no English is left, and texts that are a third longer still fit.
class Translation : public QObject
{
    Q_OBJECT

public:
    /// The offscreen platform has a screen of 800 x 600, too small for the window.
    static void initMain()
    {
        // Qt reads the scale factor when the application object is created, and QTEST_MAIN calls
        // initMain() before that. At 0.5 the 800 x 600 screen offers 1600 x 1200 logical pixels.
        if (qgetenv("QT_QPA_PLATFORM") == "offscreen")
            qputenv("QT_SCALE_FACTOR", "0.5");
    }

private slots:
    // Happens once, before the first Visitor, so that the program builds its windows in the
    // made-up language from the start.
    void initTestCase() { QVERIFY(QCoreApplication::installTranslator(&m_language)); }
    void init() { m_visitor = std::make_unique<Visitor>(); }
    // Runs after a failed function too. The findings are copied first because the proofreader goes
    // with the Visitor, and the program is closed and everything printed before the comparison,
    // which returns at once when it fails.
    void cleanup()
    {
        const QStringList findings = m_visitor->proofreader.findings();
        m_visitor.reset();
        for (const QString& finding : findings)
            qInfo().noquote() << finding;
        QCOMPARE(findings.size(), 0);
    }

    // Covers the start page: dialogs that need no device, those for a chosen camera, and widgets
    // that are shown by hand. The strings are English texts or object names, as press() takes
    // both.
    void deviceList()
    {
        Visitor& visitor = *m_visitor;
        visitor.readWindow();
        for (const char* button :
             {"Search Settings", "Add", "oSystemCfg", "btnAddPro", "btnShowPro", "CustomCloseBtn"})
            visitor.visit(button);
        visitor.visit([&] { emit visitor.program.find<CTitleFrame>()->sigShowAbout(); });
        for (const char* button : {"Edit", "Change Password", "Modify Network Parameters",
                                   "Batch Import Modifications", "Restart", "Maintenance", "Save Device"}) {
            // Choosing again in each round gives every dialog one checked and current camera,
            // whatever the dialog before has left behind.
            visitor.choose(Camera);
            visitor.visit(button);
        }
        auto* table = visitor.program.find<CBasicTableView>();
        // These signals have no parameters, which lets them share one list, and they name no
        // device; the row has to be chosen first.
        for (auto icon : {&CBasicTableView::sigEdit, &CBasicTableView::sigDetails,
                          &CBasicTableView::sigCloudServe, &CBasicTableView::sigPreview}) {
            visitor.choose(Camera);
            visitor.visit([&] { emit(table->*icon)(); });
        }
        // Lives on the stack although it has a parent, so it must be gone before cleanup()
        // destroys the program, and it is: it ends with this function.
        CPasswordDlg filePassword(visitor.program.window());
        filePassword.setWindowTitle({});
        visitor.visit([&] { filePassword.show(); });
        CFilterColumn columns;
        // These are read directly, since visit() would wait for a new DialogEx.
        for (QWidget* card : QWidgetList{&columns, visitor.program.find<CProjectCardWgt>(),
                                         visitor.program.find<CUpgradeCardWgt>()}) {
            card->show();
            visitor.read(card);
        }
    }

    void configurationCentre()
    {
        Visitor& visitor = *m_visitor;
        emit visitor.program.find<CMenuFrame>()->sigShowDevCfgMainWgt();
        visitor.readWindow();
        const QList<QPair<QString, QString>> steps = {{Camera, "Basic Config"},
                                                      {Camera, "Advanced Config"},
                                                      {Camera, "Modify Device Name"},
                                                      {Camera, "Modify OSD"},
                                                      {Camera, "Management Server"},
                                                      {Camera, "Intelligent Server"},
                                                      {Display, "Display and Control Config"}};
        for (const auto& [device, button] : steps) {
            visitor.choose(device);
            visitor.visit(button);
            // The main window is read again after each dialog, as its contents may have changed.
            visitor.readWindow();
        }
        visitor.choose(Camera);
        // visit() has read all pages as they first appear by the time this function runs; it only
        // adds what needs further clicks.
        visitor.visit("Basic Config", [&](QWidget* dialog) {
            visitor.visit("View Details");
            // Fields that show only once something is switched on.
            for (const char* page : {"Time", "SNMP", "VRP"}) {
                visitor.press(page);
                visitor.press("On");
                visitor.read(dialog);
            }
        });
        visitor.visit("Advanced Config", [&](QWidget* dialog) {
            click(dialog, MadeUpLanguage::of("Motion Detection"));
            visitor.read(dialog);
            // The button for the next visit has to be visible before press() can find it, so its
            // tab is brought to the front.
            child<QTabBar>(dialog)->setCurrentIndex(1);
            visitor.visit("Edit");
            visitor.press("Image");
            visitor.read(dialog);
            for (QComboBox* combo : dialog->findChildren<QComboBox*>()) {
                // findText() gives -1 where the entry is missing, so other combo boxes keep their
                // choice, while an entry at position 0 still counts.
                if (const int entry = combo->findText(MadeUpLanguage::of("Multiple Scenes")); entry >= 0)
                    combo->setCurrentIndex(entry);
            }
            visitor.read(dialog);
        });
        visitor.choose(Recorder);
        visitor.visit("Advanced Config", [&](QWidget* dialog) {
            visitor.press("Image");
            visitor.read(dialog);
            visitor.visit("Copy To");
        });
    }

    void customUpgrade()
    {
        Visitor& visitor = *m_visitor;
        // A QFrame has no click() as buttons have, so a real mouse click is sent.
        QTest::mouseClick(child<QFrame>(visitor.program.find<CustomUpgradeMenu>(), "oMenuFrm"),
                          Qt::LeftButton);
        visitor.program.window()->onShowUgdMainWgt(CUpgradeCenterForm::Custom);
        visitor.readWindow();
        visitor.choose(Camera);
        visitor.visit("Device Upgrade", [&](QWidget*) {
            visitor.press("Template File");
            visitor.visit("Check and Download");
        });
        // The same text as in the dialog above, but m_open is empty again, so this presses the
        // button of the main window.
        visitor.visit("Check and Download");
        // The recorder is the only device in Site with channels.
        visitor.choose(Recorder);
        visitor.visit("Channel Upgrade");
        visitor.choose(Camera);
        visitor.visit("Export Upgrade Report");
    }

    void solutionUpgrade()
    {
        Visitor& visitor = *m_visitor;
        visitor.program.window()->onShowUgdMainWgt(CUpgradeCenterForm::Solution);
        visitor.readWindow();
        // A key acts like a choice by the user. setCurrentIndex() would not emit activated(),
        // which a combo box sends only for such choices.
        QTest::keyClick(visitor.program.find<QComboBox>("oChoseCaseCbx"), Qt::Key_Down);
        visitor.readWindow();
        visitor.press("Next");
        visitor.readWindow();
        visitor.choose(Camera);
        // OK may close the dialog; visit() copes with that and does not reject it a second time.
        visitor.visit("Download and Upgrade", [&](QWidget*) { visitor.press("OK"); });
        QTRY_VERIFY(visitor.program.find<CSolutionMainView>()->isVisible());
        visitor.readWindow();
        // The view was read just before, and is read again once this frame is enabled, so both
        // states are proofread. The wait may last up to 90 seconds.
        QTRY_VERIFY_WITH_TIMEOUT(visitor.program.find<QWidget>("oSolutionVerFrm")->isEnabled(), 90000);
        visitor.readWindow();
        visitor.visit("Check for Updates");
        visitor.visit([&] { visitor.program.find<CUgdUpdateCase>()->show(); });
        // Fills the result by hand with one device marked as downloaded, so the dialog has a row
        // to show without any real download. The path fits the pattern for paths in Data.
        visitor.visit([&] {
            CUIDeviceBean downloaded;
            downloaded.m_enUpgradeStatus = OPERATE_STATUS_DOWNLOAD_SUCCEED;
            auto* result = child<CUgdDownload>(visitor.program.find<CSoultionUgdForm>());
            result->setDownloadResult("/packages", {downloaded});
            result->show();
        });
        visitor.press("Change Solution");
        visitor.readWindow();
    }

    // Stores a choice under the translated name of a project and reads it back under the English
    // name with no translator. Both have to lead to the same entry, or a change of language would
    // lose the choice.
    void storedChoiceOutlivesTheLanguage()
    {
        CUgdCaseDetailInfo choice;
        choice.type = choice.name = choice.version = "V7";
        for (const char* project : {"Default Project", "Historical Project"}) {
            QVERIFY(CSolutionSettings(MadeUpLanguage::of(project)).storeCase(choice));
            QCoreApplication::removeTranslator(&m_language);
            const QString inEnglish = CSolutionSettings(project).caseVersion();
            // Installed again before the comparison, because a failing QCOMPARE returns and would
            // leave later functions without the language.
            QCoreApplication::installTranslator(&m_language);
            QCOMPARE(inEnglish, choice.version);
        }
    }

    void longMessages()
    {
        const QString text = MadeUpLanguage::of(
            "The upgrade progress will be lost if you close the program now. Do you want to continue?");
        m_visitor->visit([&] { showWarning(m_visitor->program.window(), text); });
        // The tip is handed to read() directly, as it does not come through visit().
        TipInfo::getInstance()->showTip(TipInfo::Error, text);
        m_visitor->read(TipInfo::getInstance());
        emit m_visitor->program.find<CMenuFrame>()->sigShowDevCfgMainWgt();
        m_visitor->readWindow();
        m_visitor->choose(Camera);
        m_visitor->visit("Basic Config", [&](QWidget* dialog) {
            child<CResultBanner>(dialog)->showResult(text, false);
            m_visitor->read(dialog);
        });
    }

    /// Most of these texts come only with a failure or with a rare device.
    void textsOfCodes()
    {
        CUIDeviceBean dev;
        for (int code = 0; code < 100; ++code) {
            // Both states get the same code, so with code 7, for example, all six texts are asked
            // for 7. Codes without a meaning of their own are asked as well.
            dev.m_enOperateStatus = dev.m_enUpgradeStatus = code;
            for (const QString& text :
                 {operateStatusText(dev), upgradeStatusText(dev), customUpgradeStatusText(dev),
                  upgradeProgressText(dev), upgradeFailReasonText(dev), CKVMCfgTabelModel::speedText(code)})
                QVERIFY2(!MadeUpLanguage::hasEnglish(text), qPrintable(text));
        }
    }

    /// English users read corrected texts. Files that the program reads again keep theirs, and whoever copies
    /// the corrections for another language finds none of them finished.
    void englishSpelling()
    {
        QFile file(SOURCE_FOLDER "/../res/lang/lang_Eng.ts");
        QDomDocument document;
        QVERIFY(document.setContent(&file));
        const QDomNodeList corrections = document.elementsByTagName("message");
        QVERIFY(!corrections.isEmpty());
        for (int i = 0; i < corrections.size(); ++i) {
            const QDomNode correction = corrections.at(i);
            // In a .ts file each message lies inside its context element, whose name is a sibling
            // of the message.
            const QString context = correction.parentNode().firstChildElement("name").text();
            const QString text = correction.firstChildElement("source").text();
            // A translation is looked up by context and source text. A correction whose text has
            // since changed in the sources would simply never apply, so it has to fail here.
            QVERIFY2(m_language.knows(context, text), qPrintable(context + ": " + text));
            QCOMPARE(correction.firstChildElement("translation").attribute("type"), "unfinished");
        }

        QCoreApplication::removeTranslator(&m_language);
        const auto listedTexts = [] {
            QStringList texts;
            CUIDeviceBean dev;
            for (dev.m_enOperateStatus = 0; dev.m_enOperateStatus < 100; ++dev.m_enOperateStatus)
                texts.append(operateStatusText(dev));
            return texts;
        };
        // No translator is installed at this point, so these are the texts as they stand in the
        // code.
        const QStringList inTheSources = listedTexts();
        QTranslator english;
        // Only remembered here and checked further down: a QVERIFY at this place would return
        // while the made-up language is removed.
        const bool isLoaded = english.load("lang_Eng.qm", getResourcesDir() + "lang/");
        QCoreApplication::installTranslator(&english);
        CUIDeviceBean waiting;
        waiting.m_enUpgradeStatus = OPERATE_STATUS_WAIT_UPGRADE;
        const QString corrected = customUpgradeStatusText(waiting);
        const QStringList inEnglish = listedTexts();
        QCoreApplication::removeTranslator(&english);
        QCoreApplication::installTranslator(&m_language);
        QVERIFY(isLoaded);
        // Proves that the corrections were in force. Without it, the comparison of the two lists
        // would also pass if the file translated nothing at all.
        QCOMPARE(corrected, "Waiting for upgrade");
        QCOMPARE(inEnglish, inTheSources);
    }

private:
    // Declared before m_visitor, so it is destroyed after the program that uses it.
    MadeUpLanguage m_language{LUPDATE, SOURCE_FOLDER};
    std::unique_ptr<Visitor> m_visitor;
};

QTEST_MAIN(Translation)
#include "Translation.moc"
