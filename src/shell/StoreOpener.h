#pragma once

#include <QObject>
#include <QTimer>

struct DatabaseState;

/// Opens the database at the start and tells the user what is wrong with it. While another program keeps it
/// from being read, it looks again from time to time.
class StoreOpener : public QObject
{
    Q_OBJECT

public:
    /// Returns when the stores are read, or can't be. What there is to say follows when the window shows.
    explicit StoreOpener(QWidget* window);

signals:
    /// The file has become free, and the stores have read it.
    void sigOpenedLate();

private:
    DatabaseState open();
    void tryAgain();
    void tell(const DatabaseState& state);

    QWidget* m_window;
    QTimer m_retry;
};
