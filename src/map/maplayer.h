// MapLayer is one strip of a place: pieces side by side that scroll at a pace of their own, drift,
// blink, and begin anew where they end.
#pragma once

#include "house.h"

#include "base/random.h"

// Where a map's camera stands: the map's own place and scale.
struct MapView {
    static constexpr Vec2 centre{640, 800}; // the point of the screen that zooming leaves where it is

    Vec2 place;
    double scale = 1;

    // Puts a child of the map where it shows (x, y) at centre + zoom (at + (x, y) + pace place - centre).
    void show(Node& child, Vec2 at = {}, double pace = 1) const;
    double zoom(double pace) const { return scale / (pace * (1 - scale) + scale); } // what is far away grows less
};

class MapLayer : public Node {
public:
    MapLayer(const Value& row, double lastUnit); // where the closing part begins
    void pass(double dt);
    void show(const MapView& view);

    int ownZ = 0; // while darkness moves it back

private:
    struct Piece {
        Node* node;
        double width, blinking = 0;
    };
    void addPiece(const Value& what);
    Ref<Node> content(std::string_view name, std::string_view animation);
    double gapAfter(std::int64_t slot) const;
    double shownWidth() const;
    void arrange();
    void turnRound(const MapView& view);

    Value row_;
    double pace_, drifted_ = 0, left_ = 0; // the first piece's left edge
    Vec2 offset_;
    std::vector<Piece> pieces_; // from the left
    std::int64_t first_ = 0;    // the first one's number on the endless strip: it decides the gaps
    std::uint64_t seed_ = decoration().next();
    bool endless_ = false;
};
