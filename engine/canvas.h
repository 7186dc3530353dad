// Canvas is what nodes draw on. Inside a node's draw(), all coordinates are in the node's own space. The canvas applies
// the node's transform, opacity, tint, grey and clipping.
#pragma once

#include "engine/geometry.h"
#include "engine/picture.h"

#include <cstdint>
#include <span>

namespace engine {

class Node;

// A corner of a triangle, for Canvas::mesh().
struct Vertex {
    Vec2 position;
    Vec2 source; // position in the picture, in pixels from its upper left corner
    Colour colour;
};

// The two OpenGL factors for blending a new colour with the colour that is already on the canvas. The colours of
// pictures are premultiplied with their alpha.
struct Blend {
    enum Factor : std::uint8_t {
        Zero, One, SourceColour, OneMinusSourceColour, SourceAlpha, OneMinusSourceAlpha, DestinationAlpha,
        OneMinusDestinationAlpha, DestinationColour, OneMinusDestinationColour
    };
    Factor source = One, destination = OneMinusSourceAlpha;

    friend constexpr bool operator==(Blend, Blend) = default;
};
constexpr Blend blendNormal{}, blendAdd{Blend::One, Blend::One};
constexpr Blend blendMultiply{Blend::DestinationColour, Blend::OneMinusSourceAlpha};
constexpr Blend blendScreen{Blend::One, Blend::OneMinusSourceColour};

// Hides the parts of a node's own picture (`clipsSelf`) and of its children (`clipsChildren`) that are outside an area.
struct Clip {
    Rect box; // in the node's space, so it rotates with the node; ignored if there is a stencil
    // If set, this node and its children define the area: it consists of the pixels that they draw. The stencil is
    // positioned like a child of the clipped node.
    const Node* stencil = nullptr;
    // A pixel of the stencil belongs to the area if its alpha (0 to 1) is above this value. 1: all pixels belong to it.
    double threshold = 0;
    bool inverted = false; // true: shows only what is outside the stencil
    bool clipsChildren = true, clipsSelf = true;
};

// Returns a value for setHue() that brightens a picture instead of changing its hue. `light` goes from 0 (unchanged) to
// 1 (white, except for the darkest lines).
constexpr double lightHue(double light) { return 36000 + 360 * static_cast<int>(light * 100); }

class Canvas {
public:
    virtual ~Canvas() = default;

    // Draws a picture, scaled to the rectangle `where`.
    virtual void picture(const Picture& picture, const Rect& where) = 0;
    // Draws a part of the picture. `part` is in the picture's pixels, measured from its upper left corner.
    virtual void picture(const Picture& picture, const Rect& part, const Rect& where) = 0;
    // Draws a picture whose corners and borders keep their size while its middle is stretched. `middle` is this part,
    // in the picture's pixels, measured from its upper left corner.
    virtual void nineSlice(const Picture& picture, const Rect& middle, const Rect& where) = 0;
    virtual void rectangle(const Rect& where, Colour colour) = 0;
    virtual void line(Vec2 from, Vec2 to, double width, Colour colour) = 0;
    // Draws triangles. Each triangle is three indexes into `corners`. Without a picture, the triangles are filled with
    // the colours of their corners.
    virtual void mesh(const Picture* picture, std::span<const Vertex> corners, std::span<const std::uint16_t> triangles) = 0;

    // setBlend() and setHue() apply until the node's draw() returns.
    virtual void setBlend(Blend blend) = 0;
    virtual void setHue(double degrees) = 0; // rotates the hue of all colours; -10000 removes the colours
};

} // namespace engine
