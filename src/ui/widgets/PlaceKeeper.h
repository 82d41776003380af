#pragma once

#include <QObject>
#include <QPoint>

class QWidget;

/// A window that is moved just before it is shown can be reported at the screen's corner, where the desktop
/// builds its frame. No report corrects that, so the window is given its place again once it is on screen,
/// unless it has been moved since (Qt::WA_Moved). The keeper then deletes itself.
class PlaceKeeper : public QObject
{
public:
    explicit PlaceKeeper(QWidget* window);

    bool eventFilter(QObject* handle, QEvent* event) override;

private:
    QWidget* m_window;
    QPoint m_place;
};
