#include "LocalText.h"

#include <QTextCodec>

namespace
{

QTextCodec* gbk()
{
    static QTextCodec* const codec = QTextCodec::codecForName("GBK");
    return codec;
}

} // namespace

QByteArray toGbk(const QString& text)
{
    return gbk() ? gbk()->fromUnicode(text) : text.toUtf8();
}

QString fromGbk(const QByteArray& bytes)
{
    return gbk() ? gbk()->toUnicode(bytes) : QString::fromUtf8(bytes);
}

QString fromFileBytes(const QByteArray& bytes)
{
    static const QByteArray byteOrderMark("\xEF\xBB\xBF");
    return bytes.startsWith(byteOrderMark) ? QString::fromUtf8(bytes.mid(byteOrderMark.size()))
                                           : fromGbk(bytes);
}
