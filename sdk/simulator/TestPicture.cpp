#include "TestPicture.h"

#include <algorithm>
#include <iterator>

static constexpr uint32_t tints[] = {0x5B8DB8, 0x6FA287, 0xB08A5E, 0x8C7BB0,
                                     0xB07180, 0x5FA3A3, 0x9AA05A, 0x7487C4};
static constexpr int horizon = TestPicture::Height * 11 / 20;

static uint32_t mix(uint32_t from, uint32_t to, int part, int whole)
{
    uint32_t color = 0;
    for (int shift = 0; shift <= 16; shift += 8) {
        const int a = int(from >> shift & 0xFF);
        const int b = int(to >> shift & 0xFF);
        color |= uint32_t(a + (b - a) * part / whole) << shift;
    }
    return color;
}

TestPicture::TestPicture(unsigned seed) : m_picture(Width * Height)
{
    const uint32_t tint = tints[seed % std::size(tints)];
    m_carColor = tints[(seed + 3) % std::size(tints)];
    for (int y = 0; y < Height; ++y) {
        const uint32_t color = y < horizon ? mix(tint, 0xE6EBF0, y, horizon)
                                           : mix(0x767A7E, 0x45494D, y - horizon, Height - horizon);
        std::fill_n(m_picture.begin() + y * Width, int(Width), color);
    }
    // Houses of different heights along the street
    for (int i = 0; i < 8; ++i) {
        const int height = 50 + int((seed * 7 + unsigned(i) * 37) % 70);
        fill(i * 80 + 6, horizon - height, 68, height, mix(tint, 0x3A4148, 2, 3));
    }
    for (int x = 20; x < Width; x += 100)
        fill(x, Height - 60, 50, 5, 0xD8D8D0);
    m_street = m_picture;
}

const std::vector<uint32_t>& TestPicture::draw(int64_t number)
{
    m_picture = m_street;
    const int left = int(number * 4 % (Width + 140)) - 120;
    const int top = horizon + 40;
    fill(left + 25, top, 65, 24, mix(m_carColor, 0xFFFFFF, 1, 2));
    fill(left, top + 22, 120, 28, m_carColor);
    fill(left + 18, top + 46, 20, 12, 0x202326);
    fill(left + 82, top + 46, 20, 12, 0x202326);
    return m_picture;
}

void TestPicture::fill(int left, int top, int width, int height, uint32_t color)
{
    const int begin = std::clamp(left, 0, int(Width));
    const int end = std::clamp(left + width, 0, int(Width));
    for (int y = std::max(top, 0); y < std::min(top + height, int(Height)); ++y)
        std::fill(m_picture.begin() + y * Width + begin, m_picture.begin() + y * Width + end, color);
}
