/*
 * Passes pictures from the streams' threads to the views on the main thread. input() stores the
 * newest picture under the lock and queues showNext(), which copies it out and hands it to the
 * view. assign() ties a stream to a view beforehand; pictures of unknown streams are dropped.
 */
#include "Screens.h"

#include <QCoreApplication>

Screens& Screens::instance()
{
    static auto* const screens = new Screens;
    return *screens;
}

Screens::Screens()
{
    // Queued calls run on the thread that the object belongs to, and the first call of instance()
    // may come from another one. The application object must exist by then.
    moveToThread(QCoreApplication::instance()->thread());
}

bool Screens::assign(void* play, WId id)
{
    QWidget* const window = QWidget::find(id);
    if (!play || !window)
        return false;
    // Nobody tells when a stream has ended: its view goes when the window gets another one.
    auto* view = window->findChild<PictureView*>(QString(), Qt::FindDirectChildrenOnly);
    if (!view)
        view = new PictureView(window);

    const QMutexLocker locker(&m_mutex);
    for (auto screen = m_screens.begin(); screen != m_screens.end();)
        screen = screen->view.isNull() || screen->view == view ? m_screens.erase(screen) : std::next(screen);
    m_screens[play].view = view;
    return true;
}

void Screens::input(void* play, const QImage& picture, const OverlayTexts& texts)
{
    const QMutexLocker locker(&m_mutex);
    const auto screen = m_screens.find(play);
    if (screen == m_screens.end())
        return;
    screen->next = picture;
    screen->texts = texts;
    // A busy main thread sees the latest picture only.
    if (!screen->isDue)
        QMetaObject::invokeMethod(
            this, [this, play] { showNext(play); }, Qt::QueuedConnection);
    screen->isDue = true;
}

void Screens::showNext(void* play)
{
    Screen screen;
    {
        const QMutexLocker locker(&m_mutex);
        const auto found = m_screens.find(play);
        if (found == m_screens.end())
            return;
        found->isDue = false;
        screen = *found;
    }
    // The lock is released here, so streams don't wait for the view.
    if (screen.view)
        screen.view->setPicture(screen.next, screen.texts);
}

void Screens::clear()
{
    const QMutexLocker locker(&m_mutex);
    m_screens.clear();
}

#include "moc_Screens.cpp"
