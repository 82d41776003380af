/*
 * Does for a frameless dialog what a window frame would do: resizing at the edges, maximising, and
 * keeping the window within its screen. Showing goes through setVisible(), which first fits the
 * size, then finds a place over the owner, and then lets QDialog show the window. From then on an
 * event filter on the native window sees the mouse before the children do: moves without a button
 * find the edges, a press holds them, further moves drag them. While m_maximised is set, the
 * border, the fitting and the edge handling are off.
 */
#include "DialogEx.h"

#include "DialogTitle.h"
#include "PlaceKeeper.h"

#include <QApplication>
#include <QBoxLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>
#include <QTimer>
#include <QWindow>

namespace
{
/// When a question and its dialog close together, a desktop may give the keyboard to no window at all.
void returnKeyboardTo(QWidget* window)
{
    // While another program is in front, the keyboard is left to it.
    if (!window || QGuiApplication::applicationState() != Qt::ApplicationActive)
        return;
    // The delay gives the desktop time to choose a window itself, so the conditions are checked
    // only afterwards. With the window as context, nothing runs if it is deleted first.
    QTimer::singleShot(300, window, [window] {
        if (window->isVisible() && !QApplication::activeWindow() && !QApplication::activeModalWidget())
            window->activateWindow();
    });
}
} // namespace

DialogEx::DialogEx(QWidget* parent) : QDialog(parent), m_titleBar(new DialogTitle(this))
{
    setObjectName("DialogBK");
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    setContentsMargins(1, 1, 1, 1);
    setMouseTracking(true);
    m_titleBar->move(1, 1);

    connect(m_titleBar, &DialogTitle::maxWdtSig, this, &DialogEx::OnMaxWindow);
    connect(m_titleBar, &DialogTitle::closeWdtSig, this, &DialogEx::OnCloseWindow);
    connect(this, &DialogEx::sigisMax, m_titleBar, &DialogTitle::isMaxSlot);
}

DialogEx::~DialogEx() = default;

void DialogEx::setResizable(bool resizable)
{
    m_resizable = resizable;
    m_titleBar->setMaxBtnVisible(resizable);
}

void DialogEx::setTitle(const QString& title)
{
    m_titleBar->setTitle(title);
}

void DialogEx::OnMaxWindow()
{
    if (!m_resizable)
        return;
    // Changed before the window is, because the resize event that follows already reads it to
    // leave out the edge and the fitting.
    m_maximised = !m_maximised;
    if (m_maximised) {
        // Has to be kept before showMaximized() replaces it.
        m_normalGeometry = geometry();
        setContentsMargins(0, 0, 0, 0);
        showMaximized();
    } else {
        setContentsMargins(1, 1, 1, 1);
        showNormal();
        setGeometry(m_normalGeometry);
    }
    emit sigisMax(m_maximised);
}

void DialogEx::OnCloseWindow()
{
    reject();
    emit sigCloseWindow();
}

void DialogEx::setVisible(bool visible)
{
    // Some desktops find a place for a window without a frame and don't say where: lists and messages of the
    // dialog would then open elsewhere. So it comes with a place.
    const bool needsPlace = visible && !isVisible() && !testAttribute(Qt::WA_Moved);
    // Fitting comes before placing, because centring needs the final size.
    if (visible && !isVisible())
        fitScreen();
    if (needsPlace)
        placeOverParent();
    // internalWinId() is zero until a native window exists and, unlike winId(), doesn't create
    // one.
    if (needsPlace && internalWinId() && !m_maximised)
        new PlaceKeeper(this);
    if (!visible && isVisible() && parentWidget())
        returnKeyboardTo(owner());
    QDialog::setVisible(visible);
    // Placing has set the attribute through move(). Cleared, it lets the next showing look for a
    // place again, whereas a place given by a later move() sets it anew and is kept.
    if (needsPlace)
        setAttribute(Qt::WA_Moved, false);
}

QWidget* DialogEx::owner() const
{
    // A dialog that has something to say before it is shown has no place yet.
    QWidget* owner = parentWidget() ? parentWidget()->window() : QApplication::activeWindow();
    // Climbs past hidden windows to the nearest visible one. If there is none, the topmost is
    // returned although hidden; null means neither a parent nor an active window.
    while (owner && !owner->isVisible() && owner->parentWidget())
        owner = owner->parentWidget()->window();
    return owner;
}

QRect DialogEx::freeArea() const
{
    // Before it is shown, the dialog may still count as being on another screen than its owner.
    return (!isVisible() && owner() ? owner() : this)->screen()->availableGeometry();
}

