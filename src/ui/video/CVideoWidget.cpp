#include "CVideoWidget.h"

#include "CPlayManager.h"
#include "KXDisplay.h"
#include "MotionDrawing.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "widgets/WaitWidget.h"

#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QScreen>
#include <QWindow>

#include <cstring>
#include <utility>

CVideoWidget::CVideoWidget(QWidget* parent) : QWidget(parent)
{
    // The display library draws into a native window. The widgets around it stay as they are.
    setAttribute(Qt::WA_DontCreateNativeAncestors);
    setAttribute(Qt::WA_NativeWindow);
    m_oFullScreenTimer.setSingleShot(true);
    m_oFullScreenTimer.setInterval(100);
    connect(&m_oFullScreenTimer, &QTimer::timeout, this, &CVideoWidget::slotFullScreenTimeout);

    KXDisplay_Init();
    QByteArray logFolder = (getAppDirStdString() + "log/").left(255);
    KXDisplay_SetLogMsg(logFolder.data());
}

CVideoWidget::~CVideoWidget()
{
    stopPlay();
    // A stream that would not stop runs on until its login ends, and its pictures need the library.
    if (!m_pPlay && m_unstopped.isEmpty())
        KXDisplay_CleanUp();
}

// ---- The stream

int CVideoWidget::startPlay(const CUIDeviceBean& dev)
{
    if (!endStream())
        m_unstopped.append(std::exchange(m_pPlay, nullptr));
    m_oDev = dev;
    if (!m_oDev.m_lpUserID)
        return 1;

    const int channel = int(m_oDev.m_lChannelId);
    char url[512] = {};
    if (KAVRIX_GetStreamUrl(m_oDev.m_lpUserID, channel, 0, url) != 1) {
        logFailure("KAVRIX_GetStreamUrl");
        return 1;
    }
    // Full screen may have given the widget another window.
    void* const window = reinterpret_cast<void*>(winId());
    KAVRIX_REAL_PLAY_S request{};
    request.channel = channel;
    request.linkMode = 1;
    request.window = window;
    m_pPlay = KAVRIX_RealPlayByUrl(m_oDev.m_lpUserID, url, &request, nullptr, nullptr);
    if (!m_pPlay) {
        logFailure("KAVRIX_RealPlayByUrl");
        return 1;
    }
    KXDisplay_StartPlay(m_pPlay, window);
    KAVRIX_SetPlayDecodeVideoCB(m_pPlay, &CVideoWidget::decodeVideoCallBack, 0, this);
    return 0;
}

int CVideoWidget::stopPlay()
{
    const bool hasLogin = m_oDev.m_lpUserID;
    return endStream() && hasLogin ? 0 : 1;
}

/// False when the stream goes on; it can be tried again then.
bool CVideoWidget::endStream()
{
    const auto stops = [](void* play) { return KAVRIX_StopRealPlay(play) == 1; };
    m_unstopped.erase(std::remove_if(m_unstopped.begin(), m_unstopped.end(), stops), m_unstopped.end());
    if (m_pPlay && KAVRIX_StopRealPlay(m_pPlay) != 1) {
        logFailure("KAVRIX_StopRealPlay");
        return false;
    }
    CPlayManager::instance()->removePlayWidget(m_pPlay);
    m_pPlay = nullptr;
    return true;
}

/// Runs on the stream's thread for every picture, and leaves the widget alone.
void CVideoWidget::decodeVideoCallBack(void* play, void* picture, void*)
{
    tagCodeDisplayDataS data;
    std::memcpy(&data, picture, sizeof data);
    std::swap(data.width, data.height);
    KXDisplay_InputMedia(play, &data);
}

void CVideoWidget::logFailure(const char* call) const
{
    LOG_ERROR(QStringLiteral("Dev(addr:%1) %2 failed, ErrorCode:%3")
                  .arg(m_oDev.m_strIp, QLatin1String(call), QString::number(KAVRIX_GetLastError())));
}

// ---- Areas of the on-screen display

void CVideoWidget::setAreaInfo(ULONG index, ULONG position, const QString& text, int value)
{
    if (index >= OsdAreas::Count)
        return;
    m_oAreas.setPosition(int(index), position);
    setAreaText(index, text);
    m_oAreas.setValue(int(index), value);
}

void CVideoWidget::setAreaPos(ULONG index, ULONG position)
{
    if (index < OsdAreas::Count)
        m_oAreas.setPosition(int(index), position);
}

