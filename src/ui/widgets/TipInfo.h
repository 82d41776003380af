#pragma once

#include <QPointer>
#include <QWidget>

class QFrame;
class QLabel;
class QTimer;

/// The toast: one short message near the top of the main window, gone after three seconds.
class TipInfo : public QWidget
{
    Q_OBJECT

public:
    enum Kind { Success = 0, Tip = 1, Error = 2, Warning = 4 };

    static TipInfo* getInstance();

    void showTip(int kind, const QString& text);
    /// The same, but an error of showTip() that is still on show stays, with the text below it.
    void addTip(int kind, const QString& text);

    /// What the toast is placed against: the main window, which registers itself.
    QPointer<QWidget> m_pParentWidget;

signals:
    void sigAdjustSize();

public slots:
    void slotTimeout();
    /// Grows the toast for a text of several lines and shows it.
    void slotAdjustSize();

protected:
    void resizeEvent(QResizeEvent* event) override;
    /// Keeps the toast with its window: moved along, gone when that is hidden or minimised.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    explicit TipInfo(QWidget* parent);
    void placeAtAnchor();

    QFrame* m_frame;
    QLabel* m_icon;
    QLabel* m_message;
    QTimer* m_hideTimer;
    QString m_error; ///< what addTip() keeps
};
