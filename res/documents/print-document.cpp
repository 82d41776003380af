// Prints an HTML page, followed by plain texts, as a PDF:
//
//     print-document <result.pdf> <page.html> [text ...]

#include <QFile>
#include <QFileInfo>
#include <QGuiApplication>
#include <QPdfWriter>
#include <QTextDocument>

#include <cstdio>

static QString read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        qFatal("Can't read %s", qPrintable(path));
    return QString::fromUtf8(file.readAll());
}

int main(int argc, char* argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    const QStringList arguments = QGuiApplication::arguments();
    if (arguments.size() < 3) {
        std::fputs("print-document <result.pdf> <page.html> [text ...]\n", stderr);
        return 1;
    }

    QString html = read(arguments[2]);
    for (const QString& path : arguments.mid(3)) {
        html += "<h2 style=\"page-break-before:always\">" + QFileInfo(path).fileName().toHtmlEscaped() +
                "</h2><p style=\"white-space:pre-wrap\">" + read(path).toHtmlEscaped() + "</p>";
    }
    QTextDocument document;
    document.setDefaultFont(QFont("Noto Sans CJK SC", 10));
    document.setHtml(html);

    QPdfWriter pdf(arguments[1]);
    pdf.setPageSize(QPageSize(QPageSize::A4));
    document.print(&pdf);
    return 0;
}
