#pragma once

#include <QMovie>
#include <QPixmap>

/// Animation that plays its "@2x" file on screens of high resolution, as icons do by themselves.
class SharpMovie : public QMovie
{
    Q_OBJECT

public:
    explicit SharpMovie(QObject* parent);

    void setFile(const QString& file);
    /// The frame on show, in the size of the ordinary file.
    QPixmap frame() const;

private:
    qreal m_ratio = 1;
};
