/*
 * Draws shapes into a picture in memory with Cairo and hands out the finished pixels. Path calls
 * collect shapes in the Cairo context; a painting call then fills or strokes them and clears the
 * path unless told to keep it. The gradient fills share the same steps: build a pattern, make it
 * the source, fill. Font, source and line width stay in the context as last set, while changes to
 * the transformation, the clipping and the dashes are undone by the call that made them.
 */
#include "standin/brush.h"

#include <cmath>
#include <string>

#include <cairo/cairo.h>

namespace standin {

namespace {

void setFont(cairo_t* context, double size)
{
    cairo_select_font_face(context, "WenQuanYi Zen Hei", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(context, size);
}

void addStops(cairo_pattern_t* pattern, Stops stops)
{
    for (const auto& [at, colour] : stops)
        cairo_pattern_add_color_stop_rgba(pattern, at, colour.r, colour.g, colour.b, colour.a);
}

void finish(cairo_t* context, bool keep)
{
    if (keep)
        cairo_fill_preserve(context);
    else
        cairo_fill(context);
}

} // namespace

// The context is created from the surface, so `surface_` must stay declared before `context_` in
// the class: members are initialized in the order of their declaration.
Brush::Brush(int width, int height)
    : surface_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), context_(cairo_create(surface_))
{
    cairo_set_line_join(context_, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(context_, CAIRO_LINE_CAP_ROUND);
}

Brush::~Brush()
{
    cairo_destroy(context_);
    cairo_surface_destroy(surface_);
}

engine::Image Brush::image() const
{
    // Cairo may hold back drawing, so it must be flushed before the pixels are read directly.
    cairo_surface_flush(surface_);
    engine::Image image(cairo_image_surface_get_width(surface_), cairo_image_surface_get_height(surface_));
    const unsigned char* row = cairo_image_surface_get_data(surface_);
    std::uint8_t* to = image.pixels.data();
    // Rows are stepped by the stride, which may be larger than width * 4.
    for (int y = 0; y < image.height; ++y, row += cairo_image_surface_get_stride(surface_)) {
        const auto* from = reinterpret_cast<const std::uint32_t*>(row);
        for (int x = 0; x < image.width; ++x, to += 4) {
            // Cairo keeps a pixel as one 32-bit number with alpha in the top byte, then red, green
            // and blue; the shifts give the byte order RGBA on any machine. The colours stay
            // multiplied by alpha, as Cairo stores them: half transparent red, 0x80800000, becomes
            // 128, 0, 0, 128.
            to[0] = static_cast<std::uint8_t>(from[x] >> 16);
            to[1] = static_cast<std::uint8_t>(from[x] >> 8);
            to[2] = static_cast<std::uint8_t>(from[x]);
            to[3] = static_cast<std::uint8_t>(from[x] >> 24);
        }
    }
    return image;
}

void Brush::within(double x, double y, double scaleX, double scaleY, double angle, const std::function<void()>& draw)
{
    cairo_save(context_);
    // Points are transformed in the reverse order of these calls: first scaled, then turned, then
    // moved to (x, y). Line widths are scaled as well. Neither scale may be 0, because Cairo
    // rejects such a transformation and the context then stays in an error state.
    cairo_translate(context_, x, y);
    cairo_rotate(context_, angle);
    cairo_scale(context_, scaleX, scaleY);
    draw();
    cairo_restore(context_);
}

void Brush::clipped(const std::function<void()>& draw)
{
    cairo_save(context_);
    // Clipping uses up the path, so `draw` starts with an empty one. The new area is cut with any
    // clipping already in force, and the restore brings back the old one.
    cairo_clip(context_);
    draw();
    cairo_restore(context_);
}

void Brush::faded(double opacity, const std::function<void()>& draw)
{
    // The group collects the drawing on a layer of its own. With the opacity applied to each shape
    // instead, overlapping shapes would show through each other.
    cairo_push_group(context_);
    draw();
    cairo_pop_group_to_source(context_);
    cairo_paint_with_alpha(context_, opacity);
}

Brush& Brush::move(double x, double y)
{
    cairo_move_to(context_, x, y);
    return *this;
}

Brush& Brush::line(double x, double y)
{
    cairo_line_to(context_, x, y);
    return *this;
}

Brush& Brush::curve(double x1, double y1, double x2, double y2, double x, double y)
{
    cairo_curve_to(context_, x1, y1, x2, y2, x, y);
    return *this;
}

Brush& Brush::arc(double x, double y, double radius, double from, double to)
{
    cairo_arc(context_, x, y, radius, from, to);
    return *this;
}

Brush& Brush::close()
{
    cairo_close_path(context_);
    return *this;
}

Brush& Brush::rectangle(double x, double y, double width, double height)
{
    cairo_rectangle(context_, x, y, width, height);
    return *this;
}

Brush& Brush::rounded(double x, double y, double width, double height, double radius)
{
    // The radius is limited to half of the shorter side, so the corners cannot overlap: a 40 by 10
    // rectangle with radius 8 gets 5.
    radius = std::min({radius, width / 2, height / 2});
    // Without a new sub-path, Cairo would draw a line from the current point to the first arc. The
    // arcs run clockwise from the upper right corner, and Cairo joins them with the straight
    // sides.
    cairo_new_sub_path(context_);
    cairo_arc(context_, x + width - radius, y + radius, radius, -M_PI / 2, 0);
    cairo_arc(context_, x + width - radius, y + height - radius, radius, 0, M_PI / 2);
    cairo_arc(context_, x + radius, y + height - radius, radius, M_PI / 2, M_PI);
    cairo_arc(context_, x + radius, y + radius, radius, M_PI, 1.5 * M_PI);
    return close();
}

// Adds a unit circle under a scaled transformation. The restore comes before any painting, so an
// outline has the same width all around. Neither radius may be 0, for the same reason as in
// within().
Brush& Brush::ellipse(double x, double y, double radiusX, double radiusY, double angle)
{
    cairo_save(context_);
    cairo_translate(context_, x, y);
    cairo_rotate(context_, angle);
    cairo_scale(context_, radiusX, radiusY);
    cairo_new_sub_path(context_);
    cairo_arc(context_, 0, 0, 1, 0, 2 * M_PI);
    cairo_restore(context_);
    return close();
}

Brush& Brush::polygon(std::initializer_list<Point> corners)
{
    bool first = true;
    for (const auto& [x, y] : corners) {
        first ? move(x, y) : line(x, y);
        first = false;
    }
    return close();
}

Brush& Brush::star(double x, double y, double radius, double inner, int points)
{
    for (int corner = 0; corner < points * 2; ++corner) {
        // Corners alternate between the outer and the inner radius, starting at the top. With 5
        // points there are 10 corners, 36 degrees apart.
        const double angle = -M_PI / 2 + corner * M_PI / points, reach = corner % 2 ? radius * inner : radius;
        corner ? line(x + reach * std::cos(angle), y + reach * std::sin(angle)) : move(x, y - reach);
    }
    return close();
}

Brush& Brush::text(double x, double y, double size, std::string_view text, double align)
{
    setFont(context_, size);
    // `align` is the part of the width that lies left of x: 0 starts at x, 0.5 centres and 1 ends
    // there. A text 80 wide with 0.5 starts at x - 40.
    move(x - (align ? textWidth(size, text) * align : 0), y);
    cairo_text_path(context_, std::string(text).c_str());
    return *this;
}

double Brush::textWidth(double size, std::string_view text)
{
    setFont(context_, size);
    cairo_text_extents_t extents;
    cairo_text_extents(context_, std::string(text).c_str(), &extents);
    // The advance is the distance to where the next text would start, so it also counts spaces at
    // the end, unlike the width of the visible ink.
    return extents.x_advance;
}

// Measures the current path without its line width; an empty path gives zeros.
Brush::Bounds Brush::bounds() const
{
    Bounds bounds{};
    cairo_path_extents(context_, &bounds.x, &bounds.y, &bounds.right, &bounds.bottom);
    return bounds;
}

void Brush::shade(Colour colour, double width, bool keep)
{
    const Bounds box = bounds();
    // The gradient runs down the whole height but only 35% across, which tilts the light to the
    // left. The path is kept here because the outline needs it; `keep` applies only to that last
    // step.
    fillAlong(box.x, box.y, box.x + (box.right - box.x) * 0.35, box.bottom,
        {{0, lighter(colour, 0.28)}, {0.45, colour}, {1, darker(colour, 0.32)}}, true);
    outline(palette::ink, width, keep);
}

void Brush::fill(Colour colour, bool keep)
{
    cairo_set_source_rgba(context_, colour.r, colour.g, colour.b, colour.a);
    finish(context_, keep);
}

void Brush::fillAlong(double x0, double y0, double x1, double y1, Stops stops, bool keep)
{
    cairo_pattern_t* pattern = cairo_pattern_create_linear(x0, y0, x1, y1);
    addStops(pattern, stops);
    cairo_set_source(context_, pattern);
    // The context holds its own reference to the pattern, so this one can be released before the
    // fill.
    cairo_pattern_destroy(pattern);
    finish(context_, keep);
}

void Brush::fillDown(Stops stops, bool keep)
{
    const Bounds box = bounds();
    // Only the heights matter for a vertical gradient, so both x values can be 0.
    fillAlong(0, box.y, 0, box.bottom, stops, keep);
}

void Brush::fillAcross(Stops stops, bool keep)
{
    const Bounds box = bounds();
    fillAlong(box.x, 0, box.right, 0, stops, keep);
}

void Brush::fillSlanted(Stops stops, bool keep)
{
    const Bounds box = bounds();
    fillAlong(box.x, box.y, box.right, box.bottom, stops, keep);
}

void Brush::glow(double x, double y, double radius, Stops stops, bool keep)
{
    // The gradient fills the current path, not a circle. Beyond `radius` the colour of the last
    // stop continues.
    cairo_pattern_t* pattern = cairo_pattern_create_radial(x, y, 0, x, y, radius);
    addStops(pattern, stops);
    cairo_set_source(context_, pattern);
    cairo_pattern_destroy(pattern);
    finish(context_, keep);
}

void Brush::outline(Colour colour, double width, bool keep)
{
    cairo_set_source_rgba(context_, colour.r, colour.g, colour.b, colour.a);
    cairo_set_line_width(context_, width);
    if (keep)
        cairo_stroke_preserve(context_);
    else
        cairo_stroke(context_);
}

void Brush::dashed(Colour colour, double width, double dash, double gap)
{
    const double pattern[] = {dash, gap};
    // The round line ends lengthen each dash by half the line width on both sides: with width 2, a
    // dash of 6 and a gap of 6 look like 8 and 4.
    cairo_set_dash(context_, pattern, 2, 0);
    outline(colour, width);
    // Back to solid lines, or later outlines would be dashed too.
    cairo_set_dash(context_, nullptr, 0, 0);
}

void Brush::halo(double x, double y, double radius, Colour colour, double strength)
{
    ellipse(x, y, radius, radius);
    // The last stop is fully transparent, so the circle has no visible edge. `strength` replaces
    // the colour's own alpha: 0.8 gives 0.8, 0.36 and 0.
    glow(x, y, radius,
        {{0, colour.alpha(strength)}, {0.5, colour.alpha(strength * 0.45)}, {1, colour.alpha(0)}});
}

void Brush::label(double x, double y, double size, std::string_view words, Colour colour, double align, double width)
{
    text(x, y, size, words, align);
    // A stroke lies half inside the letters, and the fill then covers that half. Hence the doubled
    // width: 3 is stroked as 6, and 3 remain visible outside.
    if (width > 0)
        outline(palette::ink, width * 2, true);
    fill(colour);
}

} // namespace standin
