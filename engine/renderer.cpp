/*
 * Draws trees of nodes through OpenGL ES 2, either to the frame or into an image. A walk over the
 * tree gives a flat list of items in drawing order, and each item's node then adds textured
 * triangles, which are gathered in batches and reach the driver at flush(). Nodes that need the
 * off-screen texture are drawn there without transparency first and copied to the frame with their
 * alpha. item_, blend_, hue_ and threshold_ are shared settings that the drawing methods read, so
 * code that changes the framebuffer, the scissor rectangle or threshold_ has to flush the waiting
 * batches first. setView() must run before a tree is drawn, because clips and batches are measured
 * against its view.
 */
#include "engine/renderer.h"

#include "base/log.h"
#include "engine/director.h"
#include "engine/screen.h"
#include "engine/texture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string>

#include <SDL2/SDL_opengles2.h>

namespace engine {

namespace {

constexpr std::size_t maxCorners = 60000; // for each draw call, because triangles refer to corners by 16-bit numbers
// Every quad lists its corners row by row, for example bottom left, bottom right, top left, top
// right. The two triangles share the diagonal between corners 1 and 2.
constexpr std::uint16_t twoTriangles[] = {0, 1, 2, 2, 1, 3};

GLenum factor(Blend::Factor factor)
{
    // The value of the enumerator is the index, so the entries must stay in the order of
    // Blend::Factor.
    constexpr GLenum factors[] = {GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA,
        GL_ONE_MINUS_SRC_ALPHA, GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_DST_COLOR, GL_ONE_MINUS_DST_COLOR};
    return factors[factor];
}

constexpr const char* vertexShader = R"(
attribute vec2 place; attribute vec2 source; attribute vec4 colour;
uniform vec4 view;
varying vec2 at; varying vec4 tint;
void main() { at = source; tint = colour; gl_Position = vec4(place * view.xy + view.zw, 0.0, 1.0); }
)";

// The beginning of all fragment shaders. With medium precision, some graphics chips round positions in large pictures
// to whole pixels, so that texts and edges look rough. Old chips have no high precision.
constexpr const char* precision = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
)";

// The tint arrives with red, green and blue already multiplied by its alpha (see vertex()), so a
// single multiplication applies colour and opacity together.
constexpr const char* plainShader = R"(
varying vec2 at; varying vec4 tint; uniform sampler2D picture;
void main() { gl_FragColor = texture2D(picture, at) * tint; }
)";

// The matrix can push a component below 0 or above the pixel's alpha. Colours are premultiplied
// here, so the clamp to c.a keeps them in their valid range.
constexpr const char* colourShader = R"(
varying vec2 at; varying vec4 tint; uniform sampler2D picture; uniform mat3 turn;
void main() { vec4 c = texture2D(picture, at); gl_FragColor = vec4(clamp(turn * c.rgb, 0.0, c.a), c.a) * tint; }
)";

// A discarded pixel leaves the stencil buffer unchanged. The written colour doesn't matter,
// because setClip() switches off the colour mask meanwhile. With a threshold of -1 nothing is
// discarded, as an alpha is at least 0; with 0, only fully transparent pixels are.
constexpr const char* stencilShader = R"(
varying vec2 at; varying vec4 tint; uniform sampler2D picture; uniform float threshold;
void main() { if (texture2D(picture, at).a * tint.a <= threshold) discard; gl_FragColor = vec4(1.0); }
)";

constexpr float luma[] = {0.299f, 0.587f, 0.114f}; // the shares of red, green and blue in the brightness of a colour

// Computes the matrix (column by column) that is applied to the colours of a picture. It rotates the hue by an angle,
// or removes the colours. If the angle was made by lightHue(), it brightens the colours instead.
void colourMatrix(bool grey, double degrees, float (&matrix)[9])
{
    if (grey || degrees <= -10000) {
        // All three rows are equal, so red, green and blue all become the brightness. The shares
        // add up to 1, so white stays white.
        for (int column = 0; column < 3; ++column)
            for (int row = 0; row < 3; ++row)
                matrix[column * 3 + row] = luma[column];
        return;
    }
    // lightHue(0) gives 0 and lightHue(1) gives 1, with a straight line between them; values on
    // the other side of lightHue(0) give 0. The result is added to all nine elements: a light of
    // 0.5 adds 0.3 to each component of the colour (0.2, 0.2, 0.2).
    const auto light = static_cast<float>(std::max(0.0, (degrees - lightHue(0)) / (lightHue(1) - lightHue(0))));
    const double c = std::cos(radians(degrees)), s = std::sin(radians(degrees));
    // This is a rotation around the grey axis. Each row adds up to c + 3 * third = 1, so greys
    // keep their value. For 120 degrees, c is -0.5 and both third and skew are 0.5: the diagonal
    // becomes 0, offset 1 becomes 1 and offset 2 becomes 0, which turns red into green, green into
    // blue and blue into red.
    const double third = (1 - c) / 3, skew = s / std::sqrt(3.0);
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) {
            // The 3 is added because % keeps the sign in C++: row 0 and column 2 must give 1, not
            // -2.
            const int offset = (row - column + 3) % 3;
            matrix[column * 3 + row] = static_cast<float>(third + (offset == 0 ? c : offset == 1 ? skew : -skew)) + light;
        }
}

} // namespace

// --- textures ---

void Pixels::decode()
{
    // exchange() returns the old value, so a single caller does the decoding even if several
    // threads arrive at once. The others return immediately, perhaps before the image is ready;
    // that is why take() also waits.
    if (begun_.exchange(true))
        return;
    image_ = decode_();
    // This must come after the image is stored, because a thread that sees done_ set goes on to
    // read image_.
    done_ = true;
    done_.notify_all();
}

