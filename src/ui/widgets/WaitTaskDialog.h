#pragma once

#include <QDialog>

class TaskThread;
class WaitWidget;

/// Dialog that covers itself while a task runs. No page uses it.
class WaitTaskDialog : public QDialog
{
    Q_OBJECT

public:
    explicit WaitTaskDialog(QWidget* parent = nullptr);
    ~WaitTaskDialog() override;

    void setShowWaiting(bool show) { m_showWaiting = show; }
    void showWaiting(bool show);
    /// Runs the task and deletes it afterwards. A second task is deleted without running while the first
    /// still runs.
    void StartTask(TaskThread* task);

protected:
    /// Called when the task is done, before it is deleted.
    virtual void OnTaskEnd(int result, TaskThread* task);
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private slots:
    void OnTaskFinished();

private:
    TaskThread* m_task = nullptr;
    WaitWidget* m_overlay;
    bool m_showWaiting = true;
};
