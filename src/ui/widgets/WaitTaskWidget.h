#pragma once

#include <QList>
#include <QPointer>
#include <QWidget>

class TaskThread;
class WaitWidget;

/// Widget that covers itself, or every open widget of its kind, while a task runs. No page uses it.
class WaitTaskWidget : public QWidget
{
    Q_OBJECT

public:
    WaitTaskWidget(QWidget* parent, bool coverAllWindows, bool showStopBtn);
    ~WaitTaskWidget() override;

    /// Runs the task and deletes it afterwards. A second task is deleted without running while the first
    /// still runs.
    void StartTask(TaskThread* task);
    void showWaiting(bool show);

protected:
    /// Called when the task is done, before it is deleted.
    virtual void OnTaskEnd(int result, TaskThread* task);

private slots:
    void OnTaskFinished();

private:
    void cover(bool showStopBtn);

    TaskThread* m_task = nullptr;
    WaitWidget* m_overlay = nullptr;
    bool m_coverAll;
    bool m_showStopBtn;
    QList<QPointer<WaitTaskWidget>> m_coveredWindows;
};
