#include "LocalText.h"

#include <QRegularExpression>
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

QString fromTableBytes(const QByteArray& bytes)
{
    // A few words of GBK can be valid UTF-8 by chance. They then read as stray signs, not as any of these:
    // a Latin letter with an accent, a character of three bytes, a sign of measure or the like, or a word in
    // Greek, Cyrillic, Armenian, Hebrew or Arabic.
    static const QRegularExpression writing(R"([\x{C0}-\x{17F}\x{218}-\x{21B}\x{800}-\x{10FFFF}]|)"
                                            R"([°²³µ§£\x{A0}]|[\x{370}-\x{45F}\x{530}-\x{6FF}]{3})");
    const QString utf8 = QString::fromUtf8(bytes);
    return utf8.toUtf8() == bytes && utf8.contains(writing) ? utf8 : fromFileBytes(bytes);
}

QString withoutControls(QString text)
{
    for (int i = 0; i < text.size(); ++i) {
        if (text.at(i).category() == QChar::Other_Control)
            text[i] = ' ';
    }
    return text;
}
