/*
 * Builds one scrolling layer of a map from its table row and places it for a given camera view.
 * The constructor creates the pieces and, for an endless layer, repeats them until they can cover
 * the screen. Later, `advance` changes the drift and the opacities, and `show` turns the drift and
 * the view into a scale and position. While an endless layer scrolls, it creates no new nodes but
 * reorders the existing ones.
 */
#include "map/maplayer.h"

#include "common/spine.h"
#include "data/datadefine.h"

#include "engine/particles.h"
#include "engine/sprite.h"

void MapView::show(Node& child, Vec2 at, double pace) const
{
    // The map node already applies `place` and `scale` to its children, so both are divided out
    // here. With scale 0.5 and pace 0, k is 1 and the child gets scale 2, which keeps its size on
    // the screen.
    const double k = zoom(pace);
    const Vec2 onScreen = centre + (at + place * pace - centre) * k;
    child.setScale(k / scale);
    child.setPosition((onScreen - place) * (1 / scale));
}

MapLayer::MapLayer(const Value& row, double lastUnit)
    : row_(row), pace_(row["moveparam"].number()), offset_{row["offsetX"].number(), row["offsetY"].number()}
{
    // Puts the layer's origin at the screen's right edge at the moment when `lastUnit` gets there,
    // whatever the pace. With a width of 1280, lastUnit 3000 and pace 0.5, this adds 2140; the map
    // has then moved by -1720 and the layer by -860, which gives 1280.
    if (row["taillayer"].integer() == 1)
        offset_.x += (lastUnit - LOGIC_SIZE.width) * pace_ + LOGIC_SIZE.width;
    if (row["clipimage"].isText())
        offset_ = offset_ + Vec2{row["clipXoffset"].number(), row["clipYoffset"].number()};
    std::vector<Value> resources;
    // The first `res` entry that is null or 0 ends the list.
    for (int i = 1; !row[format("res%d", i)].isNull() && row[format("res%d", i)].number(1) != 0; ++i)
        resources.push_back(row[format("res%d", i)]);
    for (const Value& resource : resources)
        addPiece(resource);
    // Without a positive width, the loop below would never reach `needed`.
    endless_ = row["bloop"].integer() == 1 && minTotalWidth() > 0;
    if (endless_) {
        const double visibleWidth = LOGIC_SIZE.width / MapView{.scale = SMALL_TO_NORMAL_SCALE}.zoom(pace_);
        // One piece and its gap may be off the screen while the others must still fill it. For a
        // visible width of 1600, a widest piece of 500 and loopmax 100, 2200 is needed.
        const double needed = visibleWidth + std::ranges::max(pieces_, {}, &Piece::width).width
            + row["loopmax"].number();
        while (minTotalWidth() < needed)
            for (const Value& resource : resources)
                addPiece(resource);
    }
    arrange();
}

double MapLayer::minTotalWidth() const
{
    double width = 0;
    for (const Piece& piece : pieces_)
        width += piece.width + row_["loopmin"].number();
    return width;
}

void MapLayer::addPiece(const Value& resource)
{
    const std::string name = resource.isList() ? resource[0].text() : resource.text();
    const std::string animation = resource.isList() ? resource[1].text() : name;
    const Ref<Node> shown = content(name, animation);
    const double scale = row_["scale"].number(1);
    shown->setAnchor(0, 0);
    shown->setScale(scale);
    shown->setOpacity(255 * row_["alpha"].number(100) / 100);
    shown->setSkew(row_["angle"].number(), row_["bmirror"].integer() == 1 ? 180 : 0);
    // This outer node takes the position and the blinking, so the content keeps its own scale,
    // skew and opacity.
    const auto piece = make<Node>();
    piece->setSize(shown->width() * scale, shown->height() * scale);
    if (row_["clipimage"].isText()) {
        const auto stencil = make<Sprite>("map/" + row_["clipimage"].text());
        stencil->setAnchor(0, 0);
        // Cancels the clip offset that the constructor added to the layer, so only the stencil is
        // shifted, not the picture.
        shown->setPosition(-row_["clipXoffset"].number(), -row_["clipYoffset"].number());
        piece->add(make<ClipNode>(stencil, 1)).add(shown);
    } else {
        piece->add(shown);
    }
    Piece newPiece{piece.get(), piece->width()};
    if (const double cycle = row_["blinktime"].number(); cycle > 0) {
        const double range = 255 * (100 - row_["blinkrange"].number()) / 100;
        // One cycle fades down and up again. With blinkrange 40 and blinktime 3, the range is 153
        // and the speed -102 per second.
        newPiece.opacityPerSecond = -range * 2 / cycle;
        piece->setOpacity(255 - visualRandom().between(0, range));
    }
    add(piece);
    pieces_.push_back(newPiece);
}

