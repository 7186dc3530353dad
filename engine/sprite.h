// Nodes that show a picture or a colour.
#pragma once

#include "engine/canvas.h"
#include "engine/widget.h"

#include <algorithm>
#include <optional>

namespace engine {

// Shows a picture in the picture's own size. The anchor is the centre.
class Sprite : public Widget {
public:
    Sprite();
    explicit Sprite(std::string_view picture);
    explicit Sprite(const Ref<Picture>& picture);

    void setPicture(std::string_view name); // "" removes the picture
    void setPicture(const Ref<Picture>& picture);
    // Loads the picture in the background and then shows it. Until then, the sprite is invisible. If `hide` is false,
    // it shows the old picture instead. If the sprite gets another picture in the meantime, this call has no effect.
    // `done` is called when the picture is shown, also if the picture is missing.
    void setPictureAsync(std::string_view name, bool hide = true, std::function<void()> done = {});
    const Ref<Picture>& picture() const { return picture_; }

    // Sets whether the sprite keeps its size when it gets another picture. By default, it takes the size of the new
    // picture.
    void setKeepsSize(bool keeps) { keepsSize_ = keeps; }
    void setBlend(Blend blend) { blend_ = blend; }
    void setHue(double degrees) { hue_ = degrees; }
    // Used if the sprite and the picture differ in size: `middle` is the part of the picture that is stretched, while
    // the borders around it keep their size. It is in the picture's pixels, measured from the upper left corner.
    void setStretch(std::optional<Rect> middle) { stretch_ = middle; }
    const std::optional<Rect>& stretch() const { return stretch_; }

    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<Sprite>(); }
    void copyProperties(const Node& from) override;
    bool isHiddenWhileLoading() const { return isHiddenWhileLoading_; }

private:
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    Blend blend_;
    double hue_ = 0;
    unsigned request_ = 0; // changes with each new picture, so that setPictureAsync() notices a later call
    bool keepsSize_ = false, isHiddenWhileLoading_ = false;
};

// A widget that is filled with one colour, such as the background of a scene.
class ColourLayer : public Widget {
public:
    ColourLayer(Colour colour, Size size) : colour_(colour) { setSize(size); }
    void setColour(Colour colour) { colour_ = colour; }
    Colour colour() const { return colour_; }
    void draw(Canvas& canvas) override { canvas.rectangle({0, 0, width(), height()}, colour_); }

protected:
    Ref<Node> createSameType() const override { return make<ColourLayer>(colour_, size()); }

private:
    Colour colour_;
};

// Hides the parts of its children that are outside its own box, or outside the shape that another node draws (the
// stencil), such as a polygon.
class ClipNode : public Node {
public:
    ClipNode() { clip_.clipsSelf = false; }
    explicit ClipNode(const Ref<Node>& stencil, double threshold = 0, bool inverted = false);

    // The stencil is positioned like a child of this node. Null: the node's own box is used.
    void setStencil(const Ref<Node>& stencil);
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
    bool shapeContains(Vec2 point) const override;
    bool shapeIsApproximate() const override { return false; }

private:
    std::vector<Vec2> corners_; // must form a convex polygon
    Colour colour_;
};

class LineNode : public Node {
public:
    LineNode(Vec2 from, Vec2 to, double width, Colour colour) : from_(from), to_(to), lineWidth_(width), colour_(colour) {}
    void draw(Canvas& canvas) override { canvas.line(from_, to_, lineWidth_, colour_); }

private:
    Vec2 from_, to_;
    double lineWidth_;
    Colour colour_;
};

// Shows progress by hiding a part of its picture. Radial shows a sector (like a slice of a cake) that begins at the top
// and grows clockwise; RadialBack grows counter-clockwise. The other kinds show a bar that grows from one side.
class ProgressSprite : public Sprite {
public:
    enum class Kind { Radial, RadialBack, FromLeft, FromRight, FromBottom, FromTop };
    explicit ProgressSprite(std::string_view picture = {}, Kind kind = Kind::Radial) : Sprite(picture), kind_(kind) {}

    void setPercent(double percent) { percent_ = std::clamp(percent, 0.0, 100.0); }
    double percent() const { return percent_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<ProgressSprite>("", kind_); }
    void copyProperties(const Node& from) override;

private:
    void drawSector(Canvas& canvas);
    Kind kind_;
    double percent_ = 100;
};

// Returns an action that changes the sprite's percentage (0 to 100) over time. The action can run on any node.
Action progressTo(ProgressSprite& sprite, double seconds, double from, double to);

} // namespace engine
