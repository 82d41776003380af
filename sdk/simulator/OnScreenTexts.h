#pragma once

#include "KXDisplay.h"

#include <QByteArrayList>

#include <vector>

struct Device;

/// What a channel's on-screen display says at this moment, area by area, as its two records have it.
class OnScreenTexts
{
public:
    /// Locks the site.
    OnScreenTexts(Device& device, int channel);

    /// Valid as long as this lives.
    const std::vector<tagOverlayTextS>& areas() const { return m_areas; }

private:
    QByteArrayList m_texts;
    std::vector<tagOverlayTextS> m_areas;
};
