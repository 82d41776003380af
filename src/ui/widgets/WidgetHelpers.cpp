/*
 * Holds independent helpers for style properties, icons, tooltips, a save dialog and the file
 * manager. Two of them leave something behind: drawIcon() keeps its icons until the program ends,
 * and revealFile() returns at once while a child process goes on and later deletes itself.
 */
#include "WidgetHelpers.h"

#include "Messages.h"

#include <QApplication>
#include <QCursor>
#include <QDateTime>
#include <QFileDialog>
#include <QFileInfo>
#include <QHash>
#include <QIcon>
#include <QProcess>
#include <QStyle>
#include <QTextDocument>
#include <QToolTip>
#include <QUrl>
#include <QVariant>
#include <QWidget>

void setStyleProperty(QWidget* widget, const char* name, const QVariant& value)
{
    if (widget->property(name) == value)
        return;
    widget->setProperty(name, value);
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
}

void drawIcon(QPainter* painter, const QPoint& position, const QString& path, int size)
{
    // Keyed by path alone, as a QIcon supplies a picture for whatever size is painted. There is no
    // lock, so calls belong on the GUI thread.
    static QHash<QString, QIcon> icons;
    auto icon = icons.find(path);
    if (icon == icons.end())
        icon = icons.insert(path, QIcon(path));
    icon->paint(painter, QRect(position, QSize(size, size)));
}

QString plainToolTip(const QString& text)
{
    // Text such as "<b>Gate</b>" is escaped so that its tags show up as characters; text without
    // markup passes unchanged.
    return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text) : text;
}

void onShowTip(const QString& text)
{
    QToolTip::showText(QCursor::pos(), plainToolTip(text));
}

QString askForCsvFile(QWidget* parent, const QString& caption, const QString& filter, const QString& folder,
                      const QString& name, bool withTime)
{
    QFileDialog dialog(parent, caption, folder, filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix("csv");
    // The time follows the name directly as 14 digits, year first, so files with the same name
    // sort by age.
    dialog.selectFile(withTime ? name + QDateTime::currentDateTime().toString("yyyyMMddhhmmss") : name);
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

void revealFile(const QString& path)
{
    const QFileInfo file(path);
    // Holds its own copy of the folder, because it may run after revealFile() has returned.
    const auto openFolder = [folder = file.absolutePath()] { openInDesktop(QUrl::fromLocalFile(folder)); };

    // The file managers share one D-Bus call that selects a file. Its list is separated by commas.
    const QByteArray url = QUrl::fromLocalFile(file.absoluteFilePath()).toEncoded().replace(',', "%2C");
    auto* call = new QProcess(qApp);
    // A process that fails to start never emits finished(), so this case needs its own fallback
    // and its own deleteLater().
    QObject::connect(call, &QProcess::errorOccurred, call, [=](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) {
            openFolder();
            call->deleteLater();
        }
    });
    QObject::connect(call, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), call, [=](int result) {
        if (result != 0)
            openFolder();
        call->deleteLater();
    });
    // With --print-reply the command waits for the answer, so a failed call shows as a non-zero
    // exit code and the folder is opened instead.
    call->start("dbus-send", {"--session", "--print-reply", "--dest=org.freedesktop.FileManager1",
                              "/org/freedesktop/FileManager1", "org.freedesktop.FileManager1.ShowItems",
                              "array:string:" + QString::fromLatin1(url), "string:"});
}

QPixmap createQRCode(const QString&, int)
{
    return {};
}
