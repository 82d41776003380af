#include "DevWebConfig.h"

#include "widgets/Fields.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"

#include <QTimer>
#include <QVBoxLayout>

static constexpr int LoadingTime = 10000;

DevWebConfig::DevWebConfig(const CUIDeviceBean& device, QWidget* parent)
    : DialogEx(parent), m_device(device), m_pWaitWidget(new WaitWidget(false, false, false, false)),
      m_pCheckTimer(new QTimer(this))
{
    setObjectName("DevWebConfig");
    setResizable(false);
    resize(825, 485);
    auto* webView = named<QWidget>("webView");
    (new QVBoxLayout(webView))->setContentsMargins({});
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->addWidget(webView);

    m_pCheckTimer->setObjectName("oCheckTimer");
    connect(m_pCheckTimer, &QTimer::timeout, this, &DevWebConfig::slotCheckTimerOut);
    m_pCheckTimer->start(LoadingTime);
    m_pWaitWidget->setParentWidget(this);
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
}

void DevWebConfig::slotWebLoginFinished()
{
    m_bLoginFinished = true;
    endWait();
}

void DevWebConfig::slotCheckTimerOut()
{
    if (m_bLoginFinished)
        return;
    endWait();
    TipInfo::getInstance()->showTip(TipInfo::Warning, tr("Not supported"));
    close();
}

void DevWebConfig::slotToCSMessage(int, const QString&)
{
    endWait();
}

void DevWebConfig::slotSetUUID(int number, const QString& text)
{
    if (number == 0)
        setWindowTitle(text);
}

void DevWebConfig::endWait()
{
    m_pWaitWidget->hide();
    m_pCheckTimer->stop();
}

#include "moc_DevWebConfig.cpp"
