#pragma once

#include <QWidget>

class QMenu;
class QPushButton;

/// A button with an arrow half that opens a menu below both.
class SplitButton : public QWidget
{
    Q_OBJECT

public slots:
    void slotMenuBtnClick();

protected:
    /// The button becomes the action half, and a child of this widget.
    SplitButton(QPushButton* button, QWidget* parent);

    QPushButton* button() const { return m_button; }
    QMenu* menu() const { return m_menu; }
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QPushButton* m_button;
    QPushButton* m_menuBtn;
    QMenu* m_menu;
};
