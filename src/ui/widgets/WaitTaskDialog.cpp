/*
 * Runs one TaskThread at a time under an overlay that fills the dialog. StartTask() takes
 * ownership of the task; its finished signal leads to OnTaskFinished(), which hides the overlay,
 * passes the result to OnTaskEnd() and deletes the task. A non-null m_task marks the dialog as
 * busy.
 */
#include "WaitTaskDialog.h"

#include "TaskThread.h"
#include "WaitWidget.h"
#include "base/CVTLogThread.h"

#include <QPainter>

WaitTaskDialog::WaitTaskDialog(QWidget* parent)
    : QDialog(parent), m_overlay(new WaitWidget(true, false, false, false))
{
    setObjectName(QStringLiteral("DialogBK"));
    setContentsMargins(2, 2, 2, 2);
    m_overlay->setParentWidget(this);
}

WaitTaskDialog::~WaitTaskDialog()
{
    if (!m_task)
        return;
    // From here on OnTaskFinished() can't be called, so the task is deleted below and OnTaskEnd()
    // is not run for it.
    m_task->disconnect(this);
    m_task->OnSetStop(true);
    m_task->exit(0);
    // Waits without a limit, because destroying a QThread that still runs aborts the program.
    m_task->wait();
    delete m_task;
}

void WaitTaskDialog::showWaiting(bool show)
{
    if (!show) {
        m_overlay->hide();
        return;
    }
    m_overlay->setGeometry(rect());
    m_overlay->show();
    m_overlay->raise();
}

void WaitTaskDialog::StartTask(TaskThread* task)
{
    LOG_INFO(QStringLiteral("Test Log---WaitTaskDialog::StartTask Start."));
    if (!task) {
        LOG_ERROR(QStringLiteral("pThread is null"));
        return;
    }
    if (m_task) {
        delete task;
        LOG_INFO(QStringLiteral("Test Log---WaitTaskDialog::StartTask m_pThread isExisted."));
        return;
    }
    showWaiting(m_showWaiting);
    m_task = task;
    connect(m_task, &QThread::finished, this, &WaitTaskDialog::OnTaskFinished);
    m_task->start();
    LOG_INFO(QStringLiteral("Test Log---WaitTaskDialog::StartTask m_pThread->start()."));
}

void WaitTaskDialog::OnTaskEnd(int, TaskThread*)
{
}

void WaitTaskDialog::OnTaskFinished()
{
    m_overlay->hide();
    if (!m_task)
        return;
    // m_task is still set during this call, so a task passed to StartTask() from inside it is
    // deleted unrun.
    OnTaskEnd(m_task->result(), m_task);
    delete m_task;
    m_task = nullptr;
}

// QDialog would centre the dialog over its parent.
void WaitTaskDialog::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
}

void WaitTaskDialog::paintEvent(QPaintEvent*)
{
    QPainter(this).fillRect(rect().adjusted(2, 2, -2, -2), Qt::white);
}

#include "moc_WaitTaskDialog.cpp"
