#pragma once

#include <QWidget>

class CCustomSlider;
class CVTLineEdit;

/// Slider with a number box that shows and takes its value.
class CSlider : public QWidget
{
    Q_OBJECT

public:
    explicit CSlider(QWidget* parent = nullptr);
    ~CSlider() override;

    int value() const;
    void setValue(int value);
    void setRange(int min, int max);
    /// What can be typed, see CVTLineEdit::setInputType(); needed after a range below zero.
    void setEditType(int kind, int maxLength, int minLength);
    void disconnectAll();

signals:
    /// Emitted once for each finished change; a drag reports its end only.
    void valueChanged(int value);

public slots:
    void slotEdtFinished();
    void slotSldValueChange(int value);
    void slotEdtMoved(int value);
    void slotSldPressed();
    void slotSldReleased();

private:
    CCustomSlider* m_slider;
    CVTLineEdit* m_edit;
    bool m_dragged = false; ///< the handle is held: the owner hears the end of the drag only
};
