/*
 * Shows the frames of one animation object as the button's icon. Every change of file goes through
 * switchMovie(), and each new frame comes back through slotMovieFrameChange().
 */
#include "CMovieBtn.h"

#include "SharpMovie.h"

CMovieBtn::CMovieBtn(QWidget* parent) : QPushButton(parent), m_movie(new SharpMovie(this))
{
    setIconSize(QSize(24, 24));
    connect(m_movie, &QMovie::frameChanged, this, &CMovieBtn::slotMovieFrameChange);
}

void CMovieBtn::setMovies(const QString& normalMovie, const QString& hoverMovie)
{
    m_normalMovie = normalMovie;
    m_hoverMovie = hoverMovie;
    switchMovie(m_normalMovie);
}

void CMovieBtn::startMovie()
{
    m_movie->start();
    m_playing = true;
}

void CMovieBtn::stopMovie()
{
    // Cleared first, because switchMovie() would otherwise start the animation again.
    m_playing = false;
    switchMovie(underMouse() ? m_hoverMovie : m_normalMovie); // back to the first frame
}

void CMovieBtn::slotMovieFrameChange(int)
{
    setIcon(QIcon(m_movie->frame()));
}

void CMovieBtn::enterEvent(QEvent* event)
{
    QPushButton::enterEvent(event);
    switchMovie(m_hoverMovie);
}

void CMovieBtn::leaveEvent(QEvent* event)
{
    QPushButton::leaveEvent(event);
    switchMovie(m_normalMovie);
}

void CMovieBtn::switchMovie(const QString& file)
{
    m_movie->stop();
    m_movie->setFile(file);
    // A running animation goes on in the new file. An idle one jumps to frame 0, which makes the
    // movie report a frame and so refreshes the icon.
    if (m_playing)
        m_movie->start();
    else
        m_movie->jumpToFrame(0);
}

#include "moc_CMovieBtn.cpp"
