#include "Look.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <QApplication>
#include <QFile>
#include <QFontDatabase>
#include <QPalette>
#include <QStyle>
#include <QStyleFactory>

namespace
{
/// The family that the style sheet names.
const QString Family = QStringLiteral("Source Han Sans");

void applyFont()
{
    const int id = QFontDatabase::addApplicationFont(getResourcesDir() + "res/SourceHanSansCN-Regular.ttf");
    QStringList families = QFontDatabase::applicationFontFamilies(id);
    // The same typeface under the names that systems install it by.
    families << "Source Han Sans CN"
             << "Source Han Sans SC"
             << "Noto Sans CJK SC" << QApplication::font().family();
    QFont::insertSubstitutions(Family, families);

    QFont font(Family);
    font.setPixelSize(12);
    QApplication::setFont(font);
}

void applyPalette()
{
    QPalette palette = QApplication::style()->standardPalette();
    const QColor text("#1F1F1F");
    for (auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        palette.setColor(role, text);
    palette.setColor(QPalette::Window, Qt::white);
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::Highlight, "#96BDFF");
    palette.setColor(QPalette::HighlightedText, Qt::black);
    palette.setColor(QPalette::PlaceholderText, "#757575");
    palette.setColor(QPalette::Link, "#2C66C8");
    for (auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, "#999999");
    QApplication::setPalette(palette);
}
} // namespace

void applyLook()
{
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QApplication::setStyle(QStyleFactory::create("Fusion"));
    applyFont();
    applyPalette();

    QFile file(getResourcesDir() + "res/style.qss");
    if (file.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(file.readAll()));
    else
        LOG_ERROR("Can't read " + file.fileName());
}
