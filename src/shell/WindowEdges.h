#pragma once

#include <QObject>

class QWidget;

/// Lets the edges of a frameless window be dragged to resize it, as those of other windows.
class WindowEdges : public QObject
{
    Q_OBJECT

public:
    explicit WindowEdges(QWidget* window);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    Qt::Edges edgesAt(const QPoint& position) const;
    void showCursor(Qt::Edges edges);

    QWidget* m_window;
    Qt::Edges m_edges; ///< the edges whose resize cursor is shown
};
