#include "CPageOverlay.h"

#include "widgets/WaitWidget.h"

CPageOverlay::CPageOverlay(QWidget* page, CBatchRunner& batches)
    : m_page(page), m_batches(batches), m_pWaitWidget(new WaitWidget(true, true, false, false))
{
    m_pWaitWidget->setParentWidget(page);
    fit();
    connect(m_pWaitWidget, &WaitWidget::sigStop, this, &CPageOverlay::sigStop);
    connect(&batches, &CBatchRunner::sigEnded, this, [this](const DeviceBatch* batch) {
        if (m_batch.lock().get() == batch)
            hide();
    });
}

CPageOverlay::~CPageOverlay() = default;

void CPageOverlay::show(bool stopBtn, bool progress)
{
    m_pWaitWidget->setStopBtnVisible(stopBtn);
    m_pWaitWidget->setProgressVisible(progress);
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
}

void CPageOverlay::showFor(const BatchPtr& batch, bool progress)
{
    batch->showsProgress = progress;
    m_batch = batch;
    show(false, progress);
}

void CPageOverlay::hide()
{
    // What is left of the batch must not uncover the page later.
    m_batch.reset();
    m_pWaitWidget->hide();
    emit sigHidden();
}

void CPageOverlay::cancel()
{
    m_pWaitWidget->setStopBtnVisible(false);
    const BatchPtr batch = m_batch.lock();
    if (batch && batch->devicesLeft() > 0)
        m_batches.cancel(batch);
    else
        hide();
}

void CPageOverlay::fit()
{
    m_pWaitWidget->setGeometry(0, 0, m_page->width() + 32, m_page->height() + 50);
}

void CPageOverlay::slotProgress(int percent)
{
    m_pWaitWidget->slotProgress(percent);
}

#include "moc_CPageOverlay.cpp"
