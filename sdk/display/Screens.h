#pragma once

#include "PictureView.h"

#include <QHash>
#include <QImage>
#include <QMutex>
#include <QObject>

/// Which window shows which stream. Pictures arrive on the streams' threads; windows are touched on the main
/// thread alone.
class Screens : public QObject
{
    Q_OBJECT

public:
    /// Never destroyed: streams may outlive the last window.
    static Screens& instance();

    bool assign(void* play, WId window);
    void input(void* play, const QImage& picture, const OverlayTexts& texts);
    void clear();

private:
    struct Screen {
        QPointer<PictureView> view;
        QImage next;
        OverlayTexts texts;
        bool isDue = false;
    };

    Screens();
    void showNext(void* play);

    QMutex m_mutex;
    QHash<void*, Screen> m_screens;
};
