#include "CustomMenu.h"

#include "widgets/WidgetHelpers.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QMouseEvent>

namespace
{
constexpr int StaticWidth = 154;
constexpr int IconSize = 32;
constexpr int TextWidth = 98;
} // namespace

CustomMenu::CustomMenu(QWidget* parent)
    : QWidget(parent), m_frame(new QFrame(this)), m_icon(new QLabel(m_frame)), m_text(new QLabel(m_frame))
{
    setMinimumHeight(50);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_frame);

    m_frame->setObjectName("oMenuFrm");
    m_frame->setFocusPolicy(Qt::StrongFocus);
    m_icon->setObjectName("oIconLbl");
    m_icon->setFixedSize(IconSize, IconSize);
    m_text->setObjectName("oTextLbl");
    m_text->setFixedWidth(TextWidth);
    m_text->setWordWrap(true);

    auto* row = new QHBoxLayout(m_frame);
    row->setContentsMargins(13, 13, 9, 13);
    row->setSpacing(8);
    row->addWidget(m_icon);
    row->addWidget(m_text);
    row->addStretch();

    m_frame->installEventFilter(this);
}

bool CustomMenu::isChoosingKey(const QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto* press = static_cast<const QKeyEvent*>(event);
    const int key = press->key();
    return !press->isAutoRepeat() && (key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter);
}

void CustomMenu::updateFocusRing(QObject* frame, const QEvent* event)
{
    if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut)
        return;
    const auto* change = static_cast<const QFocusEvent*>(event);
    const Qt::FocusReason reason = change->reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
        setStyleProperty(static_cast<QWidget*>(frame), "keyboardFocus",
                         change->gotFocus() &&
                             (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason));
}

void CustomMenu::setStaticEntry(bool isStatic)
{
    m_static = isStatic;
    m_frame->setFocusPolicy(isStatic ? Qt::NoFocus : Qt::StrongFocus);
}

void CustomMenu::setState(int state)
{
    static const char* const names[] = {"normal", "hover", "checked"};
    if (m_static || state < Normal || state > Checked)
        return;
    if (state != Hover)
        m_checked = state == Checked;
    setStyleProperty(m_frame, "state", names[state]);
}

void CustomMenu::setText(const QString& text)
{
    m_text->setText(text);
    // The text breaks at its blanks, but a translation may have a longer word.
    m_text->ensurePolished();
    int width = TextWidth;
    for (const QString& word : text.split(' '))
        width = qMax(width, m_text->fontMetrics().horizontalAdvance(word) + 1);
    m_text->setFixedWidth(width);
}

void CustomMenu::setIcon(const QIcon& icon)
{
    m_icon->setPixmap(icon.pixmap(IconSize, IconSize));
}

void CustomMenu::setMenuToolTip(const QString& text)
{
    m_icon->setToolTip(text);
    m_text->setToolTip(text);
}

QPoint CustomMenu::iconGlobalPos() const
{
    return m_icon->mapToGlobal({0, 0});
}

void CustomMenu::hideText()
{
    m_text->hide();
}

void CustomMenu::showExpanded()
{
    setFixedWidth(m_static ? StaticWidth : ExpandedWidth);
    // Buttons stand beside a static entry, so a longer text moves up to the icon.
    if (m_static && m_text->minimumWidth() > TextWidth)
        m_frame->layout()->setSpacing(0);
    m_text->show();
}

bool CustomMenu::eventFilter(QObject* watched, QEvent* event)
{
    updateFocusRing(watched, event);
    const bool clicked = event->type() == QEvent::MouseButtonPress &&
                         static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton;
    if (clicked)
        choose();
    else if (event->type() == QEvent::Enter && m_frame->property("state") != "checked")
        setState(Hover);
    else if (event->type() == QEvent::Leave && m_frame->property("state") != "checked")
        setState(Normal);
    return QWidget::eventFilter(watched, event);
}

void CustomMenu::keyPressEvent(QKeyEvent* event)
{
    if (isChoosingKey(event))
        choose();
    else
        QWidget::keyPressEvent(event);
}

void CustomMenu::choose()
{
    if (m_frame->property("state") == "checked" && m_type != Group && m_type != Group2)
        return;
    setState(Checked);
    emit sigMenuBtnClicked();
}

#include "moc_CustomMenu.cpp"