void CVideoWidget::getAreaPos(ULONG index, ULONG* position) const
{
    if (index < OsdAreas::Count)
        *position = m_oAreas[int(index)].position;
}

void CVideoWidget::setAreaText(ULONG index, const QString& text)
{
    if (index < OsdAreas::Count)
        m_oAreas.setText(int(index), text, fontMetrics().size(Qt::TextSingleLine, text));
}

// ---- Motion detection

void CVideoWidget::slotEventTypeChange(ulong type)
{
    m_ulEventType = type;
}

void CVideoWidget::slotClearRect()
{
    if (m_pGridInfo)
        std::memset(m_pGridInfo->cells, 0, sizeof m_pGridInfo->cells);
}

KAVRIX_MOTION_AREA_ENTRY_S* CVideoWidget::drawnArea() const
{
    const bool draws = m_ulEventType == MotionEvents && m_lMotionMode == AreaMode && m_pAreaInfo;
    return draws && m_lSelectedArea >= 0 && m_lSelectedArea <= 3 ? &m_pAreaInfo->areas[m_lSelectedArea]
                                                                 : nullptr;
}

KAVRIX_MOTION_GRID_S* CVideoWidget::drawnGrid() const
{
    const bool draws = m_ulEventType == MotionEvents && m_lMotionMode == GridMode && m_bDrawEnable;
    return draws ? m_pGridInfo : nullptr;
}

void CVideoWidget::continueDrawing(const QPoint& point)
{
    m_bMoved = true;
    if (KAVRIX_MOTION_AREA_ENTRY_S* area = drawnArea()) {
        const auto inside = [](int value, int length) {
            return value < 2 ? 2 : value > length ? length - 1 : value;
        };
        drawMotionArea(*area, m_oPressPoint, {inside(point.x(), width()), inside(point.y(), height())},
                       size());
    }
    m_oDrawPoint = {qBound(1, point.x(), width()), qBound(1, point.y(), height())};
}

void CVideoWidget::endDrawing()
{
    m_bDrawing = false;
    KAVRIX_MOTION_AREA_ENTRY_S* const area = drawnArea();
    KAVRIX_MOTION_GRID_S* const grid = drawnGrid();
    if (area)
        orderEdges(*area);
    if (grid) {
        const MotionCell pressed = motionCellAt(m_oPressPoint, size());
        const bool detects = grid->cells[pressed.row][pressed.column] == 0;
        fillMotionCells(*grid, m_oPressPoint, m_oDrawPoint, size(), detects);
    }
    if (m_bMoved && (area || grid))
        emit sigMotionInfoChanged();
}

// ---- Mouse and keyboard

void CVideoWidget::setPreviewOnly()
{
    m_bPreviewOnly = true;
}

/// A native window lies above all widgets, so a wait overlay can't keep the mouse from it.
static bool isUnderOverlay(const QWidget* picture)
{
    const QList<WaitWidget*> overlays = picture->window()->findChildren<WaitWidget*>();
    return std::any_of(overlays.begin(), overlays.end(), [picture](const WaitWidget* overlay) {
        return overlay->isVisible() && overlay->parentWidget()->isAncestorOf(picture);
    });
}

bool CVideoWidget::event(QEvent* event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick ||
        type == QEvent::ContextMenu) {
        // Taking the focus finishes what the user has typed beside the picture; full screen would lose it.
        const QPointer<QWidget> alive(this);
        if (!isUnderOverlay(this))
            setFocus(Qt::MouseFocusReason);
        if (!alive || isUnderOverlay(this))
            return true;
    }
    return QWidget::event(event);
}

void CVideoWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton)
        return;
    m_oLastPoint = event->pos();
    m_nDraggedArea = m_oAreas.find(event->pos());
    m_bDrawing = true;
    m_bMoved = false;
    m_oPressPoint = event->pos();
    m_oDrawPoint = event->pos();
}

void CVideoWidget::mouseMoveEvent(QMouseEvent* event)
{
    if (m_bDrawing)
        continueDrawing(event->pos());
    if (m_nDraggedArea >= 0 && event->buttons() == Qt::LeftButton) {
        setCursor(Qt::ClosedHandCursor);
        m_oAreas.drag(m_nDraggedArea, event->pos() - m_oLastPoint);
        m_oLastPoint = event->pos();
    }
}

void CVideoWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton || m_bPreviewOnly)
        return;
    if (m_bDrawing)
        endDrawing();
    setCursor(Qt::ArrowCursor);
    if (m_nDraggedArea >= 0) {
        const int area = std::exchange(m_nDraggedArea, -1);
        emit sigAreaPosChanged(ULONG(area), OsdAreas::unpack(m_oAreas[area].position));
    }
}