Ref<Node> MapLayer::content(std::string_view name, std::string_view animation)
{
    if (name.ends_with(".plist")) {
        const auto particles = make<Particles>(std::string_view("particle/" + std::string(name)));
        particles->setSimulationSpace(Particles::SimulationSpace::Grouped);
        return particles;
    }
    if (name.find(".png") != name.npos || name.find("jpg") != name.npos) {
        const auto picture = make<Sprite>("map/" + std::string(name));
        if (row_["islight"].integer() == 1)
            picture->setBlend({Blend::DestinationAlpha, Blend::DestinationAlpha});
        return picture;
    }
    const Ref<SP> skeleton = SP::create(name);
    // `animation` can refer to a string that is gone when the delay ends, so the callback keeps a
    // copy.
    skeleton->after(row_["delaytime"].number(),
        [sp = skeleton.get(), start = std::string(animation)] { sp->setAnimation(0, start, true); });
    return skeleton;
}

// Returns the random gap between a piece of this layer (a picture, skeleton or particle effect) and the next piece. It
// depends only on the piece's number, so that each part of the map looks the same when the camera returns to it.
double MapLayer::gapAfter(std::int64_t pieceNumber) const
{
    const std::int64_t minGap = row_["loopmin"].integer(), maxGap = row_["loopmax"].integer();
    return maxGap <= minGap
        ? static_cast<double>(minGap)
        : static_cast<double>(Random(seed_ + static_cast<std::uint64_t>(pieceNumber)).integer(minGap, maxGap));
}

void MapLayer::arrange()
{
    double x = firstPieceX_;
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
        pieces_[i].node->setX(x);
        x += pieces_[i].width + gapAfter(firstPieceNumber_ + static_cast<std::int64_t>(i));
    }
}

void MapLayer::advance(double dt)
{
    driftX_ += row_["selfspeed"].number() * dt;
    const double minOpacity = 255 * row_["blinkrange"].number() / 100;
    for (Piece& piece : pieces_) {
        if (piece.opacityPerSecond == 0)
            continue;
        const double opacity = piece.node->opacity() + piece.opacityPerSecond * dt;
        piece.node->setOpacity(std::clamp(opacity, minOpacity, 255.0));
        // Tests the value before clamping, so the direction turns in the step that passes a limit.
        if (opacity < minOpacity || opacity > 255)
            piece.opacityPerSecond = -piece.opacityPerSecond;
    }
}

void MapLayer::show(const MapView& view)
{
    if (endless_)
        recyclePieces(view);
    view.show(*this, offset_ + Vec2{driftX_, 0}, pace_);
}

// Makes the layer endless: moves its pictures that have left the screen on one side to its other end.
void MapLayer::recyclePieces(const MapView& view)
{
    // Must match the formula in `MapView::show`, or pieces would be moved while still visible.
    const double zoom = view.zoom(pace_), shift = offset_.x + driftX_ + pace_ * view.place.x - MapView::centre.x;
    const auto onScreen = [&](double x) { return MapView::centre.x + zoom * (shift + x); };
    const std::int64_t before = firstPieceNumber_;
    for (std::size_t turns = 0; turns < 1000; ++turns) {
        // `next` is the second piece's left edge. With a width of 500 and a gap of 100, the first
        // piece is moved once x = 600 has left the screen.
        if (const double next = firstPieceX_ + pieces_.front().width + gapAfter(firstPieceNumber_);
            onScreen(next) < 0) {
            firstPieceX_ = next;
            ++firstPieceNumber_;
            std::ranges::rotate(pieces_, pieces_.begin() + 1);
        } else if (onScreen(firstPieceX_) > 0) {
            // The number goes down first, because the gap needed is the one after the new first
            // piece.
            --firstPieceNumber_;
            firstPieceX_ -= pieces_.back().width + gapAfter(firstPieceNumber_);
            std::ranges::rotate(pieces_, pieces_.end() - 1);
        } else {
            break;
        }
    }
    if (firstPieceNumber_ != before)
        arrange();
}
