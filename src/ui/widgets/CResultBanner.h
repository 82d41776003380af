#pragma once

#include <QTimer>
#include <QWidget>

class QLabel;

/// Tells how a save went, with a sign and a sentence, at the left of a dialog's button bar. It is empty again
/// after a while.
class CResultBanner : public QWidget
{
    Q_OBJECT

public:
    explicit CResultBanner(QWidget* parent = nullptr);

    /// How long a result stays; five seconds unless it is set.
    void setDuration(int milliseconds) { m_timer.setInterval(milliseconds); }
    void showResult(const QString& text, bool succeeded);
    /// The sentence on show; empty when there is none.
    QString text() const;

public slots:
    void clear();

private:
    QLabel* m_sign;
    QLabel* m_text;
    QTimer m_timer;
};
