#include "CDevDiscovery.h"

#include "CDevLoginMgr.h"
#include "RecordText.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/LocalText.h"

#include <QCoreApplication>
#include <QFile>
#include <QHostAddress>

#include <cstdlib>

static bool isDottedAddress(const QString& text)
{
    return !text.isEmpty() && QHostAddress(QHostAddress(text).toIPv4Address()).toString() == text;
}

CDevDiscovery* CDevDiscovery::s_instance = CDevDiscovery::create();

CDevDiscovery* CDevDiscovery::create()
{
    std::atexit([] {
        delete s_instance;
        s_instance = nullptr;
    });
    return new CDevDiscovery;
}

CDevDiscovery::~CDevDiscovery()
{
    end();
}

CDevDiscovery* CDevDiscovery::instance()
{
    return s_instance;
}

void CDevDiscovery::init()
{
    KAVRIX_SetLogPath(QFile::encodeName(getAppDir() + "log/").constData());
    KAVRIX_Init();
    KAVRIX_SetDiscoveryCallBack(&CDevDiscovery::discoveryCallBack, this);
    m_bReady = true;

    // Threads that work with the SDK must not outlive what they use. They end with the application object:
    // once the SDK is closed, none of its calls blocks any more.
    static const bool endsInTime = [] {
        qAddPostRoutine([] {
            instance()->end();
            CDevLoginMgr::instance()->endLogins();
        });
        return true;
    }();
    Q_UNUSED(endsInTime)
}

void CDevDiscovery::end()
{
    if (!m_bReady)
        return;
    m_bReady = false;
    KAVRIX_SetDiscoveryCallBack(nullptr, this);
    KAVRIX_Cleanup();
}

int CDevDiscovery::startDiscovery(const QString& firstIp, const QString& lastIp)
{
    return KAVRIX_Discovery(firstIp.toLatin1().constData(), lastIp.toLatin1().constData());
}

void CDevDiscovery::discoveryCallBack(const KAVRIX_DISCOVERY_S* answer, void* service)
{
    if (!answer || !service) {
        LOG_ERROR("invalid param");
        return;
    }
    stDiscoveryBean found;
    found.m_strDevIp = recordText(answer->address);
    if (!isDottedAddress(found.m_strDevIp)) {
        LOG_WARNING("An answer to the search is dropped: it names no address.");
        return;
    }
    found.m_strDevModel = withoutControls(recordText(answer->model));
    found.m_strSerialNum = withoutControls(recordText(answer->serial));
    found.m_strMac = withoutControls(recordText(answer->mac));
    found.m_strDevName = withoutControls(recordText(answer->name));
    found.m_strVersion = withoutControls(recordText(answer->version));
    found.m_strExtInfo = withoutControls(recordText(answer->extra));
    found.m_ulDevType = answer->type;
    found.m_nDevPort = answer->port;
    found.m_strDevKey =
        found.m_strSerialNum + found.m_strDevIp + found.m_strMac + QString::number(found.m_nDevPort);
    LOG_INFO(
        QStringLiteral("Discovery Dev Info IP:%1, Port:%2, SerialCode:%3, MAC:%4")
            .arg(found.m_strDevIp, QString::number(found.m_nDevPort), found.m_strSerialNum, found.m_strMac));
    unescapeSpaces(found.m_strDevModel, found.m_strDevName);
    static_cast<CDevDiscovery*>(service)->m_oSubject.notify(found);
}
