// Draws nodes with OpenGL ES 2, in as few draw calls as possible.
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
    Renderer(); // needs a current OpenGL context, like all functions here
    ~Renderer() override;

    void drawFrame();                 // draws the director's current scene into the window
    Image readPixels();                     // returns the window's pixels
    Image draw(Node& node, Size size); // draws only this node, into an image instead of the window
    int drawCalls() const { return drawCalls_; } // number of draw calls in the last frame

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

    std::pair<int, int> frameOrigin; // the lower left corner of the frame in the window, in pixels

private:
    // A node to draw, with its place, look and clip.
    struct Item {
        Node* node;
        Transform transform;
        Look look;
        int clip;
        double globalZ;
    };
    struct Box {
        float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;
        static Box fromRect(const Rect& rect) { return {float(rect.x), float(rect.y), float(rect.right()), float(rect.top())}; }
        void extendTo(const Box& by);
        bool overlaps(const Box& other) const { return left < other.right && right > other.left && bottom < other.top && top > other.bottom; }
        bool contains(const Box& other) const { return left <= other.left && right >= other.right && bottom <= other.bottom && top >= other.top; }
    };
    struct PlacedClip {
        const Clip* clip;
        Transform transform;
        int outer; // index of the clip around this clip; -1: none
        bool axisAligned; // true: a rectangle that is not rotated; false: needs the stencil buffer
        Box box;      // the area that is visible inside this clip and the clips around it; only upright clips count
        bool allAxisAligned; // true: this clip and all clips around it are upright
    };
    struct GpuVertex {
        float x, y, u, v;
        std::uint8_t r, g, b, a;
    };
    // The content of one draw call. Each draw call takes much time, however few corners it has. So all shapes of a
    // frame are first collected in batches. A shape is added to an existing batch with the same texture and settings if
    // it is still drawn after everything that it covers.
    struct Batch {
        std::shared_ptr<Texture> texture;
        Blend blend;
        bool grey = false;
        double hue = 0;
        int clip = -1;
        std::vector<GpuVertex> corners;
        std::vector<std::uint16_t> triangles;
        Box box;
        std::vector<std::pair<const Node*, Box>> parts; // the area that each node covers in this batch
        bool overlaps(const Box& other) const;
    };
    struct View {
        int width, height;
        double scale, x, y;       // pixel = point on the canvas * scale + (x, y)
        int left = 0, bottom = 0; // the lower left corner of the view in the window or image, in pixels
    };

    void collect(Node& node, const Transform& outer, const Look& look, int clip, std::vector<Item>& items);
    void drawTree(Node& root, const Transform& place, bool opaque);
    void drawItems(std::vector<Item>& items);
    void drawItem(const Item& item);
    bool fadesAsOne(const Item& item) const { return threshold_ < -1 && item.look.alpha < 1 && item.node->fadesAsWhole(); }
    void drawOffscreen(const std::vector<Item>& items, std::size_t from);
    void copyToFrame(const Item& item);
    void addClip(const Clip& cut, const Transform& place, int outer);
    void setClip(int clip);
    void drawStencil(const PlacedClip& place, int level);
    void setView(const View& view);
    void clear(bool opaque);
    bool clipping() const { return threshold_ < -1 && offscreen_.state == Offscreen::Closed; }
    void add(const std::shared_ptr<Texture>& texture, std::span<const GpuVertex> corners, std::span<const std::uint16_t> triangles);
    Batch& batchFor(const std::shared_ptr<Texture>& texture, int clip, const Box& box, std::size_t corners);
    void flush();
    void draw(const Batch& batch);
    GpuVertex vertex(Vec2 place, double u, double v, Colour colour) const;
    void addPictureQuad(const Picture& picture, const Rect& source, const Rect& where, Colour colour);
    void addColourQuad(const Vec2 (&corners)[4], Colour colour);

    // An off-screen texture for nodes that must fade as a whole (see Node::fadesAsOne()). These nodes are drawn into
    // the texture without transparency, and then copied to the frame with their opacity. All such nodes of a frame are
    // drawn into the texture together, because switching between frame and texture is slower than drawing.
    struct Offscreen {
        std::shared_ptr<Texture> texture;
        unsigned target = 0;
        enum { Closed, Measuring, Open } state = Closed;
        Box measuredBox;
        struct Place {
            Rect box;   // the node's place in the frame, in pixels
            Vec2 offset; // the distance from the node's place in the frame to its place in the texture
        };
        std::deque<Place> waiting; // the nodes that are in the texture and not yet copied to the frame, in their order
    };
    struct Program;
    std::unique_ptr<Program> plainProgram_, colourProgram_, stencilProgram_;
    std::vector<PlacedClip> clips_;
    std::vector<Batch> batches_, emptyBatches_; // batches_: not drawn yet; emptyBatches_: empty batches whose memory is used again
    std::vector<GpuVertex> corners_;     // the corners of the mesh that is being added
    Offscreen offscreen_;
    Item item_{};
    Blend blend_;
    double hue_ = 0;
    View view_{};
    Rect visibleArea_; // the part of the canvas that is visible in the window
    Ref<Picture> white_;
    int clip_ = -1;
    std::vector<int> activeStencils_; // the indexes of the clips that are in the stencil buffer now
    // While a stencil is drawn: only pixels with a higher alpha are drawn into it; -1: all pixels. When no stencil is
    // drawn: -2.
    double threshold_ = -2;
    int drawCalls_ = 0;
};

} // namespace engine