void DialogEx::fitScreen()
{
    // Style and layout have to be up to date before sizes are read.
    ensurePolished();
    if (layout())
        layout()->activate();
    // The attribute marks a size set on purpose, which is kept. adjustSize() sets it too, so it is
    // cleared again.
    if (!testAttribute(Qt::WA_Resized)) {
        adjustSize();
        setAttribute(Qt::WA_Resized, false);
    }
    // With a free area of 1366 x 728, a dialog of 900 x 1000 is to become 900 x 728.
    QSize fitting = size().boundedTo(freeArea().size());
    if (fitting == size() || isFullScreen() || m_maximised)
        return;
    const bool wasFixed = minimumSize() == maximumSize();
    if (layout() && !m_formScrolls) {
        const QSize needed = layout()->totalMinimumSize();
        // Only a form whose minimum exceeds the free area has to scroll: at 728 pixels of height,
        // a minimum of 600 just shrinks, one of 800 scrolls.
        if (needed.boundedTo(freeArea().size()) != needed) {
            makeFormScroll();
            // The scroll bar must not make the form scroll sideways as well.
            const int barWidth = QScrollBar(Qt::Vertical).sizeHint().width();
            fitting = fitting.expandedTo({needed.width() + barWidth, 0}).boundedTo(freeArea().size());
        }
    }
    // A layout with a size constraint of its own would override the limits set below.
    if (layout())
        layout()->setSizeConstraint(QLayout::SetNoConstraint);
    // The minimum has to go down first, as resize() doesn't go below it.
    setMinimumSize(minimumSize().boundedTo(fitting));
    if (wasFixed)
        setMaximumSize(fitting);
    resize(fitting);
}

void DialogEx::makeFormScroll()
{
    m_formScrolls = true;
    QLayout* form = layout();
    QWidget* bar = form->count() > 0 ? form->itemAt(form->count() - 1)->widget() : nullptr;
    if (bar && bar->objectName() == "oBottomFrm")
        form->removeWidget(bar);
    else
        bar = nullptr;
    QMargins margins = form->contentsMargins();
    // The form's top margin left room for the title bar, which the outer layout now does. With a
    // bar of 30 pixels, a margin of 32 becomes 2.
    margins.setTop(qMax(0, margins.top() - m_titleBar->height()));
    form->setContentsMargins(margins);
    form->setSizeConstraint(QLayout::SetMinimumSize);

    auto* area = new QScrollArea(this);
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->lower(); // overlays and banners stay in front
    auto* content = new QWidget(area);
    // Takes the form and its widgets away from the dialog. A widget has only one layout, so this
    // has to happen before the outer one is created.
    content->setLayout(form);
    area->setWidget(content);

    auto* outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, m_titleBar->height(), 0, 0);
    outer->setSpacing(0);
    outer->addWidget(area);
    if (bar)
        outer->addWidget(bar);
}

void DialogEx::placeOverParent()
{
    // Subtracting the dialog's own centre turns the owner's middle into a top left corner: a
    // middle of (800, 450) and a size of 401 x 201 give (600, 350).
    if (owner())
        moveInside(owner()->geometry().center() - rect().center());
}

void DialogEx::moveInside(const QPoint& place)
{
    const QRect area = freeArea();
    // right() is the last pixel inside, hence the + 1: in an area from 0 to 1919, a dialog 400
    // wide gets an x from 0 to 1520. Callers fit the size first, so that the upper bound isn't
    // below the lower one.
    move(qBound(area.left(), place.x(), area.right() + 1 - width()),
         qBound(area.top(), place.y(), area.bottom() + 1 - height()));
}

bool DialogEx::eventFilter(QObject* watched, QEvent* event)
{
    // Children reach up to the edges, so the window's events are looked at before they get them.
    if (watched == windowHandle()) {
        const auto mouse = [event] { return static_cast<QMouseEvent*>(event); };
        switch (event->type()) {
        // Swallowed only during an edge drag; a move that merely looks for edges still reaches the
        // children.
        case QEvent::MouseMove:
            mouseMoveEvent(mouse());
            return m_leftPressed && m_edges;
        case QEvent::MouseButtonPress:
            // The edges are those found by the last move. Without them the press belongs to the
            // child under the mouse.
            if (!m_edges)
                break;
            mousePressEvent(mouse());
            return true;
        case QEvent::MouseButtonRelease:
            if (!m_leftPressed || !m_edges)
                break;
            mouseReleaseEvent(mouse());
            return true;
        default:
            break;
        }
    }
    return QDialog::eventFilter(watched, event);
}

