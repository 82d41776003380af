#pragma once

#include "KavrixSDK.h"
#include "OsdAreas.h"
#include "model/CUIDeviceBean.h"

#include <QTimer>
#include <QWidget>

/// Shows the live picture of one channel and lets the mouse work on it: drag the areas of the on-screen
/// display, draw what the motion detection watches, switch to full screen and back.
/// The display library paints the picture; areas and grid are not drawn.
class CVideoWidget : public QWidget
{
    Q_OBJECT

public:
    /// Which page the picture belongs to.
    enum EventType { ImageEvents = 0, OsdEvents = 2, MotionEvents = 4 };
    enum MotionMode { AreaMode = 0, GridMode = 1 };

    explicit CVideoWidget(QWidget* parent = nullptr);
    /// Stops the stream. Close its login after that, not before.
    ~CVideoWidget() override;

    /// Plays the device's stream in place of the one before. Returns 0 when it runs.
    int startPlay(const CUIDeviceBean& dev);
    /// Stops the stream. Returns 0 when none runs any more.
    int stopPlay();
    /// From now on the mouse does nothing here.
    void setPreviewOnly();

    /// Up to eight areas, in use when the value is not 0. Positions as in OsdAreas.
    void setAreaInfo(ULONG index, ULONG position, const QString& text, int value);
    void setAreaPos(ULONG index, ULONG position);
    void getAreaPos(ULONG index, ULONG* position) const;
    void setAreaText(ULONG index, const QString& text);

    // Set by the editor of the motion page. The records are the editor's; they change while the user draws.
    qint64 m_lMotionMode = AreaMode;
    qint64 m_lSelectedArea = -1; ///< the area that a drag draws, -1 for none
    bool m_bDrawEnable = false;  ///< whether the mouse changes the grid
    KAVRIX_MOTION_GRID_S* m_pGridInfo = nullptr;
    KAVRIX_MOTION_AREA_S* m_pAreaInfo = nullptr;

public slots:
    void m_FullScreen_slot();
    void m_RestoreScreen_slot();
    void slotEventTypeChange(ulong type);
    /// Clears the grid.
    void slotClearRect();
    void slotFullScreenTimeout();

signals:
    /// An area was dragged; its new position in 1/10000 of the picture.
    void sigAreaPosChanged(ULONG index, QPoint position);
    void sigLiveFullScreen();
    /// Full screen is about to end.
    void sigLiveRestoreScreen();
    /// A drag has changed the editor's records.
    void sigMotionInfoChanged();

protected:
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    static void decodeVideoCallBack(void* play, void* picture, void* user);

    void placeNativeWindow();
    bool endStream();
    void logFailure(const char* call) const;

    /// What a drag draws into, by the page's mode; null when it draws nothing.
    KAVRIX_MOTION_AREA_ENTRY_S* drawnArea() const;
    KAVRIX_MOTION_GRID_S* drawnGrid() const;
    void continueDrawing(const QPoint& point);
    void endDrawing();
    void restoreScreenLater();

    CUIDeviceBean m_oDev;
    void* m_pPlay = nullptr;
    QList<void*> m_unstopped; ///< earlier streams that refused to stop; every stop tries them again

    bool m_bPreviewOnly = false;
    bool m_bNormal = true;
    QRect m_oNormalGeometry; ///< where full screen leads back to
    QTimer m_oFullScreenTimer;

    OsdAreas m_oAreas;
    int m_nDraggedArea = -1;
    QPoint m_oLastPoint;

    ulong m_ulEventType = ImageEvents;
    bool m_bDrawing = false; ///< from the press to the release
    bool m_bMoved = false;
    QPoint m_oPressPoint;
    QPoint m_oDrawPoint;
};
