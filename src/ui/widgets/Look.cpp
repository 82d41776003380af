#include "Look.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <QApplication>
#include <QFile>
#include <QFontDatabase>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>

namespace
{
/// The family that the style sheet names.
const QString Family = QStringLiteral("Source Han Sans");

/// Fusion, but a text too long for its place ends in "…" instead of half a letter: translations differ in
/// length, and many buttons and labels have fixed sizes.
class Style : public QProxyStyle
{
public:
    Style() : QProxyStyle("Fusion") {}

    void drawItemText(QPainter* painter, const QRect& rect, int flags, const QPalette& palette, bool enabled,
                      const QString& text, QPalette::ColorRole textRole) const override
    {
        const QFontMetrics metrics = painter->fontMetrics();
        const int mnemonic = flags & (Qt::TextShowMnemonic | Qt::TextHideMnemonic);
        const bool fits = flags & Qt::TextWordWrap || text.contains('\n') ||
                          metrics.size(mnemonic, text).width() <= rect.width();
        QProxyStyle::drawItemText(
            painter, rect, flags, palette, enabled,
            fits ? text : metrics.elidedText(text, Qt::ElideRight, rect.width(), mnemonic), textRole);
    }
};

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
    QApplication::setStyle(new Style);
    applyFont();
    applyPalette();

    QFile file(getResourcesDir() + "res/style.qss");
    if (file.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(file.readAll()));
    else
        LOG_ERROR("Can't read " + file.fileName());
}
