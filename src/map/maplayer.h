// MapLayer is one layer of a map. It consists of pieces (pictures, skeletons or particles) side by side. Each layer
// scrolls at its own speed. It can also drift by itself, blink, and repeat endlessly.
#pragma once

#include "enginenames.h"

#include "base/random.h"

// The camera's view, given as the map's position and scale.
struct MapView {
    static constexpr Vec2 centre{640, 800}; // the point of the screen that does not move when the camera zooms

    Vec2 place;
    double scale = 1;

    // Moves and scales a child of the map. The child's point p then appears on the screen at
    // centre + zoom(pace) * (at + p + pace * place - centre). `pace` is the layer's scrolling speed: 1 for the ground,
    // 0 for layers that never move.
    void show(Node& child, Vec2 at = {}, double pace = 1) const;
    double zoom(double pace) const { return scale / (pace * (1 - scale) + scale); } // distant (slow) layers zoom less
};

class MapLayer : public Node {
public:
    MapLayer(const Value& row, double lastUnit); // `lastUnit`: the x at which the last part of the map begins
    void advance(double dt);
    void show(const MapView& view);

    // The layer's original z while an ultimate skill has moved it behind the fighters; otherwise 0.
    int zBeforeDarkness = 0;

private:
    struct Piece {
        Node* node;
        double width, opacityPerSecond = 0;
    };
    void addPiece(const Value& resource);
    Ref<Node> content(std::string_view name, std::string_view animation);
    double gapAfter(std::int64_t pieceNumber) const;
    double minTotalWidth() const;
    void arrange();
    void recyclePieces(const MapView& view);

    Value row_;
    double pace_, driftX_ = 0, firstPieceX_ = 0; // `firstPieceX_`: x of the first piece's left edge
    Vec2 offset_;
    std::vector<Piece> pieces_; // in their order from left to right
    // Number of the first piece, counted from the start of the endless layer. The gaps between the pieces depend on it.
    std::int64_t firstPieceNumber_ = 0;
    std::uint64_t seed_ = visualRandom().next();
    bool endless_ = false;
};