void DialogEx::showEvent(QShowEvent* event)
{
    // Replaces a text given to setTitle() before the dialog was shown.
    setTitle(windowTitle());
    if (isFixedSize())
        setResizable(false);
    // The native window exists by now. Installing the filter again at a later showing doesn't add
    // a second one.
    if (QWindow* handle = windowHandle())
        handle->installEventFilter(this);
    QDialog::showEvent(event);
}

void DialogEx::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    QStyleOption option;
    option.initFrom(this);
    // A QWidget subclass has to draw its style sheet background itself.
    style()->drawPrimitive(QStyle::PE_Widget, &option, &painter, this);
    if (m_maximised)
        painter.fillRect(rect(), Qt::white); // without the edge
}

void DialogEx::resizeEvent(QResizeEvent* event)
{
    const int edge = m_maximised ? 0 : 1;
    m_titleBar->setGeometry(edge, edge, width() - 2 * edge, m_titleBar->height());
    QDialog::resizeEvent(event);
    if (isVisible() && !m_maximised && size().boundedTo(freeArea().size()) != size()) {
        const auto fit = [this] {
            fitScreen();
            moveInside(pos());
        };
        // Queued, so that the dialog isn't resized from within its own resize event; dropped if
        // the dialog is deleted first.
        QMetaObject::invokeMethod(this, fit, Qt::QueuedConnection);
    }
}

void DialogEx::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        m_leftPressed = true;
}

void DialogEx::mouseMoveEvent(QMouseEvent* event)
{
    if (m_maximised)
        return;
    // Edges are looked for only while no button is down, so a drag keeps the edge it began with,
    // however far the mouse strays.
    if (m_leftPressed)
        dragEdges(event->globalPos());
    else if (event->buttons() == Qt::NoButton)
        findEdges(event->globalPos());
}

void DialogEx::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        m_leftPressed = false;
}

void DialogEx::leaveEvent(QEvent*)
{
    setCursor(Qt::ArrowCursor);
}

bool DialogEx::isFixedSize() const
{
    return sizePolicy().horizontalPolicy() == QSizePolicy::Fixed || minimumSize() == maximumSize();
}

void DialogEx::findEdges(const QPoint& position)
{
    m_edges = {};
    if (m_resizable && minimumSize() != maximumSize()) {
        // The band reaches 2 pixels outwards and 4 inwards: for a left edge at 100 it is 98 to
        // 104. Negating both values mirrors it for right and bottom: a last pixel at 500 gives 496
        // to 502.
        const auto isNear = [](int edge, int value) { return edge - 2 <= value && value <= edge + 4; };
        const QPoint first = mapToGlobal({0, 0});
        const QPoint last = mapToGlobal({width() - 1, height() - 1});
        if (isNear(first.x(), position.x()))
            m_edges |= Qt::LeftEdge;
        else if (isNear(-last.x(), -position.x()))
            m_edges |= Qt::RightEdge;
        if (isNear(first.y(), position.y()))
            m_edges |= Qt::TopEdge;
        else if (isNear(-last.y(), -position.y()))
            m_edges |= Qt::BottomEdge;
    }

    if (m_edges == (Qt::LeftEdge | Qt::TopEdge) || m_edges == (Qt::RightEdge | Qt::BottomEdge))
        setCursor(Qt::SizeFDiagCursor);
    else if (m_edges == (Qt::LeftEdge | Qt::BottomEdge) || m_edges == (Qt::RightEdge | Qt::TopEdge))
        setCursor(Qt::SizeBDiagCursor);
    else if (m_edges & (Qt::LeftEdge | Qt::RightEdge))
        setCursor(Qt::SizeHorCursor);
    else if (m_edges)
        setCursor(Qt::SizeVerCursor);
    else
        setCursor(Qt::ArrowCursor);
}

void DialogEx::dragEdges(const QPoint& position)
{
    if (!m_edges)
        return;
    QRect wanted = geometry();
    // A dragged edge lands one pixel beyond the mouse, which thus stays over the dialog.
    if (m_edges & Qt::LeftEdge)
        wanted.setLeft(position.x() - 1);
    if (m_edges & Qt::RightEdge)
        wanted.setRight(position.x() + 1);
    if (m_edges & Qt::TopEdge)
        wanted.setTop(position.y() - 1);
    if (m_edges & Qt::BottomEdge)
        wanted.setBottom(position.y() + 1);

    // A dialog at its smallest stays where it is instead of being pushed along.
    if (wanted.width() <= minimumWidth() || wanted.width() >= maximumWidth())
        wanted.setLeft(x());
    if (wanted.height() <= minimumHeight() || wanted.height() >= maximumHeight())
        wanted.setTop(y());
    // Holds the size to the limits but takes the corner as given, which is why left and top were
    // put back above.
    setGeometry(wanted);
}

#include "moc_DialogEx.cpp"
