#pragma once

#include <QDialog>

class DialogTitle;

/// Base of the program's dialogs: no native frame, a title bar of its own, edges that can be dragged.
/// A derived dialog leaves 32 pixels free at its top and sets its window title.
/// No dialog is larger than the free area of its screen: where its form can't shrink that far, the form
/// scrolls.
class DialogEx : public QDialog
{
    Q_OBJECT

public:
    explicit DialogEx(QWidget* parent = nullptr);
    ~DialogEx() override;

    /// Whether the edges can be dragged and the dialog maximised.
    void setResizable(bool resizable);
    void setTitle(const QString& title);
    DialogTitle* titleBar() const { return m_titleBar; }

public slots:
    /// Maximises, or restores the geometry from before.
    void OnMaxWindow();
    void OnCloseWindow();
    void setVisible(bool visible) override;

signals:
    void sigisMax(bool maximised);
    /// The user has closed the dialog through its title bar.
    void sigCloseWindow();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    QWidget* owner() const;
    QRect freeArea() const;
    void fitScreen();
    /// Moves the form into a scroll area. A button bar at its end stays in view below it.
    void makeFormScroll();
    void placeOverParent();
    void moveInside(const QPoint& place);
    bool isFixedSize() const;
    void findEdges(const QPoint& position);
    void dragEdges(const QPoint& position);

    DialogTitle* m_titleBar;
    bool m_maximised = false;
    QRect m_normalGeometry;
    bool m_resizable = true;
    bool m_formScrolls = false;
    bool m_leftPressed = false;
    Qt::Edges m_edges; ///< under the mouse when the button went down
};
