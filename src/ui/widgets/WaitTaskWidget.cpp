/*
 * Runs one TaskThread at a time and covers either this widget or the open top-level widgets of
 * this class meanwhile. StartTask() takes ownership and puts up the covers; OnTaskFinished()
 * removes them before it calls OnTaskEnd() and deletes the task. The destructor asks a running
 * task to stop and waits for it for a limited time.
 */
#include "WaitTaskWidget.h"

#include "TaskThread.h"
#include "WaitWidget.h"
#include "base/CVTLogThread.h"

#include <QApplication>

namespace
{
// In milliseconds, as QThread::wait() takes it: 20 seconds.
constexpr unsigned long LongestWait = 20000;
}

WaitTaskWidget::WaitTaskWidget(QWidget* parent, bool coverAllWindows, bool showStopBtn)
    : QWidget(parent), m_coverAll(coverAllWindows), m_showStopBtn(showStopBtn)
{
}

WaitTaskWidget::~WaitTaskWidget()
{
    if (!m_task)
        return;
    m_task->disconnect(this);
    m_task->OnSetStop(true);
    if (m_task->wait(LongestWait)) {
        // Called directly because the signal is disconnected. Inside this destructor the virtual
        // OnTaskEnd() resolves to the empty version of this class, not to an override.
        OnTaskFinished();
        return;
    }
    // A running thread can't be deleted: it goes by itself when it is done.
    connect(m_task, &QThread::finished, m_task, &QObject::deleteLater);
}

void WaitTaskWidget::StartTask(TaskThread* task)
{
    if (!task) {
        LOG_ERROR(QStringLiteral("pThread is null"));
        return;
    }
    if (m_task) {
        delete task;
        return;
    }
    if (m_coverAll) {
        for (QWidget* window : QApplication::topLevelWidgets()) {
            auto* covered = qobject_cast<WaitTaskWidget*>(window);
            if (covered && !covered->isHidden()) {
                // Remembered through QPointer, since a window may be deleted before the task ends.
                m_coveredWindows.append(covered);
                covered->showWaiting(true);
            }
        }
    } else {
        cover(m_showStopBtn);
    }
    m_task = task;
    connect(m_task, &QThread::finished, this, &WaitTaskWidget::OnTaskFinished);
    m_task->start();
}

void WaitTaskWidget::showWaiting(bool show)
{
    if (show)
        cover(true);
    else if (m_overlay)
        m_overlay->hide();
}

void WaitTaskWidget::cover(bool showStopBtn)
{
    // Created on first use, so showStopBtn counts only in the first call; later calls reuse the
    // overlay and fit it to the current size.
    if (!m_overlay) {
        m_overlay = new WaitWidget(showStopBtn, false, false, false);
        m_overlay->setParentWidget(this);
    }
    m_overlay->setGeometry(rect());
    m_overlay->show();
    m_overlay->raise();
}

void WaitTaskWidget::OnTaskEnd(int, TaskThread*)
{
}

void WaitTaskWidget::OnTaskFinished()
{
    for (const QPointer<WaitTaskWidget>& covered : qAsConst(m_coveredWindows)) {
        if (covered)
            covered->showWaiting(false);
    }
    m_coveredWindows.clear();
    if (!m_coverAll)
        showWaiting(false);
    if (!m_task)
        return;
    OnTaskEnd(m_task->result(), m_task);
    delete m_task;
    m_task = nullptr;
}

#include "moc_WaitTaskWidget.cpp"
