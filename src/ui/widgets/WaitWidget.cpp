#include "WaitWidget.h"

#include "SharpMovie.h"
#include "WidgetHelpers.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>

namespace
{
/// Light enough to read the results that come in below it.
const QColor Shade(27, 42, 65, 40);
/// The white disc of the ring, in the ring's picture.
const QPointF DiscCentre(55, 52);
constexpr qreal DiscRadius = 39.5;
/// Shows the disc on a white dialog.
const QColor DiscEdge("#CCCCCC");

/// Keys by which a dialog closes or confirms itself.
bool endsDialog(const QEvent* event)
{
    const int key = static_cast<const QKeyEvent*>(event)->key();
    return key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter;
}

bool isOnOverlay(const QWidget* widget)
{
    while (widget && !qobject_cast<const WaitWidget*>(widget))
        widget = widget->parentWidget();
    return widget;
}
} // namespace

WaitWidget::WaitWidget(bool showStopBtn, bool showProgress, bool transparentBackground, bool compact)
    : m_ring(new QLabel(this)), m_percent(new QLabel(this)),
      m_stopBtn(new QPushButton(tr("Stop Refreshing"), this)), m_movie(new SharpMovie(this)),
      m_transparent(transparentBackground), m_compact(compact)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);

    connect(m_movie, &QMovie::frameChanged, this, [this] { m_ring->setPixmap(m_movie->frame()); });
    m_movie->setFile(QStringLiteral(":/gif/loading.gif"));
    m_movie->jumpToFrame(0);

    m_percent->setObjectName(QStringLiteral("btnProgressLab"));
    m_percent->setAlignment(Qt::AlignCenter);
    m_percent->setFixedSize(50, 24);
    m_percent->setVisible(showProgress);

    m_stopBtn->setObjectName(QStringLiteral("btnStopWaitWidget"));
    m_stopBtn->setFixedSize(100, 30);
    m_stopBtn->setVisible(showStopBtn);
    connect(m_stopBtn, &QPushButton::clicked, this, &WaitWidget::sigStop);

    m_percent->setText(QStringLiteral("1%"));
    hide();
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focused) {
        if (isVisible())
            takeFocusFrom(focused);
    });
}

WaitWidget::~WaitWidget()
{
    disconnect(qApp, nullptr, this, nullptr); // the focus moves once more while the widget goes
}

void WaitWidget::setParentWidget(QWidget* widget)
{
    if (m_covered)
        m_covered->removeEventFilter(this);
    setParent(widget);
    m_covered = widget;
    m_covered->installEventFilter(this);
    cover();
}

void WaitWidget::cover()
{
    m_ownGeometry = m_covered->rect();
    setGeometry(m_ownGeometry);
}

void WaitWidget::setStopBtnVisible(bool visible)
{
    m_stopBtn->setVisible(visible);
}

void WaitWidget::setProgressVisible(bool visible)
{
    m_percent->setVisible(visible);
}

void WaitWidget::slotProgress(int percent)
{
    if (percent < 1 || percent > 100)
        return;
    m_percent->setText(QStringLiteral("%1%").arg(percent));
    // Clicks and keys have to wait: nobody may start something else in the middle of the caller's work.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void WaitWidget::showEvent(QShowEvent* event)
{
    // Owners may place the overlay themselves, as long as it covers everything.
    if (m_covered && (geometry() == m_ownGeometry || !geometry().contains(m_covered->rect())))
        cover();
    placeChildren();
    m_movie->start();

    takeFocusFrom(window()->focusWidget());
    QWidget::showEvent(event);
}

void WaitWidget::takeFocusFrom(QWidget* focused)
{
    if (!m_covered || !focused || !m_covered->isAncestorOf(focused) || isOnOverlay(focused))
        return;
    m_lastFocus = focused;
    m_lastFocusHadRing = focused->property("keyboardFocus").toBool();
    setFocus();
}

void WaitWidget::hideEvent(QHideEvent* event)
{
    m_movie->stop();
    const QWidget* focused = window()->focusWidget();
    if (m_lastFocus && focused && (focused == this || isAncestorOf(focused))) {
        // The reason keeps the ring, also when another overlay takes the focus at once.
        if (m_lastFocusHadRing)
            setStyleProperty(m_lastFocus, "keyboardFocus", true);
        m_lastFocus->setFocus(m_lastFocusHadRing ? Qt::TabFocusReason : Qt::OtherFocusReason);
    }
    m_lastFocus = nullptr;
    QWidget::hideEvent(event);
}

void WaitWidget::keyPressEvent(QKeyEvent* event)
{
    event->ignore();
}

void WaitWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (!m_transparent)
        painter.fillRect(rect(), Shade);
    // The frames of the ring have no soft edges. This disc is a little larger than theirs and covers them.
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(m_transparent ? QPen(DiscEdge) : QPen(Qt::NoPen));
    painter.setBrush(Qt::white);
    painter.drawEllipse(m_ring->pos() + DiscCentre, DiscRadius, DiscRadius);
}

bool WaitWidget::focusNextPrevChild(bool next)
{
    if (!isVisible() || !m_covered)
        return QWidget::focusNextPrevChild(next);
    const Qt::FocusReason reason = next ? Qt::TabFocusReason : Qt::BacktabFocusReason;
    if (m_stopBtn->isVisible() && !m_stopBtn->hasFocus()) {
        m_stopBtn->setFocus(reason);
        return true;
    }
    // On to the first control beside what the overlay covers. There may be none.
    const auto follow = next ? &QWidget::nextInFocusChain : &QWidget::previousInFocusChain;
    const QWidget* const start = m_lastFocus ? m_lastFocus.data() : this;
    for (QWidget* widget = (start->*follow)(); widget != start; widget = (widget->*follow)()) {
        if (widget->focusPolicy() & Qt::TabFocus && !widget->focusProxy() && widget->isVisible() &&
            widget->isEnabled() && !m_covered->isAncestorOf(widget)) {
            widget->setFocus(reason);
            break;
        }
    }
    return true;
}

bool WaitWidget::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_covered || !isVisible())
        return QWidget::eventFilter(watched, event);

    switch (event->type()) {
    case QEvent::Close:
        event->ignore();
        return true;
    case QEvent::KeyPress:
        return m_covered->isWindow() && endsDialog(event);
    case QEvent::Resize:
        cover();
        placeChildren();
        return false;
    default:
        return false;
    }
}

void WaitWidget::placeChildren()
{
    const int x = width() / 2;
    const int y = height() / 2;
    m_ring->adjustSize();
    m_ring->move(m_compact ? QPoint(x - 30, y - 30) : QPoint(x - 65, y - 70));
    m_stopBtn->move(x - 60, y + 40);
    m_percent->move(x - 32, y - 30);
}

#include "moc_WaitWidget.cpp"
