#include "LocalPath.h"

#include <QFileInfo>
#include <QTextCodec>

QString localPath(const char* path, bool withBackslashes)
{
    // After decoding: the second byte of a GBK character can look like a backslash.
    const auto withSlashes = [=](QString text) { return withBackslashes ? text.replace('\\', '/') : text; };
    const QString utf8 = withSlashes(QString::fromUtf8(path));
    if (QFileInfo::exists(utf8))
        return utf8;
    const QTextCodec* gbk = QTextCodec::codecForName("GBK");
    return gbk ? withSlashes(gbk->toUnicode(path)) : utf8;
}
