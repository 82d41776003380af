#pragma once

#include <QPointer>
#include <QWidget>

class QLabel;
class QPushButton;
class SharpMovie;

/// Busy overlay of a page or dialog: darkens it, turns a ring in its middle and keeps it from being closed.
///
/// Attach it once with setParentWidget(), then show() and raise() it while work runs and hide() it after.
class WaitWidget : public QWidget
{
    Q_OBJECT

public:
    WaitWidget(bool showStopBtn, bool showProgress, bool transparentBackground, bool compact);
    ~WaitWidget() override;

    /// The widget to cover; the overlay becomes its child.
    void setParentWidget(QWidget* widget);
    void setStopBtnVisible(bool visible);
    void setProgressVisible(bool visible);

public slots:
    /// Shows a percentage from 1 to 100, at once: the caller may keep the main thread busy.
    void slotProgress(int percent);

signals:
    void sigStop();

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void cover();
    /// Keys must not reach the controls that the overlay keeps the mouse from.
    void takeFocusFrom(QWidget* focused);
    void placeChildren();

    QLabel* m_ring;
    QLabel* m_percent;
    QPushButton* m_stopBtn;
    SharpMovie* m_movie;
    QWidget* m_covered = nullptr;
    QRect m_ownGeometry;           ///< as the overlay last placed itself
    QPointer<QWidget> m_lastFocus; ///< gets the keyboard back when the overlay goes
    bool m_lastFocusHadRing = false;
    bool m_transparent;
    bool m_compact;
};