// Decodes in the calling thread if nobody has begun, and otherwise waits for the thread that has.
// The image is moved out, so it can be taken once.
Image Pixels::take()
{
    decode();
    done_.wait(false);
    return std::move(image_);
}

// A texture of its own: one upload covers the whole area, and uploadedName() relies on that to
// create and fill it in one step.
Texture::Texture(int width, int height, std::shared_ptr<Pixels> pixels)
    : uploads_{{std::move(pixels), 0, 0, width, height}}, width_(width), height_(height), isShared_(false)
{
}
// A shared texture begins without content, and put() fills its parts.
Texture::Texture(int width, int height) : width_(width), height_(height), isShared_(true) {}

Texture::~Texture()
{
    // The name is 0 until the first upload, so a texture that was never drawn has nothing to
    // delete.
    if (glName_)
        glDeleteTextures(1, &glName_);
}

void Texture::put(std::shared_ptr<Pixels> pixels, int x, int y, int width, int height)
{
    // Drops waiting uploads that share any area with the new one, even if they are covered only
    // partly. Touching edges don't count: an upload at x 0 with width 10 stays when the new one
    // begins at x 10, because 10 < 0 + 10 is false.
    std::erase_if(uploads_, [&](const Upload& upload) {
        return upload.x < x + width && x < upload.x + upload.width && upload.y < y + height
            && y < upload.y + upload.height;
    });
    uploads_.push_back({std::move(pixels), x, y, width, height});
}

// Creates the texture at its first use and sends the waiting uploads. It must run in the thread of
// the GL context, and it can block there until pixels are decoded. The texture is left bound only
// if something was uploaded, so callers that need it bound must bind it themselves.
unsigned Texture::uploadedName()
{
    if (glName_ && uploads_.empty())
        return glName_;
    if (!glName_) {
        glGenTextures(1, &glName_);
        glBindTexture(GL_TEXTURE_2D, glName_);
        // The default filter expects mipmaps, which are not made here. OpenGL ES 2 also demands
        // clamping for textures whose sides are not powers of two.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        const Image image = isShared_ ? Image() : uploads_.front().pixels->take();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE,
            isShared_ ? nullptr : image.pixels.data());
        // The pixels have been taken already, so the loop below must not take them again.
        if (!isShared_)
            uploads_.clear();
    }
    glBindTexture(GL_TEXTURE_2D, glName_);
    for (const auto& [pixels, x, y, width, height] : uploads_)
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels->take().pixels.data());
    uploads_ = {};
    return glName_;
}

// --- shader programs ---

struct Renderer::Program {
    unsigned name = glCreateProgram();
    int view, extra; // locations of the uniforms "view" and `extraName`

    Program(const char* fragment, const char* extraName)
    {
        attach(GL_VERTEX_SHADER, vertexShader);
        // The precision has to come first, because fragment shaders have no default precision for
        // floats.
        attach(GL_FRAGMENT_SHADER, (std::string(precision) + fragment).c_str());
        // Locations take effect when the program is linked, so they are bound before that. They
        // are the same in all programs, which lets draw() set the corner data without asking which
        // program is in use.
        glBindAttribLocation(name, 0, "place");
        glBindAttribLocation(name, 1, "source");
        glBindAttribLocation(name, 2, "colour");
        glLinkProgram(name);
        // Compilation is not checked separately: a shader that failed to compile makes linking
        // fail too, and driverLog() then collects the messages of all steps.
        int good = 0;
        glGetProgramiv(name, GL_LINK_STATUS, &good);
        if (!good)
            throw std::runtime_error("the graphics driver cannot compile a shader: " + driverLog());
        view = glGetUniformLocation(name, "view");
        // The location is -1 if the shader has no such uniform, as in the plain program. draw()
        // doesn't set the value there.
        extra = glGetUniformLocation(name, extraName);
    }
    ~Program() { glDeleteProgram(name); }

private:
    void attach(GLenum kind, const char* text)
    {
        const unsigned shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(name, shader);
        // This only marks the shader for deletion. It exists as long as it is attached to the
        // program, so driverLog() can still read its messages.
        glDeleteShader(shader);
    }
    // Returns the driver's messages about both shaders and about linking them.
    std::string driverLog() const
    {
        // The array is filled with zeros, so it is a valid empty string before the driver writes
        // to it.
        std::array<char, 4096> text{};
        std::array<GLuint, 2> shaders{};
        int count = 0;
        glGetAttachedShaders(name, static_cast<int>(shaders.size()), &count, shaders.data());
        std::string all;
        for (int at = 0; at < count; ++at) {
            glGetShaderInfoLog(shaders[static_cast<std::size_t>(at)], static_cast<int>(text.size()), nullptr, text.data());
            all += text.data();
        }
        glGetProgramInfoLog(name, static_cast<int>(text.size()), nullptr, text.data());
        return all + text.data();
    }
};

// Compiles the shaders at once, so a GL context must be current before a renderer is made. A
// program that cannot be linked ends the construction with an exception.
Renderer::Renderer()
    : plainProgram_(std::make_unique<Program>(plainShader, "")),
      colourProgram_(std::make_unique<Program>(colourShader, "turn")),
      stencilProgram_(std::make_unique<Program>(stencilShader, "threshold")), white_(pictures().make({}, "white"))
{
    // The three attributes stay enabled from here on; draw() only sets where their data is.
    for (unsigned attribute = 0; attribute < 3; ++attribute)
        glEnableVertexAttribArray(attribute);
}

Renderer::~Renderer()
{
    if (offscreen_.target)
        glDeleteFramebuffers(1, &offscreen_.target);
}

// --- drawing the tree of nodes ---

