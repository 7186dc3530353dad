/*
 * Draws pictures, partly revealed pictures and filled polygons through a Canvas, in coordinates
 * that start at the node's own corner. A new picture, whether set at once or loaded in the
 * background, ends in setPicture() with a reference, which also outdates any load still pending.
 * The draw methods then read the stored state and skip pictures that are absent, missing or hidden
 * while loading.
 */
#include "engine/sprite.h"

namespace engine {

Sprite::Sprite() { setAnchor(0.5, 0.5); }

Sprite::Sprite(std::string_view picture) : Sprite()
{
    if (!picture.empty())
        setPicture(picture);
}

Sprite::Sprite(const Ref<Picture>& picture) : Sprite() { setPicture(picture); }

void Sprite::setPicture(std::string_view name) { setPicture(name.empty() ? Ref<Picture>() : pictures().get(name)); }

void Sprite::setPicture(const Ref<Picture>& picture)
{
    // Outdates every pending load. If setPictureAsync() has taken number 5, a call here makes it
    // 6, and the result for 5 is then dropped without calling its `done`.
    ++request_;
    isHiddenWhileLoading_ = false;
    picture_ = picture;
    if (picture_ && !keepsSize_)
        setSize(picture_->size);
}

void Sprite::setPictureAsync(std::string_view name, bool hide, std::function<void()> done)
{
    const unsigned request = ++request_;
    // A sprite that an earlier call has hidden stays hidden until the new picture is loaded. A sprite that already
    // shows this picture is not hidden, because it would flicker.
    isHiddenWhileLoading_ |= hide && (!picture_ || picture_->name != name);
    // The callback holds only a weak reference, so a pending load does not keep the sprite alive.
    // It must compare the numbers before it calls setPicture(), because that call changes request_
    // itself.
    pictures().loadAsync(name,
        [weak = Weak<Sprite>(this), request, done = std::move(done)](const Ref<Picture>& picture) {
            const Ref<Sprite> sprite = weak.lock();
            if (!sprite || sprite->request_ != request)
                return;
            sprite->setPicture(picture);
            if (done)
                done();
        });
}

void Sprite::draw(Canvas& canvas)
{
    if (!picture_ || picture_->missing || isHiddenWhileLoading_)
        return;
    canvas.setBlend(blend_);
    canvas.setHue(hue_);
    if (stretch_)
        canvas.nineSlice(*picture_, *stretch_, {0, 0, width(), height()});
    else
        canvas.picture(*picture_, {0, 0, width(), height()});
}

void Sprite::copyProperties(const Node& from)
{
    // The caller must pass a Sprite, since the cast is unchecked. The picture is assigned
    // directly, so this step does not derive a size from it. A load pending in the source stays
    // with the source.
    const auto& other = static_cast<const Sprite&>(from);
    picture_ = other.picture_;
    stretch_ = other.stretch_;
    blend_ = other.blend_;
    hue_ = other.hue_;
    keepsSize_ = other.keepsSize_;
    Widget::copyProperties(from);
}

// --- clipping ---

ClipNode::ClipNode(const Ref<Node>& stencil, double threshold, bool inverted) : ClipNode()
{
    setStencil(stencil);
    clip_.threshold = threshold;
    clip_.inverted = inverted;
}

void ClipNode::setStencil(const Ref<Node>& stencil)
{
    // The reference keeps the stencil alive for the plain pointer in clip_, so both must change
    // together.
    stencil_ = stencil;
    clip_.stencil = stencil.get();
}

const Clip* ClipNode::clip() const
{
    // The box is refreshed on each call because the node's size may have changed. The returned
    // pointer refers to a member, so it is valid only while this node exists.
    clip_.box = {0, 0, width(), height()};
    return &clip_;
}

// --- shapes ---

Ref<PolygonNode> PolygonNode::circle(Vec2 centre, double radius, int segments, Colour colour)
{
    std::vector<Vec2> corners;
    for (int at = 0; at < std::max(3, segments); ++at) {
        // At least three corners are made: with `segments` 0, they are at 0, 120 and 240 degrees.
        const double angle = at * 2 * std::numbers::pi / std::max(3, segments);
        corners.push_back(centre + Vec2{std::cos(angle), std::sin(angle)} * radius);
    }
    return make<PolygonNode>(std::move(corners), colour);
}

// Returns whether the point is on the same side of all edges, which means that it is inside the polygon.
bool PolygonNode::shapeContains(Vec2 point) const
{
    bool left = false, right = false;
    for (std::size_t at = 0; at < corners_.size(); ++at) {
        const Vec2 from = corners_[at], edge = corners_[(at + 1) % corners_.size()] - from, toPoint = point - from;
        // The sign of the cross product tells the side, so corners may run in either direction. A
        // point on an edge gives 0 and counts as inside. For the square (0,0), (2,0), (2,2),
        // (0,2), the point (3,1) gives 2 at the first edge and -2 at the second, so it is outside.
        const double side = edge.x * toPoint.y - edge.y * toPoint.x;
        left |= side > 0;
        right |= side < 0;
    }
    return !corners_.empty() && !(left && right);
}

void PolygonNode::draw(Canvas& canvas)
{
    std::vector<Vertex> corners;
    std::vector<std::uint16_t> triangles;
    for (const Vec2 corner : corners_)
        corners.push_back({corner, {}, colour_});
    // All triangles share corner 0, which fills the shape correctly only if it is convex. Four
    // corners give 0,1,2 and 0,2,3; fewer than three give nothing.
    for (std::uint16_t at = 2; at < corners_.size(); ++at)
        triangles.insert(triangles.end(), {0, static_cast<std::uint16_t>(at - 1), at});
    canvas.mesh(nullptr, corners, triangles);
}

// --- progress ---

void ProgressSprite::copyProperties(const Node& from)
{
    // The kind is not copied here, because createSameType() passes it to the constructor.
    percent_ = static_cast<const ProgressSprite&>(from).percent_;
    Sprite::copyProperties(from);
}

void ProgressSprite::draw(Canvas& canvas)
{
    const Ref<Picture>& shown = picture();
    const double fraction = percent_ / 100;
    if (!shown || shown->missing || isHiddenWhileLoading() || fraction <= 0)
        return;
    if (kind_ == Kind::Radial || kind_ == Kind::RadialBack)
        return drawSector(canvas);
    Rect source{0, 0, shown->region.width, shown->region.height}, where{0, 0, width(), height()};
    if (kind_ == Kind::FromLeft || kind_ == Kind::FromRight) {
        const bool right = kind_ == Kind::FromRight;
        source = {right ? source.width * (1 - fraction) : 0, 0, source.width * fraction, source.height};
        where = {right ? where.width * (1 - fraction) : 0, 0, where.width * fraction, where.height};
    } else {
        // Picture rows count from the top, but the sprite's y counts from the bottom. With both 80
        // high and 25 percent, FromTop takes the picture from y 0 and draws it at y 60; FromBottom
        // does the reverse.
        const bool top = kind_ == Kind::FromTop;
        source = {0, top ? 0 : source.height * (1 - fraction), source.width, source.height * fraction};
        where = {0, top ? where.height * (1 - fraction) : 0, where.width, where.height * fraction};
    }
    canvas.picture(*shown, source, where);
}

// Draws a fan of triangles around the centre. Their outer corners are on the edge of the sprite's box: one at the
// sector's start, one at its end, and one at each corner of the box between them.
void ProgressSprite::drawSector(Canvas& canvas)
{
    const double fullTurn = 2 * std::numbers::pi, end = percent_ / 100 * fullTurn;
    const double corner = std::atan2(width(), height()); // the angle from the top to the upper right corner
    // In a square sprite at 50 percent, the angles are 0, 45, 135 and 180 degrees, which gives
    // three triangles.
    std::vector<double> angles{0};
    for (const double at : {corner, std::numbers::pi - corner, std::numbers::pi + corner, fullTurn - corner})
        if (at < end)
            angles.push_back(at);
    angles.push_back(end);

    const Rect& region = picture()->region;
    const auto vertex = [&](double x, double y) { // x and y go from -0.5 to 0.5; (0, 0) is the centre
        return Vertex{
            {(x + 0.5) * width(), (y + 0.5) * height()}, {(x + 0.5) * region.width, (0.5 - y) * region.height}, {}};
    };
    std::vector<Vertex> corners{vertex(0, 0)};
    std::vector<std::uint16_t> triangles;
    for (const double angle : angles) {
        Vec2 direction{std::sin(angle) / width(), std::cos(angle) / height()};
        // Scales the larger component to 0.5, which puts the point on the box's edge. In a 200 x
        // 100 sprite, the angle `corner` gives equal components, and so exactly (0.5, 0.5).
        direction = direction * (0.5 / std::max(std::abs(direction.x), std::abs(direction.y)));
        // Negating x before vertex() moves the position and the picture coordinate together, so
        // the sector is mirrored but the picture is not.
        corners.push_back(vertex(kind_ == Kind::RadialBack ? -direction.x : direction.x, direction.y));
    }
    for (std::uint16_t at = 2; at < corners.size(); ++at)
        triangles.insert(triangles.end(), {0, static_cast<std::uint16_t>(at - 1), at});
    canvas.mesh(picture().get(), corners, triangles);
}

Action progressTo(ProgressSprite& sprite, double seconds, double from, double to)
{
    // If the sprite is destroyed first, the action runs on without effect.
    return animateValue(seconds, from, to, [weak = Weak<ProgressSprite>(&sprite)](double percent) {
        if (weak)
            weak->setPercent(percent);
    });
}

} // namespace engine
