#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

/// Title bar of a frameless dialog: the title, a maximise button and a close button.
/// Dragging it moves the window, a double click maximises or restores it.
class DialogTitle : public QWidget
{
    Q_OBJECT

public:
    explicit DialogTitle(QWidget* parent = nullptr);

    void setTitle(const QString& title);
    QString title() const;
    QPushButton* maxButton() const { return m_maxButton; }
    void setMaxBtnVisible(bool visible);
    void setMaxChecked(bool checked);

public slots:
    /// Tells the bar whether the window is maximised. The button offers the opposite, and a maximised window
    /// can't be dragged.
    void isMaxSlot(bool maximised);

signals:
    void maxWdtSig();
    void closeWdtSig();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    bool isDraggable(const QPoint& position) const;

    QLabel* m_title;
    QPushButton* m_maxButton;
    bool m_maximised = false;
    bool m_pressed = false;
    QPoint m_pressPosition;
};
