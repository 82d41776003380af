#pragma once

#include "model/Codes.h"

#include <QPoint>
#include <QRect>
#include <QSize>
#include <QString>

#include <array>

/// The areas of an on-screen display as they lie over the picture of their channel, in pixels.
/// The device and the pages know their places in 1/10000 of the picture's width and height, packed into one
/// number: x in the low 32 bits, y in the high ones.
class OsdAreas
{
public:
    static constexpr int Count = 8;

    struct Area {
        QRect rect;
        QString text;
        int value = 0; ///< 0: not in use
        ULONG position = 0;
    };

    static ULONG pack(const QPoint& position);
    static QPoint unpack(ULONG position);

    const Area& operator[](int index) const { return m_areas[size_t(index)]; }

    /// Sets the size of the picture; every area keeps its place on it.
    void setPictureSize(const QSize& size);
    void setPosition(int index, ULONG position);
    /// The size is what the text takes up: the mouse can take hold of the area there.
    void setText(int index, const QString& text, const QSize& size);
    void setValue(int index, int value) { m_areas[size_t(index)].value = value; }

    /// The first area in use under the point, -1 for none.
    int find(const QPoint& point) const;
    /// Moves an area as far as the edges of the picture let its corner go.
    void drag(int index, const QPoint& by);

private:
    void place(Area& area) const;

    std::array<Area, Count> m_areas;
    QSize m_picture;
};
