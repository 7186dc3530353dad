// Points, sizes, boxes, colours and transforms. The y axis points up.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace engine {

struct Vec2 {
    double x = 0, y = 0;

    friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vec2 operator*(Vec2 a, double f) { return {a.x * f, a.y * f}; }
    friend constexpr Vec2 operator-(Vec2 a) { return {-a.x, -a.y}; }
    friend constexpr bool operator==(Vec2 a, Vec2 b) { return a.x == b.x && a.y == b.y; }
    double length() const { return std::hypot(x, y); }
};

struct Size {
    double width = 0, height = 0;

    friend constexpr bool operator==(Size a, Size b) { return a.width == b.width && a.height == b.height; }
};

struct Rect {
    double x = 0, y = 0, width = 0, height = 0; // x, y is the lower left corner

    constexpr bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x <= x + width && p.y <= y + height; }
    constexpr Vec2 centre() const { return {x + width / 2, y + height / 2}; }
    constexpr double right() const { return x + width; }
    constexpr double top() const { return y + height; }
    friend constexpr bool operator==(Rect a, Rect b) = default;
};

struct Colour {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    constexpr Colour() = default;
    constexpr Colour(int red, int green, int blue, int alpha = 255)
        : r(static_cast<std::uint8_t>(red)), g(static_cast<std::uint8_t>(green)), b(static_cast<std::uint8_t>(blue)),
          a(static_cast<std::uint8_t>(alpha))
    {
    }
    static constexpr Colour hex(std::uint32_t rgb) { return {int(rgb >> 16 & 255), int(rgb >> 8 & 255), int(rgb & 255)}; }
    friend constexpr bool operator==(Colour a, Colour b) = default;
};

constexpr double radians(double degrees) { return degrees * std::numbers::pi / 180; }

// Converts a point from an inner space to the outer one: x' = a x + c y + tx, y' = b x + d y + ty.
struct Transform {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    constexpr Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    // Returns a transform that applies `inner` first, then this one.
    constexpr Transform operator*(const Transform& inner) const
    {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b, a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    // Returns the transform in the opposite direction. A transform with scale 0 has no inverse: the result then moves
    // every point far away, so that a touch never hits such a node.
    Transform inverse() const
    {
        const double area = a * d - b * c;
        if (std::abs(area) < 1e-12)
            return {0, 0, 0, 0, 1e9, 1e9};
        return {d / area, -b / area, -c / area, a / area, (c * ty - d * tx) / area, (b * tx - a * ty) / area};
    }
};

} // namespace engine