void CVideoWidget::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton || m_bPreviewOnly)
        return;
    const MotionCell pressed = motionCellAt(m_oPressPoint, size());
    m_bDrawing = false;
    m_nDraggedArea = -1;
    if (event->button() == Qt::LeftButton)
        m_bNormal ? m_FullScreen_slot() : restoreScreenLater();
    // The first click has changed this cell, but the user wants another size, not another grid.
    if (KAVRIX_MOTION_GRID_S* grid = drawnGrid()) {
        uint16_t& cell = grid->cells[pressed.row][pressed.column];
        cell = cell == 0;
    }
}

void CVideoWidget::keyReleaseEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape && !m_bNormal)
        restoreScreenLater();
    else
        QWidget::keyReleaseEvent(event);
}

void CVideoWidget::showEvent(QShowEvent*)
{
    for (QWidget* outer = parentWidget(); outer && !outer->isWindow(); outer = outer->parentWidget())
        outer->installEventFilter(this);
    placeNativeWindow();
}

bool CVideoWidget::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Move || event->type() == QEvent::Resize)
        placeNativeWindow();
    return false;
}

/// Qt leaves a native window where it is when a widget around it moves that has no window of its own.
/// Nor does such a widget cut it off: scrolled out of view, the picture would cover the title bar.
void CVideoWidget::placeNativeWindow()
{
    if (!windowHandle())
        return;
    QRect shown = rect();
    if (!isWindow() && nativeParentWidget()) {
        windowHandle()->setPosition(mapTo(nativeParentWidget(), QPoint()));
        for (const QWidget* outer = parentWidget(); !outer->isWindow(); outer = outer->parentWidget())
            shown &= outer->rect().translated(-mapTo(outer, QPoint()));
    }
    // An empty mask shows everything, so a picture that is all out of view gets one that lies beside it.
    const QRegion mask = shown == rect() ? QRegion() : QRegion(shown.isEmpty() ? QRect(-1, -1, 1, 1) : shown);
    if (mask != windowHandle()->mask())
        windowHandle()->setMask(mask);
}

void CVideoWidget::resizeEvent(QResizeEvent*)
{
    placeNativeWindow();
    m_oAreas.setPictureSize(size());
}

void CVideoWidget::contextMenuEvent(QContextMenuEvent* event)
{
    if (m_bPreviewOnly)
        return;
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    if (m_bNormal)
        menu->addAction(tr("Full Screen"), this, &CVideoWidget::m_FullScreen_slot);
    else
        menu->addAction(tr("Exit Full Screen"), this, &CVideoWidget::m_RestoreScreen_slot);
    menu->popup(event->globalPos());
}

// ---- Full screen

void CVideoWidget::m_FullScreen_slot()
{
    if (!m_bNormal || m_oFullScreenTimer.isActive())
        return;
    m_oNormalGeometry = geometry();
    // The window manager has to know the window, or it would get no keys.
    setWindowFlags(Qt::Window);
    m_oFullScreenTimer.start();
}

void CVideoWidget::slotFullScreenTimeout()
{
    LOG_ERROR(QStringLiteral("VideoWidget::slotFullScreenTimeout"));
    const QWidget* page = parentWidget();
    setGeometry((page ? page : this)->screen()->geometry());
    showFullScreen();
    m_bNormal = false;
    emit sigLiveFullScreen();
}

void CVideoWidget::m_RestoreScreen_slot()
{
    if (m_bNormal && !m_oFullScreenTimer.isActive())
        return;
    m_oFullScreenTimer.stop();
    emit sigLiveRestoreScreen();
    // The old window's last news of its size must not reach the new one.
    destroy();
    setWindowFlags(Qt::Widget);
    showNormal();
    setGeometry(m_oNormalGeometry);
    m_bNormal = true;
    if (m_pPlay)
        KXDisplay_StartPlay(m_pPlay, reinterpret_cast<void*>(winId()));
}

/// For events of the full-screen window, which has to outlive them.
void CVideoWidget::restoreScreenLater()
{
    QTimer::singleShot(0, this, &CVideoWidget::m_RestoreScreen_slot);
}

/// Closing the full screen must not leave its page without a picture.
void CVideoWidget::closeEvent(QCloseEvent* event)
{
    if (m_bNormal) {
        QWidget::closeEvent(event);
        return;
    }
    event->ignore();
    restoreScreenLater();
}

#include "moc_CVideoWidget.cpp"
