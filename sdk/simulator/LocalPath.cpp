#include "LocalPath.h"

#include <QFileInfo>
#include <QTextCodec>

QString localPath(const char* path)
{
    const QString utf8 = QString::fromUtf8(path);
    if (QFileInfo::exists(utf8))
        return utf8;
    const QTextCodec* gbk = QTextCodec::codecForName("GBK");
    return gbk ? gbk->toUnicode(path) : utf8;
}
