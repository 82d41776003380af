#include "TipInfo.h"

#include "WidgetHelpers.h"

#include <QEvent>
#include <QFrame>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QScreen>
#include <QTimer>
#include <QVBoxLayout>

namespace
{
constexpr int ShowTime = 3000;
constexpr int Height = 50;
constexpr int TextWidth = 240;
constexpr int WidestText = 440; ///< a tally has one line: no number is parted from its noun
constexpr int Surround = 60;    ///< the width of all but the text

struct Look {
    const char* state; ///< what the style sheet selects on
    const char* icon;
};

Look lookOf(int kind)
{
    switch (kind) {
    case TipInfo::Success:
        return {"success", ":/images/tip_succeed.png"};
    case TipInfo::Error:
        return {"error", ":/images/tip_error.png"};
    case TipInfo::Warning:
        return {"warning", ":/images/tip_warning.png"};
    default:
        return {"tip", ":/images/tip_info.png"};
    }
}
} // namespace

TipInfo* TipInfo::getInstance()
{
    static auto* toast = new TipInfo(nullptr);
    return toast;
}

TipInfo::TipInfo(QWidget* parent)
    : QWidget(parent), m_frame(new QFrame(this)), m_icon(new QLabel(m_frame)), m_message(new QLabel(m_frame)),
      m_hideTimer(new QTimer(this))
{
    setObjectName(QStringLiteral("TipInfo"));
    auto* outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(m_frame);

    m_frame->setObjectName(QStringLiteral("TipInfoFrame"));
    m_icon->setFixedSize(24, 24);
    m_message->setObjectName(QStringLiteral("TipInfoLabel"));
    m_message->setTextFormat(Qt::PlainText);
    m_message->setWordWrap(true);
    m_message->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    m_message->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    auto* row = new QHBoxLayout(m_frame);
    row->setContentsMargins(14, 0, 14, 0);
    row->setSpacing(8);
    row->addWidget(m_icon);
    row->addWidget(m_message);

    // A toast must not take the keyboard from the window it reports to.
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint |
                   Qt::WindowDoesNotAcceptFocus);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_TranslucentBackground);

    m_hideTimer->setInterval(ShowTime);
    connect(m_hideTimer, &QTimer::timeout, this, &TipInfo::slotTimeout);
    connect(this, &TipInfo::sigAdjustSize, this, &TipInfo::slotAdjustSize);
}

void TipInfo::showTip(int kind, const QString& text)
{
    m_hideTimer->start();
    m_error = kind == Error ? text : QString();
    const Look look = lookOf(kind);
    setStyleProperty(m_frame, "state", QLatin1String(look.state));
    setStyleProperty(m_message, "state", QLatin1String(look.state));
    m_icon->setPixmap(QIcon(QLatin1String(look.icon)).pixmap(m_icon->size()));
    m_message->setText(text);
    emit sigAdjustSize();
}

void TipInfo::addTip(int kind, const QString& text)
{
    if (isVisible() && !m_error.isEmpty())
        showTip(Error, m_error + '\n' + text);
    else
        showTip(kind, text);
    m_error.clear();
}

void TipInfo::slotTimeout()
{
    m_hideTimer->stop();
    hide();
}

void TipInfo::slotAdjustSize()
{
    ensurePolished();
    const int textWidth =
        qBound(TextWidth, m_message->fontMetrics().size(0, m_message->text()).width() + 4, WidestText);
    setFixedSize(textWidth + Surround, qMax(Height, m_message->heightForWidth(textWidth - 2) + 14));
    placeAtAnchor();
    show();
}

void TipInfo::placeAtAnchor()
{
    QRect anchor = QGuiApplication::primaryScreen()->availableGeometry();
    if (m_pParentWidget) {
        m_pParentWidget->installEventFilter(this);
        anchor = m_pParentWidget->frameGeometry();
    }
    move(anchor.left() + anchor.width() / 2 - width() / 2, anchor.top() + anchor.height() / 4 - Height / 2);
}

void TipInfo::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    // Desktops without transparency show what lies outside the round corners black, so it is cut away.
    QRegion shape;
    for (int inset = 0; inset < 3; ++inset)
        shape += rect().adjusted(inset, 2 - inset, -inset, inset - 2);
    setMask(shape);
}

bool TipInfo::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_pParentWidget && isVisible()) {
        const QEvent::Type type = event->type();
        if (type == QEvent::Move || type == QEvent::Resize)
            placeAtAnchor();
        else if (type == QEvent::Hide ||
                 (type == QEvent::WindowStateChange && m_pParentWidget->isMinimized()))
            slotTimeout();
    }
    return QWidget::eventFilter(watched, event);
}

#include "moc_TipInfo.cpp"
