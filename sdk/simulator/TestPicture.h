#pragma once

#include <cstdint>
#include <vector>

/// What a simulated camera sees: a street in a colour of its own, and a car that drives by.
class TestPicture
{
public:
    static constexpr int Width = 640;
    static constexpr int Height = 360;

    /// The settings of the channel that show in its picture. Levels are 0 to 255.
    struct Look {
        int brightness = 128;
        int contrast = 128;
        int saturation = 128;
        int rotation = 0;
        bool night = false;
    };

    explicit TestPicture(unsigned seed);

    void setLook(const Look& look);

    /// The picture of that number as 0xRRGGBB; valid until the next one is drawn.
    const std::vector<uint32_t>& draw(int64_t number);

private:
    void fill(int left, int top, int width, int height, uint32_t color);
    uint32_t seen(uint32_t color) const;
    void rotate();

    Look m_look;
    uint32_t m_carColor;
    std::vector<uint32_t> m_plainStreet;
    std::vector<uint32_t> m_street; ///< in the colours of the look
    std::vector<uint32_t> m_picture;
};
