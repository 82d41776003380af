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

QByteArray toSdkPath(const QString& path)
{
    const QByteArray bytes = toGbk(path);
    return fromGbk(bytes) == path ? bytes : path.toUtf8();
}

QString fromGbk(const QByteArray& bytes)
{
    return gbk() ? gbk()->toUnicode(bytes) : QString::fromUtf8(bytes);
}

QString fromFileBytes(const QByteArray& bytes)
{
    QTextCodec* const codec = QTextCodec::codecForUtfText(bytes, gbk());
    return codec ? codec->toUnicode(bytes) : QString::fromUtf8(bytes);
}

QString withoutControls(QString text)
{
    for (int i = 0; i < text.size(); ++i) {
        if (text.at(i).category() == QChar::Other_Control)
            text[i] = ' ';
    }
    return text;
}
