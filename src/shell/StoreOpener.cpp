/*
 * Opens the database when constructed and, while another program holds it, tries again every
 * second. Both ways go through open(), which starts or stops the timer according to the state it
 * finds, and tell() turns that state into at most one message. sigOpenedLate comes only from a
 * retry, never from the constructor.
 */
#include "StoreOpener.h"

#include "base/CVTLogThread.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "store/DbResult.h"
#include "widgets/Messages.h"

#include <QWidget>

StoreOpener::StoreOpener(QWidget* window) : QObject(window), m_window(window)
{
    m_retry.setInterval(1000);
    connect(&m_retry, &QTimer::timeout, this, &StoreOpener::tryAgain);
    tell(open());
}

DatabaseState StoreOpener::open()
{
    DatabaseState state;
    if (CDbManager::initDatabase(&state) != DB_OK)
        LOG_INFO("db init failed");
    CDevManager::instance();
    CProManager::instance();
    // Another program can also take the file between the check and the reading.
    if (CDbManager::IsOutOfReach() && state.condition == DatabaseState::Usable)
        state.condition = DatabaseState::Held;

    // Only a held file is worth polling. A database that is unusable for another reason stops the
    // timer, also when a retry finds it so.
    if (CDbManager::IsOutOfReach() && state.condition == DatabaseState::Held)
        m_retry.start();
    else
        m_retry.stop();
    return state;
}

void StoreOpener::tryAgain()
{
    if (CDbManager::IsHeld())
        return;
    // The user has already heard that the file is held, so only a different outcome is told.
    const DatabaseState state = open();
    if (state.condition != DatabaseState::Held)
        tell(state);
    if (!CDbManager::IsOutOfReach())
        emit sigOpenedLate();
}

void StoreOpener::tell(const DatabaseState& state)
{
    // A repair goes before the condition: a database that was restored and is also held gives only
    // the message about the restoring.
    QString text;
    if (state.repair == DatabaseState::Restored)
        text = tr("The database was damaged and has been restored from its backup, which may lack the latest "
                  "changes; the damaged file is %1.")
                   .arg(state.damagedPath);
    else if (state.repair == DatabaseState::BegunAnew)
        text =
            tr("The database was damaged and had no backup, so a new one was begun with what could still be "
               "read; the damaged file is %1.")
                .arg(state.damagedPath);
    else if (state.condition == DatabaseState::Held)
        text = tr("Another program holds the database %1, so projects must wait until it lets go.")
                   .arg(CDbManager::GetPath());
    else if (state.condition == DatabaseState::Unwritable)
        text =
            tr("Nothing can be saved because the database %1 cannot be written.").arg(CDbManager::GetPath());
    // Waits for the event loop, so the constructor returns before a dialog opens. The text is
    // copied because the state is gone by then.
    if (!text.isEmpty())
        QTimer::singleShot(0, this, [this, text] { showWarning(m_window, text); });
}

#include "moc_StoreOpener.cpp"