// Adds the visible nodes of the tree to `items` in drawing order, and their clips to clips_. `outer`, `look` and `clip`
// are what the node inherits from its parent.
void Renderer::collect(Node& node, const Transform& outer, const Look& look, int clip, std::vector<Item>& items)
{
    if (!node.visible())
        return;
    // The node's own transform is applied first, then that of its parent.
    const Transform transform = outer * node.transform();
    // `own` is for the node itself and `below` for its descendants. For example, if the inherited
    // red is 0.5 and an undimmed node has a red tint of 51, own.red is 0.5 * 51 / 255 = 0.1. The
    // children get 0.1 if the node passes its tint on, and 0.5 otherwise.
    Look own = look, below = look;
    const float alpha = static_cast<float>(node.opacity() / 255);
    const Colour tint = node.tint();
    own.alpha *= alpha;
    own.red *= static_cast<float>(tint.r) / 255;
    own.green *= static_cast<float>(tint.g) / 255;
    own.blue *= static_cast<float>(tint.b) / 255;
    if (node.dimmed()) {
        // Dimmed nodes also lose their colours, because some colours look like another colour when they are darker:
        // dark orange looks brown.
        constexpr float dim = 0.75f;
        // Both looks are darkened before the tint is passed on. If it is passed on, `below` is
        // overwritten with the values of `own`, which are already darker, so the children are
        // dimmed once in either case.
        for (Look* changed : {&own, &below})
            changed->grey = true, changed->red *= dim, changed->green *= dim, changed->blue *= dim;
    }
    if (node.passesOpacity())
        below.alpha = own.alpha;
    if (node.passesTint())
        below.red = own.red, below.green = own.green, below.blue = own.blue;
    own.grey |= node.grey();
    below.grey |= node.descendantsGrey();

    // Clips are named by their index, because clips_ can grow and move during the walk. -1 means
    // no clip.
    int ownClip = clip, belowClip = clip;
    if (const Clip* nodeClip = node.clip()) {
        addClip(*nodeClip, transform, clip);
        const int newClip = static_cast<int>(clips_.size()) - 1;
        if (nodeClip->clipsSelf)
            ownClip = newClip;
        if (nodeClip->clipsChildren)
            belowClip = newClip;
    }
    const auto& children = node.drawingOrder();
    // Children with a negative z are drawn behind the node. The first loop stops at the first
    // child with z 0 or more, so drawingOrder() has to be sorted by z.
    std::size_t at = 0;
    for (; at < children.size() && children[at]->z() < 0; ++at)
        collect(*children[at], transform, below, belowClip, items);
    // A fully transparent node is left out, but its children are still visited, as they don't
    // always inherit its opacity.
    if (own.alpha > 0)
        items.push_back({&node, transform, own, ownClip, node.globalZ()});
    for (; at < children.size(); ++at)
        collect(*children[at], transform, below, belowClip, items);
}

void Renderer::drawTree(Node& root, const Transform& transform, bool opaque)
{
    // activeStencils_ holds indices of clips_, so both are emptied together. Otherwise, old
    // indices could equal new ones, and setClip() would keep a stencil buffer that belongs to
    // other clips.
    clips_.clear();
    activeStencils_.clear();
    std::vector<Item> items;
    collect(root, transform, {}, -1, items);
    // The sort is stable, so nodes with the same global z keep their order from the tree.
    if (std::any_of(items.begin(), items.end(), [](const Item& item) { return item.globalZ != 0; }))
        std::stable_sort(items.begin(), items.end(),
            [](const Item& a, const Item& b) { return a.globalZ < b.globalZ; });
    // Nodes that need the off-screen texture are drawn into it before the frame is begun. Otherwise, the renderer would
    // have to switch back to a frame that already has content, and this is slow.
    const auto first = std::find_if(items.begin(), items.end(),
        [this](const Item& item) { return needsOffscreen(item); });
    if (first != items.end())
        drawOffscreen(items, static_cast<std::size_t>(first - items.begin()));
    clear(opaque);
    drawItems(items);
    // The remaining batches must be drawn before the clip is removed. Removing it matters for the
    // next clear(), because the scissor rectangle also limits clearing.
    flush();
    setClip(-1);
}

void Renderer::drawItems(std::vector<Item>& items)
{
    for (std::size_t at = 0; at < items.size(); ++at) {
        const Item& item = items[at];
        const bool offscreen = needsOffscreen(item);
        // The places in `waiting` are in the order of the items that need them. When they are used
        // up, the texture is filled again, beginning with this item. The first item always gets a
        // place, because its box is cut to the size of the view.
        if (offscreen && offscreen_.waiting.empty())
            drawOffscreen(items, at);
        offscreen ? copyToFrame(item) : drawItem(item);
    }
}

void Renderer::drawItem(const Item& item)
{
    // Blend and hue are reset for each node, so that settings made by one node don't reach the
    // next.
    item_ = item;
    blend_ = {};
    hue_ = 0;
    try {
        // A node that fails is logged and the rest of the tree is still drawn. Shapes that it
        // added before the error remain.
        item.node->draw(*this);
    } catch (const std::exception& error) {
        base::logError("drawing of %s failed: %s", item.node->path(), error.what());
    }
}

