// Nodes that show one picture or one plain colour, whole or in part.
#pragma once

#include "engine/canvas.h"
#include "engine/widget.h"

#include <algorithm>
#include <optional>

namespace engine {

// A picture, as large as it is. Anchored in its middle.
class Sprite : public Widget {
public:
    Sprite();
    explicit Sprite(std::string_view picture);
    explicit Sprite(const Ref<Picture>& picture);

    void setPicture(std::string_view name); // "" clears it
    void setPicture(const Ref<Picture>& picture);
    // Loads in the background. Until then the old picture stays, or nothing shows when `hide` is
    // said; a later request wins over an earlier one; `done` hears of missing pictures, too.
    void setPictureLater(std::string_view name, bool hide = true, std::function<void()> done = {});
    const Ref<Picture>& picture() const { return picture_; }

    // Whether it takes each new picture's size; it does from the start.
    void setKeepsSize(bool keeps) { keepsSize_ = keeps; }
    void setBlend(Blend blend) { blend_ = blend; }
    void setHue(double degrees) { hue_ = degrees; }
    // The part that stretches when the size differs from the picture's: x, y from the upper left
    // corner, and its size.
    void setStretch(std::optional<Rect> inside) { stretch_ = inside; }
    const std::optional<Rect>& stretch() const { return stretch_; }

    void draw(Canvas& canvas) override;

protected:
    Ref<Node> blank() const override { return make<Sprite>(); }
    void copyLook(const Node& from) override;
    bool waiting() const { return waiting_; }

private:
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    Blend blend_;
    double hue_ = 0;
    unsigned request_ = 0;
    bool keepsSize_ = false, waiting_ = false;
};

// A plain colour over its whole size.
class ColourLayer : public Widget {
public:
    ColourLayer(Colour colour, Size size) : colour_(colour) { setSize(size); }
    void setColour(Colour colour) { colour_ = colour; }
    Colour colour() const { return colour_; }
    void draw(Canvas& canvas) override { canvas.rectangle({0, 0, width(), height()}, colour_); }

protected:
    Ref<Node> blank() const override { return make<ColourLayer>(colour_, size()); }

private:
    Colour colour_;
};

// Cuts its children to a box, a polygon, a picture or whatever another node paints.
class ClipNode : public Node {
public:
    ClipNode() { clip_.self = false; }
    explicit ClipNode(const Ref<Node>& stencil, double threshold = 0, bool inverted = false);

    void setStencil(const Ref<Node>& stencil); // placed as a child would be; null cuts to the node's own size
    const Ref<Node>& stencil() const { return stencil_; }
    void setInverted(bool inverted) { clip_.inverted = inverted; }
    const Clip* clip() const override;

private:
    Ref<Node> stencil_;
    mutable Clip clip_;
};

class PolygonNode : public Node {
public:
    explicit PolygonNode(std::vector<Vec2> corners, Colour colour = {}) : corners_(std::move(corners)), colour_(colour) {}
    static Ref<PolygonNode> circle(Vec2 centre, double radius, int segments = 48, Colour colour = {});
    void draw(Canvas& canvas) override;
    bool shapeHas(Vec2 point) const override;
    bool shapeIsRough() const override { return false; }

private:
    std::vector<Vec2> corners_; // convex
    Colour colour_;
};

class LineNode : public Node {
public:
    LineNode(Vec2 from, Vec2 to, double width, Colour colour) : from_(from), to_(to), lineWidth_(width), colour_(colour) {}
    void set(Vec2 from, Vec2 to) { from_ = from, to_ = to; }
    void draw(Canvas& canvas) override { canvas.line(from_, to_, lineWidth_, colour_); }

private:
    Vec2 from_, to_;
    double lineWidth_;
    Colour colour_;
};

// Shows a part of its picture: a sector from the top on, clockwise, or a bar.
class ProgressSprite : public Sprite {
public:
    enum class Kind { Radial, RadialBack, FromLeft, FromRight, FromBottom, FromTop };
    explicit ProgressSprite(std::string_view picture = {}, Kind kind = Kind::Radial) : Sprite(picture), kind_(kind) {}

    void setPercent(double percent) { percent_ = std::clamp(percent, 0.0, 100.0); } // fractions stay
    double percent() const { return percent_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> blank() const override { return make<ProgressSprite>("", kind_); }
    void copyLook(const Node& from) override;

private:
    void drawSector(Canvas& canvas);
    Kind kind_;
    double percent_ = 100;
};

// The percentage over time: 0 to 100.
Action progressTo(ProgressSprite& sprite, double seconds, double from, double to);

} // namespace engine
