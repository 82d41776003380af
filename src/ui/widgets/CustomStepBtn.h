#pragma once

#include <QWidget>

class QFrame;
class QLabel;
class QPushButton;

/// One step of a CustomStep: a round button, its caption and the line to the next step.
class CustomStepBtn : public QWidget
{
    Q_OBJECT

public:
    enum Look { Normal = 0, Hover = 1, Current = 2, Done = 3 };

    explicit CustomStepBtn(QWidget* parent = nullptr);

    /// Also names the step "Step %1", counted from 1, until setTitle() is called.
    void setIndex(int index);
    int index() const { return m_index; }
    void setTitle(const QString& title);
    void setImages(const QString& normal, const QString& active, const QString& done);
    void setState(int look);
    void setCurrent(bool current) { m_current = current; }
    void setDone(bool done) { m_done = done; }
    void setLineVisible(bool visible);
    void setButtonText(const QString& text);

    bool eventFilter(QObject* watched, QEvent* event) override;

public slots:
    void slotBtnClicked();

signals:
    void sigBtnClicked(int index);

private:
    QPushButton* m_button;
    QLabel* m_caption;
    QFrame* m_line;
    int m_index = 0;
    int m_look = Normal;
    bool m_current = false;
    bool m_done = false;
    QString m_normalImage;
    QString m_activeImage;
    QString m_doneImage;
};
