// Canvas draws nodes. While a node's draw() runs, places are in the node's own space, and its
// transform, opacity, tint, grey and clipping are seen to.
#pragma once

#include "engine/geometry.h"
#include "engine/picture.h"

#include <cstdint>
#include <span>

namespace engine {

class Node;

struct Vertex {
    Vec2 place;
    Vec2 source; // in the picture, in pixels from its upper left corner
    Colour colour;
};

// How new colours meet those that are there, by the factors' names ("ONE", "ONE_MINUS_SRC_ALPHA",
// "DST_ALPHA" ...). Pictures carry colours multiplied by their alpha.
struct Blend {
    enum Factor : std::uint8_t {
        Zero, One, SourceColour, OneMinusSourceColour, SourceAlpha, OneMinusSourceAlpha, DestinationAlpha,
        OneMinusDestinationAlpha, DestinationColour, OneMinusDestinationColour
    };
    Factor source = One, destination = OneMinusSourceAlpha;

    static Factor named(std::string_view name); // One for unknown names, which are logged
    friend constexpr bool operator==(Blend, Blend) = default;
};
constexpr Blend blendNormal{}, blendAdd{Blend::One, Blend::One}, blendMultiply{Blend::DestinationColour, Blend::OneMinusSourceAlpha},
    blendScreen{Blend::One, Blend::OneMinusSourceColour};

// What a node cuts itself and its children to.
struct Clip {
    Rect box;                      // an upright box in the node's space; it turns with the node
    const Node* stencil = nullptr; // or whatever this tree, placed as the node's child, paints
    double threshold = 0;          // the least alpha, 0 to 1, that counts as painted; at 1 all that is drawn counts
    bool inverted = false;         // shows what lies outside the stencil
    bool children = true, self = true;
};

// For setHue: light falls on it, from 0 to 1, when all but the darkest lines are white.
constexpr double lightHue(double light) { return 36000 + 360 * static_cast<int>(light * 100); }

class Canvas {
public:
    virtual ~Canvas() = default;

    virtual void picture(const Picture& picture, const Rect& where) = 0;
    // A part of the picture, in its pixels from the upper left corner.
    virtual void picture(const Picture& picture, const Rect& part, const Rect& where) = 0;
    // Corners and borders keep their size, the middle stretches; `insets` in the picture's pixels:
    // x from the left, y from the top, and the size of the part that stretches.
    virtual void nineSlice(const Picture& picture, const Rect& insets, const Rect& where) = 0;
    virtual void rectangle(const Rect& where, Colour colour) = 0;
    virtual void line(Vec2 from, Vec2 to, double width, Colour colour) = 0;
    // Triangles by their corners' numbers; without a picture they are plainly coloured.
    virtual void mesh(const Picture* picture, std::span<const Vertex> corners, std::span<const std::uint16_t> triangles) = 0;

    // For the rest of this node.
    virtual void setBlend(Blend blend) = 0;
    virtual void setHue(double degrees) = 0; // turns all colours; -10000 takes them away
};

} // namespace engine
