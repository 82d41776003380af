#pragma once

#include <QMap>
#include <QMutex>

class CVideoWidget;

/// Which widget plays which stream of the device SDK. The widgets belong to their pages.
class CPlayManager
{
public:
    static CPlayManager* instance();
    virtual ~CPlayManager() = default;

    void addPlayWidget(void* play, CVideoWidget* widget);
    void removePlayWidget(void* play);
    /// The widget that plays the stream; null for an unknown stream.
    CVideoWidget* getPlayWidget(void* play);

private:
    CPlayManager() = default;

    QMutex m_mutex;
    QMap<void*, CVideoWidget*> m_widgets;
};
