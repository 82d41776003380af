#include "CloudMessage.h"

#include "base/CCustomizedProduct.h"
#include "base/CXmlDocHelper.h"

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
    QNetworkRequest request(QUrl("http://" + host + "/u"));
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    request.setTransferTimeout(10000);
    return request;
}

QByteArray cloudMessage(const QList<QPair<QString, QString>>& items)
{
    CXmlDocHelper document;
    document.newDocument("root");
    for (const auto& [name, text] : items)
        document.addTextElement(name, text);
    return document.toString(1).toLatin1();
}
