#include "WarningGuard.h"

#include <QMutex>
#include <QRegularExpression>
#include <QStringList>
#include <QTest>

namespace
{

QtMessageHandler previousHandler = nullptr;
QMutex mutex;
QStringList misuses;

void handle(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    static const QRegularExpression misuse(
        "^(QObject|QMetaObject|QMetaMethod|QTimer|QBasicTimer|QSocketNotifier|QThread|QMutex|QPainter|"
        "QLayout|"
        "QWidget|QString::arg|QAbstractItemModel)\\b|No such (signal|slot|method)|Cannot queue arguments");
    if (type != QtDebugMsg && type != QtInfoMsg && misuse.match(message).hasMatch()) {
        const QMutexLocker lock(&mutex);
        misuses.append(message);
    }
    if (previousHandler)
        previousHandler(type, context, message);
}

} // namespace

WarningGuard::WarningGuard()
{
    const QMutexLocker lock(&mutex);
    misuses.clear();
    previousHandler = qInstallMessageHandler(handle);
}

WarningGuard::~WarningGuard()
{
    qInstallMessageHandler(previousHandler);
    const QMutexLocker lock(&mutex);
    if (!misuses.isEmpty())
        QTest::qFail(qPrintable("Qt warned: " + misuses.join("; ")), __FILE__, __LINE__);
}
