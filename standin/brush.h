// The one place for how stand-in pictures are drawn: ink outlines, light from the upper
// left, and the colours that recur everywhere. Every painter works through a Brush.
#pragma once

#include "engine/image.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <utility>

struct _cairo;
struct _cairo_surface;

namespace standin {

struct Colour {
    double r = 0, g = 0, b = 0, a = 1;

    constexpr Colour() = default;
    constexpr Colour(double red, double green, double blue, double alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
    constexpr explicit Colour(std::uint32_t rgb, double alpha = 1)
        : r((rgb >> 16 & 255) / 255.0), g((rgb >> 8 & 255) / 255.0), b((rgb & 255) / 255.0), a(alpha)
    {
    }
    constexpr Colour alpha(double of) const { return {r, g, b, of}; }
};

constexpr Colour mixed(Colour from, Colour to, double part)
{
    return {from.r + (to.r - from.r) * part, from.g + (to.g - from.g) * part, from.b + (to.b - from.b) * part,
        from.a + (to.a - from.a) * part};
}
// Towards warm white or towards dark ink.
constexpr Colour lighter(Colour colour, double by) { return mixed(colour, {1, 1, 0.93, colour.a}, by); }
constexpr Colour darker(Colour colour, double by) { return mixed(colour, {0.10, 0.07, 0.16, colour.a}, by); }

namespace palette {
constexpr Colour ink{0x2a1f33}, warmWhite{0xfff6de}, goldLight{0xffe6a6}, gold{0xd29a45}, goldDark{0x8a5a2b};
constexpr Colour nightLight{0x3b3f63}, night{0x2c3052}, nightDark{0x1b1d36}, gem{0x4fc3e8};
constexpr Colour orange{0xf0952b}, blue{0x3f8be0}, green{0x4caf50}, red{0xc0453f};
// By quality, 0 for none and 1 to 5.
constexpr Colour quality[] = {Colour{0x8d92a0}, Colour{0xcfd3da}, Colour{0x63c64f}, Colour{0x3d8ff5},
    Colour{0xa65be6}, Colour{0xff9a2a}};
} // namespace palette

struct Stop {
    double at;
    Colour colour;
};
using Stops = std::initializer_list<Stop>;
using Point = std::pair<double, double>;

// y points down and (0, 0) is the upper left corner, as in a picture.
class Brush {
public:
    Brush(int width, int height);
    ~Brush();
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    engine::Image image() const;

    // What is drawn inside `draw` is placed, turned (radians, clockwise) and scaled together.
    void within(double x, double y, double scaleX, double scaleY, double angle, const std::function<void()>& draw);
    void within(double x, double y, double scale, const std::function<void()>& draw) { within(x, y, scale, scale, 0, draw); }
    // What is drawn inside `draw` shows only where the current path is.
    void clipped(const std::function<void()>& draw);
    // Drawn as one thing, then laid on with this opacity.
    void faded(double opacity, const std::function<void()>& draw);

    // --- paths: each call adds to the current one; filling or outlining ends it ---
    Brush& move(double x, double y);
    Brush& line(double x, double y);
    Brush& curve(double x1, double y1, double x2, double y2, double x, double y);
    Brush& arc(double x, double y, double radius, double from, double to); // radians
    Brush& close();
    Brush& rectangle(double x, double y, double width, double height);
    Brush& rounded(double x, double y, double width, double height, double radius);
    Brush& ellipse(double x, double y, double radiusX, double radiusY, double angle = 0);
    Brush& polygon(std::initializer_list<Point> corners);
    Brush& star(double x, double y, double radius, double inner = 0.48, int points = 5);
    Brush& text(double x, double y, double size, std::string_view text, double align = 0); // y is the base line

    // --- painting; `keep` leaves the path for the next call ---
    // The house's way: light from the upper left, ink outline.
    void shade(Colour colour, double outline = 3, bool keep = false);
    void fill(Colour colour, bool keep = false);
    void fillDown(Stops stops, bool keep = false);   // over the path's height
    void fillAcross(Stops stops, bool keep = false); // over its width
    void fillSlanted(Stops stops, bool keep = false); // from its upper left to its lower right corner
    void glow(double x, double y, double radius, Stops stops, bool keep = false); // from a centre outwards
    void outline(Colour colour, double width, bool keep = false);
    void dashed(Colour colour, double width, double dash, double gap);
    void halo(double x, double y, double radius, Colour colour, double strength = 1); // a soft light, no path needed
    void label(double x, double y, double size, std::string_view text, Colour colour = palette::warmWhite,
        double align = 0.5, double outline = 3); // ink-outlined text

    double textWidth(double size, std::string_view text);
    _cairo* context() { return context_; } // for what the calls above do not offer

private:
    struct Bounds {
        double x, y, right, bottom;
    };
    Bounds bounds() const;
    void fillAlong(double x0, double y0, double x1, double y1, Stops stops, bool keep);

    _cairo_surface* surface_;
    _cairo* context_;
};

} // namespace standin
