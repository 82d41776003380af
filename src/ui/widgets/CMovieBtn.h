#pragma once

#include <QPushButton>

class SharpMovie;

/// Button whose icon is an animation that plays while the owner's work runs.
class CMovieBtn : public QPushButton
{
    Q_OBJECT

public:
    explicit CMovieBtn(QWidget* parent = nullptr);

    void setMovies(const QString& normalMovie, const QString& hoverMovie);
    void startMovie();
    void stopMovie();

public slots:
    void slotMovieFrameChange(int frame);

protected:
    void enterEvent(QEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    void switchMovie(const QString& file);

    SharpMovie* m_movie;
    QString m_normalMovie;
    QString m_hoverMovie;
    bool m_playing = false;
};
