#include "configure/CRemoteCfgThread.h"

CRemoteCfgThread::CRemoteCfgThread(std::function<void(const QUrl&)> opener) : m_opener(std::move(opener))
{
}

void CRemoteCfgThread::devRecoteCfgSlot(CUIDeviceBean& dev)
{
    const int port = dev.m_lDevType == DT_RPX_861 ? dev.m_nHttpPort : dev.m_nPort;
    const QUrl url(QStringLiteral("http://%1:%2").arg(dev.m_strIp, QString::number(port)),
                   QUrl::TolerantMode);
    // The address comes from the network: nothing but a web page may open.
    if (url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"))
        m_opener(url);
    emit sigOpenFinish();
}

#include "moc_CRemoteCfgThread.cpp"
