#pragma once

#include <cstdint>
#include <vector>

/// What a simulated camera sees: a street in a colour of its own, and a car that drives by.
class TestPicture
{
public:
    static constexpr int Width = 640;
    static constexpr int Height = 360;

    explicit TestPicture(unsigned seed);

    /// The picture of that number as 0xRRGGBB; valid until the next one is drawn.
    const std::vector<uint32_t>& draw(int64_t number);

private:
    void fill(int left, int top, int width, int height, uint32_t color);

    uint32_t m_carColor;
    std::vector<uint32_t> m_street;
    std::vector<uint32_t> m_picture;
};
