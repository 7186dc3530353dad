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

    void drawFrame();                            // draws the director's current scene into the window
    Image readPixels();                          // returns the window's pixels
    Image draw(Node& node, Size size);           // draws only this node, into an image instead of the window

    void picture(const Picture& picture, const Rect& where) override;
    void picture(const Picture& picture, const Rect& part, const Rect& where) override;
    void nineSlice(const Picture& picture, const Rect& middle, const Rect& where) override;
    void rectangle(const Rect& where, Colour colour) override;
    void line(Vec2 from, Vec2 to, double width, Colour colour) override;
    void mesh(const Picture* picture, std::span<const Vertex> corners,
        std::span<const std::uint16_t> triangles) override;
    void setBlend(Blend blend) override { blend_ = blend; }
    void setHue(double degrees) override { hue_ = degrees; }

    // The tint and opacity of a node, combined with those that it inherits from its parents. All colours that the node
    // draws are multiplied with these factors (0 to 1).
    struct Look {
        float red = 1, green = 1, blue = 1, alpha = 1;
        bool grey = false;
    };

    std::pair<int, int> frameOrigin; // the lower left corner of the frame in the window, in pixels

private:
    // A node that must be drawn. `transform` converts points from the node's space to the canvas. `clip` is an index in
    // clips_; -1: the node is not clipped.
    struct Item {
        Node* node;
        Transform transform;
        Look look;
        int clip;
        double globalZ;
    };
    struct Box {
        float left = 1e9f, bottom = 1e9f, right = -1e9f, top = -1e9f;
        static Box fromRect(const Rect& rect)
        {
            return {float(rect.x), float(rect.y), float(rect.right()), float(rect.top())};
        }
        void extendTo(const Box& by);
        bool overlaps(const Box& other) const
        {
            return left < other.right && right > other.left && bottom < other.top && top > other.bottom;
        }
        bool contains(const Box& other) const
        {
            return left <= other.left && right >= other.right && bottom <= other.bottom && top >= other.top;
        }
    };
    struct PlacedClip {
        const Clip* clip;
        Transform transform;
        int outer; // index of the clip around this clip; -1: none
        bool axisAligned; // true: the clip is a rectangle that is not rotated; false: it needs the stencil buffer
        // The area that is visible inside this clip and the clips around it. Ignores clips that are not axisAligned.
        Box box;
        bool allAxisAligned; // whether this clip and all clips around it are axisAligned
    };
    struct GpuVertex {
        float x, y, u, v;
        std::uint8_t r, g, b, a;
    };
    // The content of one draw call. Each draw call takes much time, however few corners it has. So all shapes of a
    // frame are first collected in batches. A shape is added to an existing batch with the same texture and settings,
    // unless it would then be drawn before something that it covers.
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
    void drawTree(Node& root, const Transform& transform, bool opaque);
    void drawItems(std::vector<Item>& items);
    void drawItem(const Item& item);
    bool needsOffscreen(const Item& item) const
    {
        return threshold_ < -1 && item.look.alpha < 1 && item.node->fadesAsWhole();
    }
    void drawOffscreen(const std::vector<Item>& items, std::size_t from);
    void copyToFrame(const Item& item);
    void addClip(const Clip& clip, const Transform& transform, int outer);
    void setClip(int clip);
    void drawStencil(const PlacedClip& placed, int level);
    void setView(const View& view);
    void clear(bool opaque);
    bool clipping() const { return threshold_ < -1 && offscreen_.state == Offscreen::DrawingToFrame; }
    void add(const std::shared_ptr<Texture>& texture, std::span<const GpuVertex> corners,
        std::span<const std::uint16_t> triangles);
    Batch& batchFor(const std::shared_ptr<Texture>& texture, int clip, const Box& box, std::size_t corners);
    void flush();
    void draw(const Batch& batch);
    GpuVertex vertex(Vec2 position, double u, double v, Colour colour) const;
    void addPictureQuad(const Picture& picture, const Rect& source, const Rect& where, Colour colour);
    void addColourQuad(const Vec2 (&corners)[4], Colour colour);

    // An off-screen texture for partly transparent nodes whose parts overlap. These nodes are drawn into the texture
    // without transparency, and then copied to the frame with their opacity. Otherwise, their lower parts would be
    // visible through the upper ones. All such nodes of a frame are drawn into the texture together, because switching
    // between frame and texture is slower than drawing.
    struct Offscreen {
        std::shared_ptr<Texture> texture;
        unsigned target = 0;
        // Defines where the shapes of nodes are drawn: into the frame or into the texture. In the state Measuring, they
        // are not drawn, but enlarge `measuredBox` to the area that they cover.
        enum { DrawingToFrame, Measuring, DrawingToTexture } state = DrawingToFrame;
        Box measuredBox;
        struct Place {
            Rect box;    // the node's area in the frame, in pixels; empty if the node is outside the frame
            Vec2 offset; // from the node's position in the frame to its position in the texture, in pixels
        };
        std::deque<Place> waiting; // nodes that must still be copied from the texture to the frame, in drawing order
    };
    struct Program;
    std::unique_ptr<Program> plainProgram_, colourProgram_, stencilProgram_;
    std::vector<PlacedClip> clips_;
    std::vector<Batch> batches_;      // not drawn yet
    std::vector<Batch> emptyBatches_; // their memory is used again for new batches
    std::vector<GpuVertex> corners_;  // the corners of the mesh that is being added
    Offscreen offscreen_;
    Item item_{}; // the node that is being drawn
    Blend blend_;
    double hue_ = 0;
    View view_{};
    Rect visibleArea_; // the part of the canvas that is visible in the window
    Ref<Picture> white_; // used to draw plain colours
    int clip_ = -1; // index of the clip that is set in OpenGL now; -1: none
    std::vector<int> activeStencils_; // the indexes of the clips that are in the stencil buffer now
    // Used while the shape of a clip is drawn into the stencil buffer: only pixels with an alpha above this value
    // belong to the shape; -1: all pixels. At all other times, the value is -2.
    double threshold_ = -2;
};

} // namespace engine
