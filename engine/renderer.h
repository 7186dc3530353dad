// Draws nodes through OpenGL ES 2, in as few calls as their pictures allow.
#pragma once

#include "engine/canvas.h"
#include "engine/node.h"

#include <deque>
#include <memory>
#include <utility>
#include <vector>

namespace engine {

class Renderer : public Canvas {
public:
    Renderer(); // needs a current graphics context, as everything here does
    ~Renderer() override;

    void drawFrame();                 // what the director shows, into the window
    Image read();                     // the window's pixels
    Image draw(Node& node, Size size); // the node alone, aside
    int calls() const { return calls_; } // to the graphics side, for the last frame

    void picture(const Picture& picture, const Rect& where) override;
    void picture(const Picture& picture, const Rect& part, const Rect& where) override;
    void nineSlice(const Picture& picture, const Rect& insets, const Rect& where) override;
    void rectangle(const Rect& where, Colour colour) override;
    void line(Vec2 from, Vec2 to, double width, Colour colour) override;
    void mesh(const Picture* picture, std::span<const Vertex> corners, std::span<const std::uint16_t> triangles) override;
    void setBlend(Blend blend) override { blend_ = blend; }
    void setHue(double degrees) override { hue_ = degrees; }

    struct Look {
        float red = 1, green = 1, blue = 1, alpha = 1;
        bool grey = false;
    };

    std::pair<int, int> frameAt; // where the frame begins in the window: left and bottom, in pixels

private:
    // What one node needs to be drawn on its own.
    struct Item {
        Node* node;
        Transform transform;
        Look look;
        int clip;
        double globalZ;
    };
    struct Box {
        float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;
        static Box of(const Rect& rect) { return {float(rect.x), float(rect.y), float(rect.right()), float(rect.top())}; }
        void widen(const Box& by);
        bool meets(const Box& other) const { return left < other.right && right > other.left && bottom < other.top && top > other.bottom; }
        bool holds(const Box& other) const { return left <= other.left && right >= other.right && bottom <= other.bottom && top >= other.top; }
    };
    struct ClipPlace {
        const Clip* cut;
        Transform transform;
        int outer; // -1 for none
        bool upright; // or it needs the stencil buffer
        Box box;      // what the upright ones leave, from the outermost to this
        bool boxAlone; // all of them are upright
    };
    struct GpuVertex {
        float x, y, u, v;
        std::uint8_t r, g, b, a;
    };
    // What one call draws. Calls cost far more than corners, so a frame is put together first: each piece joins what
    // looks like it, as long as it stays above all that it covers.
    struct Batch {
        std::shared_ptr<Texture> texture;
        Blend blend;
        bool grey = false;
        double hue = 0;
        int clip = -1;
        std::vector<GpuVertex> corners;
        std::vector<std::uint16_t> triangles;
        Box box;
        std::vector<std::pair<const Node*, Box>> parts; // each node's
        bool meets(const Box& other) const;
    };
    struct View {
        int width, height;
        double scale, x, y;       // canvas to pixels
        int left = 0, bottom = 0; // where it begins on its target
    };

    void collect(Node& node, const Transform& outer, const Look& look, int clip, std::vector<Item>& items);
    void drawTree(Node& root, const Transform& place, bool opaque);
    void drawItems(std::vector<Item>& items);
    void drawItem(const Item& item);
    bool fadesAsOne(const Item& item) const { return threshold_ < -1 && item.look.alpha < 1 && item.node->fadesAsOne(); }
    void putAside(const std::vector<Item>& items, std::size_t from);
    void layOn(const Item& item);
    void addClip(const Clip& cut, const Transform& place, int outer);
    void setClip(int clip);
    void drawStencil(const ClipPlace& place, int level);
    void aim(const View& view);
    void clear(bool opaque);
    bool clipping() const { return threshold_ < -1 && aside_.state == Aside::Closed; }
    void add(const std::shared_ptr<Texture>& texture, std::span<const GpuVertex> corners, std::span<const std::uint16_t> triangles);
    Batch& batch(const std::shared_ptr<Texture>& texture, int clip, const Box& box, std::size_t corners);
    void flush();
    void draw(const Batch& batch);
    GpuVertex vertex(Vec2 place, double u, double v, Colour colour) const;
    void quad(const Picture& picture, const Rect& source, const Rect& where, Colour colour);
    void solid(const Vec2 (&corners)[4], Colour colour);

    // Where what fades as one is put together at its full opacity before it is laid on: all of a
    // frame side by side, since each change of target costs more than the drawing.
    struct Aside {
        std::shared_ptr<Texture> texture;
        unsigned target = 0;
        enum { Closed, Measuring, Open } state = Closed;
        Box measured;
        struct Place {
            Rect box;   // in pixels of the window
            Vec2 moved; // from there to its place aside
        };
        std::deque<Place> waiting; // to be laid on, in the order of their items
    };
    struct Program;
    std::unique_ptr<Program> plain_, changed_, cut_;
    std::vector<ClipPlace> clips_;
    std::vector<Batch> batches_, spare_; // what waits to be drawn, and room that was used before
    std::vector<GpuVertex> corners_;     // of the mesh that is being added
    Aside aside_;
    Item item_{};
    Blend blend_;
    double hue_ = 0;
    View view_{};
    Rect seen_; // the part of the canvas in the target
    Ref<Picture> white_;
    int clip_ = -1;
    std::vector<int> stencils_; // that the stencil buffer holds now
    double threshold_ = -2;     // while a stencil is drawn: the alpha that counts
    int calls_ = 0;
};

} // namespace engine