// Draws the partly transparent nodes whose parts overlap into the off-screen texture (see Offscreen). Begins with the
// item at index `from`, and stops when the texture is full.
void Renderer::drawOffscreen(const std::vector<Item>& items, std::size_t from)
{
    // The waiting batches belong to the current framebuffer, so they are drawn before it is
    // changed. This method can run in the middle of a frame; the framebuffer and both tests are
    // therefore put back at the end, so that they agree with clip_ again.
    flush();
    const bool scissored = glIsEnabled(GL_SCISSOR_TEST), stencilled = glIsEnabled(GL_STENCIL_TEST);
    int target = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    if (!offscreen_.texture || offscreen_.texture->width() != view_.width
        || offscreen_.texture->height() != view_.height) {
        offscreen_.texture = std::make_shared<Texture>(view_.width, view_.height,
            std::make_shared<Pixels>(Image(view_.width, view_.height)));
        if (!offscreen_.target)
            glGenFramebuffers(1, &offscreen_.target);
        // uploadedName() gives the texture its storage, which it needs before it can be attached.
        const unsigned name = offscreen_.texture->uploadedName();
        glBindFramebuffer(GL_FRAMEBUFFER, offscreen_.target);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, offscreen_.target);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glViewport(0, 0, view_.width, view_.height);
    glClear(GL_COLOR_BUFFER_BIT);

    double x = 0, y = 0, rowHeight = 0;
    for (std::size_t at = from; at < items.size(); ++at) {
        if (!needsOffscreen(items[at]))
            continue;
        // The node is drawn twice without its opacity: first add() only measures its extent, then
        // the shapes go to the texture. copyToFrame() applies the opacity once to the finished
        // picture, so overlapping parts don't show through each other.
        Item opaqueItem = items[at];
        opaqueItem.look.alpha = 1;
        offscreen_.state = Offscreen::Measuring;
        offscreen_.measuredBox = {};
        drawItem(opaqueItem);
        offscreen_.state = Offscreen::DrawingToTexture;

        const auto pixel = [](double place, double offset, double scale) {
            return std::clamp(place * scale + offset, -1e6, 1e6);
        };
        // The extent is rounded outwards to whole pixels, with one more pixel as a margin. With
        // scale 2 and view x 10, an extent from 3.3 to 8.1 covers pixels 16.6 to 26.2, and so
        // low.x is 15 and high.x is 28.
        const Vec2 low{std::floor(pixel(offscreen_.measuredBox.left, view_.x, view_.scale)) - 1,
            std::floor(pixel(offscreen_.measuredBox.bottom, view_.y, view_.scale)) - 1};
        const Vec2 high{std::ceil(pixel(offscreen_.measuredBox.right, view_.x, view_.scale)) + 1,
            std::ceil(pixel(offscreen_.measuredBox.top, view_.y, view_.scale)) + 1};
        const double left = std::max(low.x, 0.0), right = std::min<double>(high.x, view_.width);
        const double bottom = std::max(low.y, 0.0), top = std::min<double>(high.y, view_.height);
        if (left >= right || bottom >= top) { // the node is completely outside the view
            // An empty place is still queued, because copyToFrame() takes one for each item.
            offscreen_.waiting.push_back({});
            continue;
        }
        const Rect box{left, bottom, right - left, top - bottom};
        // Boxes are placed side by side in rows. In a view 800 pixels wide, a box of width 300
        // doesn't fit at x 600, so it begins a new row above the highest box of this one.
        if (x + box.width > view_.width) {
            y += rowHeight;
            x = rowHeight = 0;
        }
        // The texture is full. drawItems() calls this method again for the remaining items once
        // the places so far have been used.
        if (y + box.height > view_.height)
            break;
        // All these values are whole numbers, so the picture is moved by whole pixels and is not
        // blurred. The transform needs the offset in canvas units: 30 pixels at scale 2 are 15
        // units.
        const Vec2 offset{x - box.x, y - box.y};
        opaqueItem.transform = Transform{1, 0, 0, 1, offset.x / view_.scale, offset.y / view_.scale} * opaqueItem.transform;
        const bool isCutOff = low.x < left || high.x > right || low.y < bottom || high.y > top;
        if (isCutOff) { // partly outside the view: clipped, so that it doesn't cover neighbours in the texture
            // Flushing before and after the change of the scissor rectangle limits it to this
            // node's shapes.
            flush();
            glEnable(GL_SCISSOR_TEST);
            glScissor(static_cast<int>(x), static_cast<int>(y), static_cast<int>(box.width),
                static_cast<int>(box.height));
        }
        drawItem(opaqueItem);
        if (isCutOff) {
            flush();
            glDisable(GL_SCISSOR_TEST);
        }
        offscreen_.waiting.push_back({box, offset});
        x += box.width;
        rowHeight = std::max(rowHeight, box.height);
    }
    flush();
    offscreen_.state = Offscreen::DrawingToFrame;
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(target));
    glViewport(view_.left, view_.bottom, view_.width, view_.height);
    if (scissored)
        glEnable(GL_SCISSOR_TEST);
    if (stencilled)
        glEnable(GL_STENCIL_TEST);
}

void Renderer::copyToFrame(const Item& item)
{
    const Offscreen::Place place = offscreen_.waiting.front();
    offscreen_.waiting.pop_front();
    if (place.box.width <= 0)
        return;
    // The corners below are already canvas positions, so the transform stays empty. Tint and grey
    // are in the texture already; of the look, only the alpha is still missing.
    item_ = {item.node, {}, {}, item.clip, 0};
    item_.look.alpha = item.look.alpha;
    blend_ = {};
    hue_ = 0;
    const Rect& box = place.box;
    const auto corner = [&](double x, double y) {
        const Vec2 onCanvas{(x - view_.x) / view_.scale, (y - view_.y) / view_.scale};
        // The offset leads from the place in the view to the place in the texture. The vertical
        // coordinate is not flipped as in addPictureQuad(), because a texture that was drawn into
        // has its bottom row first.
        return vertex(onCanvas, (x + place.offset.x) / view_.width, (y + place.offset.y) / view_.height, {});
    };
    const std::array corners{
        corner(box.x, box.y), corner(box.right(), box.y), corner(box.x, box.top()), corner(box.right(), box.top())};
    add(offscreen_.texture, corners, twoTriangles);
}

