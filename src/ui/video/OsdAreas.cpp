#include "OsdAreas.h"

namespace
{

constexpr double Whole = 10000;

int toPixels(int share, int length)
{
    return qRound(double(share) * length / Whole);
}

int toShare(int pixels, int length)
{
    return length > 0 ? qRound(pixels * Whole / length) : 0;
}

} // namespace

ULONG OsdAreas::pack(const QPoint& position)
{
    return quint64(quint32(position.y())) << 32 | quint32(position.x());
}

QPoint OsdAreas::unpack(ULONG position)
{
    return {int(quint32(position)), int(quint32(quint64(position) >> 32))};
}

void OsdAreas::setPictureSize(const QSize& size)
{
    m_picture = size;
    for (Area& area : m_areas)
        place(area);
}

void OsdAreas::setPosition(int index, ULONG position)
{
    Area& area = m_areas[size_t(index)];
    area.position = position;
    place(area);
}

void OsdAreas::setText(int index, const QString& text, const QSize& size)
{
    Area& area = m_areas[size_t(index)];
    area.text = text;
    area.rect.setSize(size);
}

int OsdAreas::find(const QPoint& point) const
{
    for (int index = 0; index < Count; ++index) {
        const Area& area = (*this)[index];
        if (area.value != 0 && !area.text.isEmpty() && area.rect.contains(point))
            return index;
    }
    return -1;
}

void OsdAreas::drag(int index, const QPoint& by)
{
    Area& area = m_areas[size_t(index)];
    const QPoint corner = area.rect.topLeft() + by;
    area.rect.moveTopLeft(
        {qBound(0, corner.x(), m_picture.width()), qBound(0, corner.y(), m_picture.height())});
    area.position =
        pack({toShare(area.rect.left(), m_picture.width()), toShare(area.rect.top(), m_picture.height())});
}

void OsdAreas::place(Area& area) const
{
    const QPoint position = unpack(area.position);
    area.rect.moveTopLeft(
        {toPixels(position.x(), m_picture.width()), toPixels(position.y(), m_picture.height())});
}
