#include "CloudMessage.h"

#include "base/CCustomizedProduct.h"
#include "base/InputLimits.h"
#include "model/CUIDeviceBean.h"

#include <QUrl>

QString cloudHost()
{
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    if (!product.m_strCloudWeb.isEmpty())
        return product.m_strCloudWeb;
    return product.m_nCustomized ? "cloud-custom.example" : "cloud.example";
}

QString cloudClientSerial()
{
    return "SITETOOLKIT0000000000000000001";
}

QNetworkRequest cloudRequest(const QString& host)
{
    QNetworkRequest request = httpRequest(QUrl("http://" + host + "/u"));
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    request.setTransferTimeout(10000);
    return request;
}

using Items = QList<QPair<QString, QString>>;

static QByteArray cloudMessage(const Items& items)
{
    CXmlDocHelper document;
    document.newDocument("root");
    for (const auto& [name, text] : items)
        document.addTextElement(name, text);
    return document.toString(1).toLatin1();
}

static QString withoutTrailingSpace(QString text)
{
    while (!text.isEmpty() && text.back().isSpace())
        text.chop(1);
    return text;
}

QByteArray cloudServerQuery()
{
    return cloudMessage({{"t", "Query"}, {"sn", cloudClientSerial()}});
}

QByteArray cloudUpdateCheck(const CUIDeviceBean& dev)
{
    Items items{{"t", "Update"}, {"sn", dev.m_strSerialNum}, {"dt", dev.m_strModel}};
    if (!dev.m_strProtoName.isEmpty())
        items.append({"ct", dev.m_strProtoName});
    items.append({"ev", withoutTrailingSpace(dev.m_strVersion)});
    items.append({"uv", withoutTrailingSpace(dev.m_strUbootVersion)});
    items.append({"hv", withoutTrailingSpace(dev.m_strHardwareVersion)});
    return cloudMessage(items);
}

CCloudAnswer::CCloudAnswer(const QByteArray& body)
{
    m_message.loadString(QString::fromLatin1(body));
}

QString CCloudAnswer::item(const char* name) const
{
    QString text;
    m_message.getString(name, text);
    return text;
}

QString CCloudAnswer::server() const
{
    return item("t") == "Query" && item("sn") == cloudClientSerial() ? item("ua") : QString();
}

void CCloudAnswer::copyOfferTo(CUIDeviceBean& dev) const
{
    dev.m_strNewVersion = item("ev");
    dev.m_strReleaseDate = item("date");
    dev.m_strDownloadUrl = item("url");
    dev.m_strVersionDesc = item("vd");
    dev.m_strFileSize = item("size");
}