void Renderer::clear(bool opaque)
{
    glClearColor(0, 0, 0, opaque ? 1 : 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    // drawOffscreen() clears without setting a colour and relies on transparent black.
    glClearColor(0, 0, 0, 0);
}

void Renderer::setView(const View& view)
{
    view_ = view;
    // The inverse of pixel = point * scale + offset. With width 800, scale 2 and x 100, the
    // visible area begins at -50 and is 400 wide. The uniforms below map the same range to -1 to
    // 1: -50 * 0.005 - 0.75 = -1 and 350 * 0.005 - 0.75 = 1.
    visibleArea_ = {-view.x / view.scale, -view.y / view.scale, view.width / view.scale, view.height / view.scale};
    glViewport(view.left, view.bottom, view.width, view.height);
    for (const Program* program : {plainProgram_.get(), colourProgram_.get(), stencilProgram_.get()}) {
        // Uniforms belong to a program, so each of the three needs its own copy.
        glUseProgram(program->name);
        glUniform4f(program->view, static_cast<float>(2 * view.scale / view.width),
            static_cast<float>(2 * view.scale / view.height), static_cast<float>(2 * view.x / view.width - 1),
            static_cast<float>(2 * view.y / view.height - 1));
    }
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glColorMask(1, 1, 1, 1);
    glEnable(GL_BLEND);
    // This has to agree with the disabled tests above, because setClip() does nothing if the clip
    // is unchanged.
    clip_ = -1;
}

void Renderer::drawFrame()
{
    const Size frame = screen::frameSize();
    const double scale = screen::pixelsPerPoint();
    // Centres the canvas. If the frame is 1000 pixels wide and a canvas of 400 points has scale 2,
    // 200 pixels are left over, and the offset is 100.
    setView({int(frame.width), int(frame.height), scale, (frame.width - canvasSize.width * scale) / 2,
        (frame.height - canvasSize.height * scale) / 2, frameOrigin.first, frameOrigin.second});
    if (director().visibleScenes().empty())
        clear(true);
    for (const auto& [scene, opacity] : director().visibleScenes()) {
        drawTree(*scene, {}, true);
        // item_ still holds the transform, look and clip of the last node, which must not affect
        // the rectangle. At opacity 0.25 its alpha is 0.75 * 255, rounded to 191.
        item_ = {nullptr, {}, {}, -1, 0};
        blend_ = {};
        hue_ = 0;
        if (opacity < 1) // during a fade: darkens the whole scene
            rectangle(visibleArea_, {0, 0, 0, static_cast<int>(std::lround((1 - opacity) * 255))});
        flush();
    }
}

Image Renderer::readPixels()
{
    // OpenGL returns the bottom row first, while the image begins at the top, so the rows are
    // copied in reverse: with height 3, row 0 comes from row 2. Four bytes per pixel also fit the
    // default row alignment of 4, so there is no padding to skip.
    Image upsideDown = Image::uninitialized(view_.width, view_.height);
    Image image = Image::uninitialized(view_.width, view_.height);
    glReadPixels(view_.left, view_.bottom, view_.width, view_.height, GL_RGBA, GL_UNSIGNED_BYTE,
        upsideDown.pixels.data());
    const std::size_t row = static_cast<std::size_t>(view_.width) * 4;
    for (int y = 0; y < view_.height; ++y)
        std::memcpy(&image.pixels[static_cast<std::size_t>(y) * row],
            &upsideDown.pixels[static_cast<std::size_t>(view_.height - 1 - y) * row], row);
    return image;
}

Image Renderer::draw(Node& node, Size size)
{
    // Sizes are rounded up, so that no part of a pixel is lost, and kept between 1 and 4096: 10.2
    // becomes 11, and 0 becomes 1.
    const int width = std::clamp(int(std::ceil(size.width)), 1, 4096);
    const int height = std::clamp(int(std::ceil(size.height)), 1, 4096);
    unsigned target, colour, stencil;
    glGenFramebuffers(1, &target);
    glGenTextures(1, &colour);
    glGenRenderbuffers(1, &stencil);
    glBindTexture(GL_TEXTURE_2D, colour);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glBindRenderbuffer(GL_RENDERBUFFER, stencil);
    // Clips that are not upright rectangles need a stencil buffer here as well.
    glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colour, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
    Image image;
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) {
        // One canvas unit is one pixel here. This replaces the view of the frame, and drawFrame()
        // sets its own again when it begins.
        setView({width, height, 1, 0, 0});
        // The inverse transform cancels the node's own position and scale, so that the node fills the image.
        drawTree(node, node.transform().inverse(), false);
        image = readPixels();
    } else {
        base::logError("cannot draw %s into an image, because the graphics driver does not support it", node.path());
    }
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteFramebuffers(1, &target);
    glDeleteTextures(1, &colour);
    glDeleteRenderbuffers(1, &stencil);
    return image;
}

// --- clipping ---

void Renderer::addClip(const Clip& clip, const Transform& transform, int outer)
{
    // Only an upright rectangle can be clipped with the scissor test alone; rotated, skewed and
    // stencil clips need the stencil buffer. The entry keeps a pointer to the clip, so the clip
    // must exist until the tree is drawn.
    PlacedClip placed{&clip, transform, outer, !clip.stencil && transform.b == 0 && transform.c == 0};
    const PlacedClip* around = outer >= 0 ? &clips_[static_cast<std::size_t>(outer)] : nullptr;
    placed.allAxisAligned = placed.axisAligned && (!around || around->allAxisAligned);
    // The box is the common area of this clip and those around it, in canvas units. A clip that is
    // not axis-aligned leaves it as it was, and the stencil does the rest.
    placed.box = around ? around->box : Box::fromRect(visibleArea_);
    if (placed.axisAligned) {
        // A negative scale swaps the corners, hence the minimum and maximum below. If two clips
        // don't meet, the size becomes 0 and not negative: with 0 to 100 outside and 150 to 200
        // inside, left is 150 and right is max(150, 100) = 150.
        const Vec2 a = transform({clip.box.x, clip.box.y}), b = transform({clip.box.right(), clip.box.top()});
        Box& box = placed.box;
        box.left = std::max(box.left, static_cast<float>(std::min(a.x, b.x)));
        box.right = std::max(box.left, std::min(box.right, static_cast<float>(std::max(a.x, b.x))));
        box.bottom = std::max(box.bottom, static_cast<float>(std::min(a.y, b.y)));
        box.top = std::max(box.bottom, std::min(box.top, static_cast<float>(std::max(a.y, b.y))));
    }
    clips_.push_back(placed);
}

