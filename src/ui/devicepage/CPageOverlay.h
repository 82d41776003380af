#pragma once

#include "batch/CBatchRunner.h"

#include <QObject>

class WaitWidget;

/// Covers the page while it works for the user: until it is hidden, or for as long as a batch runs. Batches
/// that others have started meanwhile don't uncover it.
class CPageOverlay : public QObject
{
    Q_OBJECT
public:
    CPageOverlay(QWidget* page, CBatchRunner& batches);
    ~CPageOverlay() override;

    void show(bool stopBtn, bool progress);
    void showFor(const BatchPtr& batch, bool progress);
    void hide();
    /// Cancels the batch that covers the page.
    void cancel();
    /// Makes the overlay larger than the page, so that no edge stays clear.
    void fit();

public slots:
    void slotProgress(int percent);

signals:
    void sigStop();
    /// The overlay has gone; its percentage starts anew next time.
    void sigHidden();

private:
    QWidget* m_page;
    CBatchRunner& m_batches;
    WaitWidget* m_pWaitWidget;
    std::weak_ptr<DeviceBatch> m_batch;
};
