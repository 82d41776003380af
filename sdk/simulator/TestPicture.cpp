/*
 * Paints a street once and then, for each picture, copies it and adds a car at a place that
 * follows from the picture's number. The constructor keeps the street in plain colours; setLook()
 * derives the recoloured one from it, and draw() colours the car to match before rotate() turns
 * the whole. Only rotation and the car cost time per picture.
 */
#include "TestPicture.h"

#include <algorithm>
#include <iterator>
#include <tuple>

static constexpr uint32_t tints[] = {0x5B8DB8, 0x6FA287, 0xB08A5E, 0x8C7BB0,
                                     0xB07180, 0x5FA3A3, 0x9AA05A, 0x7487C4};
static constexpr int horizon = TestPicture::Height * 11 / 20;

// Blends each colour byte on its own: part 0 gives from, part equal to whole gives to. From 0 to
// 255 with 1 of 2 gives 127.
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
    // Three places on in the table of eight, so the car never has the street's own tint.
    m_carColor = tints[(seed + 3) % std::size(tints)];
    for (int y = 0; y < Height; ++y) {
        const uint32_t color = y < horizon ? mix(tint, 0xE6EBF0, y, horizon)
                                           : mix(0x767A7E, 0x45494D, y - horizon, Height - horizon);
        std::fill_n(m_picture.begin() + y * Width, int(Width), color);
    }
    // Houses of different heights along the street
    for (int i = 0; i < 8; ++i) {
        // Heights run from 50 to 119, less than the 198 rows above the horizon. With seed 0 the
        // first two houses are 50 and 87 high.
        const int height = 50 + int((seed * 7 + unsigned(i) * 37) % 70);
        fill(i * 80 + 6, horizon - height, 68, height, mix(tint, 0x3A4148, 2, 3));
    }
    for (int x = 20; x < Width; x += 100)
        fill(x, Height - 60, 50, 5, 0xD8D8D0);
    // The default look changes no colour in seen(), so the street needs no recolouring yet.
    m_street = m_plainStreet = m_picture;
}

void TestPicture::setLook(const Look& look)
{
    const auto colors = [](const Look& of) {
        return std::tie(of.brightness, of.contrast, of.saturation, of.night);
    };
    // Compared before m_look is replaced. Rotation is left out because rotate() applies it to each
    // picture anyway.
    const bool recolor = colors(look) != colors(m_look);
    m_look = look;
    if (recolor)
        std::transform(m_plainStreet.begin(), m_plainStreet.end(), m_street.begin(),
                       [this](uint32_t color) { return seen(color); });
}

/// The colour as the camera's settings render it.
uint32_t TestPicture::seen(uint32_t color) const
{
    const auto level = [](int value) { return std::clamp(value, 0, 255); };
    // The weights add up to 256, so white stays 255.
    const int gray = int((color >> 16 & 0xFF) * 77 + (color >> 8 & 0xFF) * 150 + (color & 0xFF) * 29) / 256;
    const int saturation = m_look.night ? 0 : level(m_look.saturation);
    uint32_t result = 0;
    for (int shift = 0; shift <= 16; shift += 8) {
        // Level 128 leaves a colour as it is in all three steps. Saturation 0 gives grey, contrast
        // 0 keeps a fifth of the distance from 128, and brightness shifts by -96 to 95. The sum
        // may leave the byte's range, so it is clamped at the end.
        int part = gray + (int(color >> shift & 0xFF) - gray) * saturation / 128;
        part = 128 + (part - 128) * (level(m_look.contrast) + 32) / 160;
        part += (level(m_look.brightness) - 128) * 3 / 4;
        result |= uint32_t(level(part)) << shift;
    }
    return result;
}

void TestPicture::rotate()
{
    enum { FlipVertical = 1, FlipHorizontal, HalfTurn, Clockwise, AntiClockwise };
    const int rotation = m_look.rotation;
    // Reversing all pixels is a half turn; reversing each row afterwards takes back the left-right
    // swap and leaves a vertical flip.
    if (rotation == FlipVertical || rotation == HalfTurn)
        std::reverse(m_picture.begin(), m_picture.end());
    if (rotation == FlipVertical || rotation == FlipHorizontal) {
        for (auto row = m_picture.begin(); row != m_picture.end(); row += Width)
            std::reverse(row, row + Width);
    }
    if (rotation != Clockwise && rotation != AntiClockwise)
        return;
    // On its side the picture stands between two black bars.
    constexpr int narrow = Height * Height / Width;
    std::vector<uint32_t> turned(m_picture.size());
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < narrow; ++x) {
            const int along = y * Width / Height;
            const int across = x * Height / narrow;
            // Clockwise, the bottom left corner comes to the top left; anticlockwise, the top
            // right one does.
            const int source = rotation == Clockwise ? (Height - 1 - across) * Width + along
                                                     : across * Width + Width - 1 - along;
            turned[size_t(y * Width + (Width - narrow) / 2 + x)] = m_picture[size_t(source)];
        }
    }
    m_picture.swap(turned);
}

const std::vector<uint32_t>& TestPicture::draw(int64_t number)
{
    m_picture = m_street;
    // The car moves 4 pixels per picture and starts over after 195. It begins at -120, its own
    // width outside the left edge, and ends at 656, beyond the right one, so the jump back is not
    // seen.
    const int left = int(number * 4 % (Width + 140)) - 120;
    const int top = horizon + 40;
    fill(left + 25, top, 65, 24, seen(mix(m_carColor, 0xFFFFFF, 1, 2)));
    fill(left, top + 22, 120, 28, seen(m_carColor));
    fill(left + 18, top + 46, 20, 12, seen(0x202326));
    fill(left + 82, top + 46, 20, 12, seen(0x202326));
    rotate();
    return m_picture;
}

void TestPicture::fill(int left, int top, int width, int height, uint32_t color)
{
    // Clipped to the picture, since the car is often partly outside; wholly outside, begin equals
    // end and nothing is painted.
    const int begin = std::clamp(left, 0, int(Width));
    const int end = std::clamp(left + width, 0, int(Width));
    for (int y = std::max(top, 0); y < std::min(top + height, int(Height)); ++y)
        std::fill(m_picture.begin() + y * Width + begin, m_picture.begin() + y * Width + end, color);
}