void Renderer::setClip(int clip)
{
    if (clip == clip_)
        return;
    clip_ = clip;
    std::vector<int> stencils;
    // Walks from the inner clip outwards and inserts at the front, so the outermost stencil comes
    // first, as the levels in drawStencil() require.
    for (int at = clip; at >= 0; at = clips_[static_cast<std::size_t>(at)].outer)
        if (!clips_[static_cast<std::size_t>(at)].axisAligned)
            stencils.insert(stencils.begin(), at);
    if (clip < 0) {
        glDisable(GL_SCISSOR_TEST);
    } else {
        const Box& box = clips_[static_cast<std::size_t>(clip)].box;
        const auto pixel = [this](double at, double offset) {
            return static_cast<int>(std::lround(at * view_.scale + offset));
        };
        // Both edges are rounded before the width is computed, so clips that share an edge leave
        // no gap: pixels 10.4 to 20.6 become 10 to 21, a width of 11.
        const int left = pixel(box.left, view_.x), bottom = pixel(box.bottom, view_.y);
        glEnable(GL_SCISSOR_TEST);
        glScissor(view_.left + left, view_.bottom + bottom, pixel(box.right, view_.x) - left,
            pixel(box.top, view_.y) - bottom);
    }
    if (stencils.empty()) {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    glEnable(GL_STENCIL_TEST);
    // The marks in the stencil buffer are reused if the same stencils apply. They are drawn
    // without the scissor rectangle, because a later clip with the same stencils can have a
    // different box.
    if (stencils != activeStencils_) {
        glDisable(GL_SCISSOR_TEST);
        glClear(GL_STENCIL_BUFFER_BIT);
        glColorMask(0, 0, 0, 0);
        for (std::size_t level = 0; level < stencils.size(); ++level)
            drawStencil(clips_[static_cast<std::size_t>(stencils[level])], static_cast<int>(level));
        glColorMask(1, 1, 1, 1);
        glEnable(GL_SCISSOR_TEST);
        activeStencils_ = stencils;
    }
    // Each clip has raised its pixels by 1, so a pixel inside all of them has the number of
    // stencils as its value.
    glStencilFunc(GL_EQUAL, static_cast<int>(stencils.size()), 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

// Marks the area of a clip in the stencil buffer. Pixels with the value `level` are inside all clips that were drawn
// before. If they are inside this clip, too, their value is increased by 1.
void Renderer::drawStencil(const PlacedClip& placed, int level)
{
    const Clip& clip = *placed.clip;
    // The shape is flushed at once, because the stencil settings and threshold_ count when a batch
    // is drawn, not when it is added.
    const auto cover = [this](const Transform& transform, const Rect& box) {
        item_ = {nullptr, transform, {}, -1, 0};
        rectangle(box, {});
        flush();
    };
    threshold_ = -1; // -1: the alpha of pixels is ignored
    glStencilFunc(GL_EQUAL, level, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    // First the whole visible area is raised to level + 1, then the shape lowers its pixels again.
    // At level 0, everything becomes 1 and the shape returns to 0, so only the outside counts as
    // inside the clip. Overlapping parts lower a pixel just once, because it then no longer equals
    // level + 1.
    if (clip.inverted) {
        cover({}, visibleArea_);
        glStencilFunc(GL_EQUAL, level + 1, 0xff);
        glStencilOp(GL_KEEP, GL_KEEP, GL_DECR);
    }
    if (!clip.stencil) {
        cover(placed.transform, clip.box);
    } else {
        // From a threshold of 1 on, the alpha is ignored and the whole area of the shapes counts.
        threshold_ = clip.threshold >= 1 ? -1 : clip.threshold;
        std::vector<Item> items;
        collect(const_cast<Node&>(*clip.stencil), placed.transform, {}, -1, items);
        drawItems(items);
        flush();
    }
    // -2 means that no stencil is being drawn, and draw() chooses the normal programs again.
    threshold_ = -2;
}

// --- pictures ---

Renderer::GpuVertex Renderer::vertex(Vec2 position, double u, double v, Colour colour) const
{
    const Vec2 at = item_.transform(position);
    const Look& look = item_.look;
    float r = colour.r, g = colour.g, b = colour.b;
    // The grey is computed before the tint, so a grey node can still be tinted. The colours of the
    // texture itself are removed by the colour program.
    if (look.grey)
        r = g = b = r * luma[0] + g * luma[1] + b * luma[2];
    const float alpha = look.alpha * static_cast<float>(colour.a) / 255;
    // Adding 0.5 rounds to the nearest byte. For red 200, look.red 0.5 and a total alpha of 0.5,
    // red becomes 50 and alpha becomes 127.5 + 0.5 = 128.
    const auto toByte = [](float value) { return static_cast<std::uint8_t>(value + 0.5f); };
    return {static_cast<float>(at.x), static_cast<float>(at.y), static_cast<float>(u), static_cast<float>(v),
        toByte(r * look.red * alpha), toByte(g * look.green * alpha), toByte(b * look.blue * alpha), toByte(255 * alpha)};
}

void Renderer::Box::extendTo(const Box& by)
{
    left = std::min(left, by.left);
    bottom = std::min(bottom, by.bottom);
    right = std::max(right, by.right);
    top = std::max(top, by.top);
}

bool Renderer::Batch::overlaps(const Box& other) const
{
    // The common box is a quick test. The parts are then checked one by one, so a shape in a gap
    // between them doesn't count as overlapping.
    return box.overlaps(other)
        && std::any_of(parts.begin(), parts.end(), [&](const auto& part) { return part.second.overlaps(other); });
}

void Renderer::add(const std::shared_ptr<Texture>& texture, std::span<const GpuVertex> corners,
    std::span<const std::uint16_t> triangles)
{
    Box box;
    for (const GpuVertex& corner : corners)
        box.extendTo({corner.x, corner.y, corner.x, corner.y});
    if (offscreen_.state == Offscreen::Measuring)
        return offscreen_.measuredBox.extendTo(box);
    int clip = -1;
    if (clipping()) {
        const PlacedClip* const placed = item_.clip >= 0 ? &clips_[static_cast<std::size_t>(item_.clip)] : nullptr;
        if (!box.overlaps(placed ? placed->box : Box::fromRect(visibleArea_)))
            return;
        // A shape that lies completely inside upright clips needs no clipping and keeps -1, so it
        // can share a batch with unclipped shapes. For a clip from 0 to 100, a shape from 20 to 60
        // is free, but one from 80 to 120 needs the clip.
        if (placed && !(placed->allAxisAligned && placed->box.contains(box)))
            clip = item_.clip;
    }
    Batch& batch = batchFor(texture, clip, box, corners.size());
    const std::size_t first = batch.corners.size();
    batch.corners.insert(batch.corners.end(), corners.begin(), corners.end());
    // The triangles count from the first corner of their own shape. If the batch already has 8
    // corners, 0, 1, 2 become 8, 9, 10.
    for (const std::uint16_t corner : triangles)
        batch.triangles.push_back(static_cast<std::uint16_t>(first + corner));
    batch.box.extendTo(box);
    if (batch.parts.empty() || batch.parts.back().first != item_.node)
        batch.parts.emplace_back(item_.node, box);
    else
        batch.parts.back().second.extendTo(box);
}

// Returns the batch to which a shape that covers `box` is added. The shape must be drawn after everything that it
// covers, so it cannot be in a batch before the last one that overlaps `box`. Of the possible batches, returns the
// first with the same texture and settings. If there is none, inserts a new batch.
Renderer::Batch& Renderer::batchFor(const std::shared_ptr<Texture>& texture, int clip, const Box& box, std::size_t corners)
{
    // Moves back to just after the last batch that overlaps the shape. That batch itself may still
    // be used, because what is added to it is drawn after its present content. With batches A, B
    // and C where only B overlaps, B and C are tried, and a new batch would go between them.
    auto at = batches_.end();
    while (at != batches_.begin() && !std::prev(at)->overlaps(box))
        --at;
    for (auto batch = at == batches_.begin() ? at : std::prev(at); batch != batches_.end(); ++batch)
        if (batch->texture == texture && batch->blend == blend_ && batch->grey == item_.look.grey && batch->hue == hue_
            && batch->clip == clip && batch->corners.size() + corners <= maxCorners)
            return *batch;
    // Used batches are kept, so that their lists don't have to allocate memory again in every
    // frame.
    if (emptyBatches_.empty())
        emptyBatches_.emplace_back();
    // Inserting can move the other batches, so the returned reference is valid only until the next
    // insertion.
    Batch& added = *batches_.insert(at, std::move(emptyBatches_.back()));
    emptyBatches_.pop_back();
    added.texture = texture;
    added.blend = blend_;
    added.grey = item_.look.grey;
    added.hue = hue_;
    added.clip = clip;
    return added;
}

void Renderer::flush()
{
    std::vector<Batch> waiting;
    waiting.swap(batches_); // a separate list, because setClip() below may add batches to `batches_` and draw them
    for (Batch& batch : waiting) {
        if (clipping())
            setClip(batch.clip);
        draw(batch);
        // Lets go of the texture, so that an empty batch doesn't keep it alive.
        batch.texture = nullptr;
        batch.corners.clear();
        batch.triangles.clear();
        batch.parts.clear();
        batch.box = {};
        emptyBatches_.push_back(std::move(batch));
    }
}

void Renderer::draw(const Batch& batch)
{
    const bool drawsStencil = threshold_ > -2;
    const bool changesColours = batch.grey || batch.hue != 0;
    const Program& program = drawsStencil ? *stencilProgram_ : changesColours ? *colourProgram_ : *plainProgram_;
    glUseProgram(program.name);
    if (drawsStencil) {
        glUniform1f(program.extra, static_cast<float>(threshold_));
    } else if (&program == colourProgram_.get()) {
        float matrix[9];
        colourMatrix(batch.grey, batch.hue, matrix);
        glUniformMatrix3fv(program.extra, 1, GL_FALSE, matrix);
    }
    if (offscreen_.state == Offscreen::DrawingToTexture && batch.blend == blendAdd)
        // Light effects only brighten the picture behind them. So they must not increase the texture's alpha.
        // Otherwise, the texture would hide that picture when it is copied to the frame.
        glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
    else
        glBlendFunc(factor(batch.blend.source), factor(batch.blend.destination));
    // uploadedName() may bind other textures or none, so the texture is bound here in any case.
    glBindTexture(GL_TEXTURE_2D, batch.texture->uploadedName());
    // The corners are sent directly, not through a buffer in the graphics card's memory. They are few and change in
    // every frame, so filling a buffer would take longer than drawing.
    const GpuVertex& first = batch.corners.front();
    // These pointers lead directly into the batch, which must not change before glDrawElements()
    // has read it. No array buffer may be bound, or they would be taken as offsets in it.
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(GpuVertex), &first.x);
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(GpuVertex), &first.u);
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(GpuVertex), &first.r);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.triangles.size()), GL_UNSIGNED_SHORT, batch.triangles.data());
}

