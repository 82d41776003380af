#include "Look.h"

#include "FormGrid.h"
#include "WidgetHelpers.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QFile>
#include <QFocusEvent>
#include <QFontDatabase>
#include <QLayout>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QPushButton>
#include <QVariant>

namespace
{
/// The family that the style sheet names.
const QString Family = QStringLiteral("Source Han Sans");

const QStringList ButtonBars{"oBottomFrm", "oUgdOnlineStatus"};

/// The measures that a style sheet can't give.
void arrangeButtonBar(QWidget* bar)
{
    bar->setFixedHeight(FormGrid::ButtonBarHeight);
    bar->layout()->setContentsMargins(FormGrid::SideMargin, 0, FormGrid::SideMargin, 0);
    bar->layout()->setSpacing(FormGrid::RowGap);
    for (QPushButton* button : bar->findChildren<QPushButton*>()) {
        if (button->text().isEmpty())
            continue;
        button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
        button->setMinimumSize(FormGrid::LeastButtonWidth, FormGrid::FieldHeight);
        button->setMaximumSize(QWIDGETSIZE_MAX, FormGrid::FieldHeight);
    }
}

/// A menu takes the mouse, so its button doesn't learn that the mouse has left, not even after the menu has
/// closed. A button that is still under the mouse gets its hover look back with the next movement.
void endStaleHover(QWidget* button)
{
    if (button->underMouse()) {
        button->setAttribute(Qt::WA_UnderMouse, false);
        QEvent leave(QEvent::Leave);
        QCoreApplication::sendEvent(button, &leave);
        button->update();
    }
}

/// The combo box that this window is the list of, if it is one.
QComboBox* comboOfList(const QObject* window)
{
    const bool isWindow = window->isWidgetType() && static_cast<const QWidget*>(window)->isWindow();
    return isWindow ? qobject_cast<QComboBox*>(window->parent()) : nullptr;
}

/// Fusion with these differences:
/// - A text too long for its place ends in "…" instead of half a letter: translations differ in length, and
///   many buttons and labels have fixed sizes.
/// - Buttons know whether the keyboard brought them the focus: a ring around each clicked button would
/// distract. They lose their hover look when a menu closes.
/// - A combo box loses its hover look when its list closes with the mouse elsewhere.
/// - Enter presses the button that shows the ring, never the dialog's default in its place.
/// - Every button bar has the same measures.
class Style : public QProxyStyle
{
public:
    Style() : QProxyStyle("Fusion") {}

    using QProxyStyle::polish;
    void polish(QWidget* widget) override
    {
        QProxyStyle::polish(widget);
        if (qobject_cast<QAbstractButton*>(widget) || widget->inherits("QMenu") || comboOfList(widget))
            widget->installEventFilter(this);
        else if (ButtonBars.contains(widget->objectName()) && widget->layout())
            arrangeButtonBar(widget);
    }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress)
            m_isKeyboardInUse = event->type() == QEvent::KeyPress;
        if (!qobject_cast<QAbstractButton*>(watched)) {
            if (event->type() == QEvent::Hide && comboOfList(watched)) {
                endStaleHover(comboOfList(watched));
            } else if (event->type() == QEvent::Hide && QApplication::activeWindow()) {
                for (QWidget* button : QApplication::activeWindow()->findChildren<QAbstractButton*>())
                    endStaleHover(button);
            }
        } else if (event->type() == QEvent::KeyPress) {
            const int key = static_cast<QKeyEvent*>(event)->key();
            auto* button = qobject_cast<QPushButton*>(watched);
            if ((key == Qt::Key_Return || key == Qt::Key_Enter) && button &&
                button->property("keyboardFocus").toBool()) {
                if (!static_cast<QKeyEvent*>(event)->isAutoRepeat())
                    button->click();
                return true;
            }
        } else if (event->type() == QEvent::Show) {
            // The focus may have moved on while the dialog was closed.
            auto* button = static_cast<QWidget*>(watched);
            if (button->property("keyboardFocus").toBool() && button->window()->focusWidget() != button)
                setStyleProperty(button, "keyboardFocus", false);
        } else if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut) {
            const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
            const bool byKeyboard = reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason ||
                                    reason == Qt::ShortcutFocusReason;
            auto* button = static_cast<QWidget*>(watched);
            // An opening dialog tells its first button that Tab was pressed, even after a click.
            const bool isOpening = event->type() == QEvent::FocusIn && !button->hasFocus();
            // Another window or an open menu only interrupts.
            if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason &&
                (!isOpening || m_isKeyboardInUse))
                setStyleProperty(button, "keyboardFocus", byKeyboard && event->type() == QEvent::FocusIn);
        }
        return QProxyStyle::eventFilter(watched, event);
    }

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

private:
    bool m_isKeyboardInUse = false; ///< rather than the mouse, on the last button or menu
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