void Renderer::addPictureQuad(const Picture& picture, const Rect& source, const Rect& where, Colour colour)
{
    // `source` is measured in pixels from the top left of the picture's region, while `where` has
    // y upwards. For a texture 200 wide, a region at x 50 and a source at x 10 with width 40, left
    // is 60 / 200 = 0.3 and right is 0.5.
    const double width = picture.texture->width(), height = picture.texture->height();
    const double left = (picture.region.x + source.x) / width, right = left + source.width / width;
    const double top = (picture.region.y + source.y) / height, bottom = top + source.height / height;
    const std::array corners{
        vertex({where.x, where.y}, left, bottom, colour),
        vertex({where.right(), where.y}, right, bottom, colour),
        vertex({where.x, where.top()}, left, top, colour),
        vertex({where.right(), where.top()}, right, top, colour),
    };
    add(picture.texture, corners, twoTriangles);
}

void Renderer::picture(const Picture& picture, const Rect& where)
{
    addPictureQuad(picture, {0, 0, picture.region.width, picture.region.height}, where, {});
}

void Renderer::picture(const Picture& picture, const Rect& part, const Rect& where)
{
    addPictureQuad(picture, part, where, {});
}

void Renderer::nineSlice(const Picture& picture, const Rect& middle, const Rect& where)
{
    const double sourceX[] = {0, middle.x, middle.x + middle.width, picture.region.width};
    const double sourceY[] = {0, middle.y, middle.y + middle.height, picture.region.height}; // from the top
    // If the rectangle is smaller than the picture's borders, the borders shrink in proportion.
    const double bordersX = sourceX[3] - middle.width, bordersY = sourceY[3] - middle.height;
    // With two borders of 10 and a width of 15, the factor is 0.75: both borders become 7.5 wide,
    // the middle column has no width left, and the loop skips it.
    const double shrinkX = bordersX > where.width ? where.width / bordersX : 1;
    const double shrinkY = bordersY > where.height ? where.height / bordersY : 1;
    const double x[] = {
        where.x, where.x + sourceX[1] * shrinkX, where.right() - (sourceX[3] - sourceX[2]) * shrinkX, where.right()};
    // From top to bottom, like sourceY, so that row 0 is the upper row in both.
    const double y[] = {
        where.top(), where.top() - sourceY[1] * shrinkY, where.y + (sourceY[3] - sourceY[2]) * shrinkY, where.y};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (x[column + 1] > x[column] && y[row] > y[row + 1]) {
                const double sourceWidth = sourceX[column + 1] - sourceX[column];
                const double sourceHeight = sourceY[row + 1] - sourceY[row];
                addPictureQuad(picture, {sourceX[column], sourceY[row], sourceWidth, sourceHeight},
                    {x[column], y[row + 1], x[column + 1] - x[column], y[row] - y[row + 1]}, {});
            }
}

void Renderer::addColourQuad(const Vec2 (&corners)[4], Colour colour)
{
    // A plain colour is drawn with a white pixel of a texture, see Texture::hasWhite(). If the texture that was used
    // last has one, it is used again, because this saves a draw call.
    const bool lastHasWhite = !batches_.empty() && batches_.back().texture->hasWhite();
    // This is a copy of the pointer and not a reference, because add() may insert a batch and move
    // the one it came from.
    const std::shared_ptr<Texture> texture = lastHasWhite ? batches_.back().texture : white_->texture;
    // All four corners use the same spot, so the whole quad reads one place of the texture.
    const double spot = 2.0 / texture->width();
    const auto corner = [&](Vec2 position) { return vertex(position, spot, spot, colour); };
    add(texture, std::array{corner(corners[0]), corner(corners[1]), corner(corners[2]), corner(corners[3])},
        twoTriangles);
}

void Renderer::rectangle(const Rect& where, Colour colour)
{
    const double right = where.right(), top = where.top();
    addColourQuad({{where.x, where.y}, {right, where.y}, {where.x, top}, {right, top}}, colour);
}

void Renderer::line(Vec2 from, Vec2 to, double width, Colour colour)
{
    const Vec2 direction = to - from;
    const double length = direction.length();
    // Without a length there is no direction, and the next step would divide by zero.
    if (length == 0)
        return;
    // Half the width, at a right angle to the line. From (0, 0) to (10, 0) with width 4, it is (0,
    // 2), and the quad reaches from y -2 to 2.
    const Vec2 side{-direction.y / length * width / 2, direction.x / length * width / 2};
    addColourQuad({from - side, to - side, from + side, to + side}, colour);
}

void Renderer::mesh(const Picture* picture, std::span<const Vertex> corners, std::span<const std::uint16_t> triangles)
{
    // A mesh is added to one batch as a whole, so even an empty batch couldn't hold more corners
    // than this.
    if (corners.size() > maxCorners)
        throw std::length_error(base::format("a mesh has %d corners, but the maximum is %d", corners.size(), maxCorners));
    const Picture& source = picture ? *picture : *white_;
    const double width = source.texture->width(), height = source.texture->height();
    // The list is a member, so its memory is reused by the next mesh.
    corners_.clear();
    for (const Vertex& corner : corners) {
        // Without a picture, all corners use the middle of the first pixel of the white picture,
        // and their own source positions are ignored.
        const Vec2 at = picture ? corner.source : Vec2{0.5, 0.5};
        corners_.push_back(vertex(corner.position, (source.region.x + at.x) / width, (source.region.y + at.y) / height,
            corner.colour));
    }
    add(source.texture, corners_, triangles);
}

} // namespace engine
