/*
 * Checks what the engine draws by building small scenes, drawing them and comparing single pixels
 * with calculated colours. A typical test adds nodes to the fixture's scene, calls draw() and
 * reads the result with colourAt(), whose coordinates start at the lower left corner and whose
 * colours have the form 0xRRGGBB. Tests of timing, background loading, input and window events
 * also let the director or the window take some steps, because timers, finished loads and queued
 * events take effect there. Search paths and the window are shared by the tests, so a test that
 * changes the paths or the window's size sets them back at its end.
 */
#include "engine/sprite.h"
#include "pixels.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/log.h"
#include "base/random.h"
#include "engine/controls.h"
#include "engine/files.h"
#include "engine/skeleton.h"

#include <filesystem>
#include <set>
#include <thread>

#include <GLES2/gl2.h>
#include <SDL2/SDL_events.h>
#include <SDL2/SDL_timer.h>
#include <SDL2/SDL_version.h>
#include <SDL2/SDL_video.h>
#include <unistd.h>

using namespace engine;

namespace {

// Fills four bytes per pixel in the order red, green, blue, alpha, which is why the loop advances
// by 4. If the width or height is 0, there are no pixels and the loop does not run. Callers that
// give only three parts rely on the default alpha being opaque.
Image filledImage(int width, int height, Colour colour)
{
    Image image(width, height);
    for (std::size_t at = 0; at < image.pixels.size(); at += 4) {
        const std::uint8_t parts[] = {colour.r, colour.g, colour.b, colour.a};
        std::copy(parts, parts + 4, image.pixels.begin() + static_cast<std::ptrdiff_t>(at));
    }
    return image;
}

// Adds a plain rectangle whose lower left corner is at x and y in the parent's coordinates. A
// negative z puts it behind the parent. After the return only the tree holds the layer, so the
// reference is valid only as long as the layer stays in it.
ColourLayer& layer(Node& parent, const Rect& area, Colour colour, double z = 0)
{
    auto layer = make<ColourLayer>(colour, Size{area.width, area.height});
    layer->setPosition(area.x, area.y);
    return parent.add(layer, z);
}

// New systems replace SDL 2 by a layer above SDL 3, which crashes if a program sends text events. The patch versions of
// this layer begin at 50.
bool canSendTextEvents()
{
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch < 50;
}

} // namespace

TEST_F(PixelTest, NodesAreDrawnInOrderWithOpacityAndTint)
{
    ColourLayer& red = layer(*scene, {100, 100, 200, 200}, {255, 0, 0});
    layer(red, {50, 0, 50, 50}, {0, 255, 0}, -1); // drawn behind its parent
    layer(red, {100, 0, 50, 50}, {255, 255, 255});
    layer(*scene, {100, 250, 50, 50}, {0, 0, 255}).setGlobalZ(-1);
    draw();
    // The green child covers x from 150 to 200 and the blue layer y from 250 to 300, so each
    // overlaps the red layer at a tested point. Red at both points shows that the negative orders
    // have an effect.
    EXPECT_EQ(colourAt(160, 110), 0xff0000u);
    EXPECT_EQ(colourAt(210, 110), 0xffffffu);
    EXPECT_EQ(colourAt(110, 260), 0xff0000u);
    EXPECT_EQ(colourAt(50, 50), 0u);
    EXPECT_EQ(image.pixels[3], 255); // the background is opaque black, not transparent
    // 127.5 is half of 255, and the children inherit it. Red over black gives 128, and white over
    // that gives 128 + 64 = 192 = 0xc0. The tint lowers the green of the white child to 128, and
    // half of this is 64 = 0x40.
    red.setOpacity(127.5);
    red.setTint({255, 128, 255});
    draw();
    EXPECT_EQ(colourAt(210, 110) >> 16, 0xc0u); // half transparent white over half transparent red
    EXPECT_EQ((colourAt(210, 110) >> 8) & 255, 0x40u);
    // The red layer itself stays half transparent and tinted. It only stops handing this on, so
    // its white child is opaque again and hides it.
    red.setPassesOpacity(false);
    red.setPassesTint(false);
    draw();
    EXPECT_EQ(colourAt(210, 110), 0xffffffu);
}

TEST_F(PixelTest, SkeletonsAndScenesFadeAsAWhole)
{
    // The process id keeps test programs that run at the same time from using the same folder.
    const std::string folder = std::filesystem::temp_directory_path() / ("fade-" + std::to_string(::getpid()));
    base::writeFile(folder + "/spine/doll.json", R"({"bones": [{"name": "root"}], "slots": [
        {"name": "under", "bone": "root", "picture": "green.png"}, {"name": "over", "bone": "root", "picture": "red.png"},
        {"name": "light", "bone": "root", "picture": "green.png", "x": 100, "blend": "add"}]})");
    screen::writePng(filledImage(50, 50, {0, 255, 0}), folder + "/green.png");
    screen::writePng(filledImage(50, 50, {255, 0, 0}), folder + "/red.png");
    files::setSearchPaths({folder});
    layer(*scene, {0, 0, 1280, 960}, {0, 0, 255});
    Skeleton& doll = scene->create<Skeleton>("doll");
    doll.setPosition(300, 300);
    // 51 is a fifth of 255, so the red picture adds 51 = 0x33 and the background keeps 204 = 0xcc
    // of its blue. If each picture faded on its own, the green one below would leave about 41 in
    // the green part.
    doll.setOpacity(51);
    draw();
    EXPECT_EQ(colourAt(300, 300), 0x3300ccu); // the green picture does not shine through the red one in front of it
    EXPECT_EQ(colourAt(400, 300), 0x0033ffu); // the slot with the blend "add" is added to the blue background
    EXPECT_EQ(colourAt(200, 300), 0x0000ffu);
    // Draws several skeletons at once: some are partly or completely outside the window, and one is larger than the
    // window.
    for (const Vec2 place : {Vec2{0, 600}, {5000, 600}, {1280, 800}, {700, 960}}) {
        // Pictures are centred on their position: the one at x = 1280 reaches back to 1255, so the
        // edge of the window cuts it. The clone at x = 5000 is completely outside.
        Node& other = scene->add(doll.clone());
        other.setPosition(place);
    }
    Node& giant = scene->add(doll.clone());
    // The red picture becomes 5000 wide and covers the whole window with a fifth of its colour.
    // Over the first skeleton, red becomes 51 + 0.8 * 51 = 92 = 0x5c and blue 0.8 * 204 = 163 =
    // 0xa3. The slot with the blend "add" moves 10000 to the right, out of the window.
    giant.setScale(100);
    draw();
    EXPECT_EQ(colourAt(300, 300), 0x5c00a3u); // the first skeleton, covered by the half transparent giant one
    EXPECT_EQ(colourAt(2, 600), 0x5c00a3u);
    EXPECT_EQ(colourAt(1277, 800), 0x5c00a3u);
    EXPECT_EQ(colourAt(700, 957), 0x5c00a3u);
    // This point lies between the red picture of the clone at x = 700, which ends at 725, and its
    // added slot, which begins at 775. Only the giant covers the background here.
    EXPECT_EQ(colourAt(760, 957), 0x3300ccu);
    EXPECT_EQ(colourAt(100, 600) >> 8, 0x3329u); // the slot with the blend "add", covered by the giant skeleton
    giant.remove();
    // The change of scenes takes one second, so after seven steps the old scene is still visible
    // and partly faded.
    director().replace(make<Scene>(), 1);
    for (int steps = 0; steps < 7; ++steps)
        director().step();
    const double left = director().visibleScenes().front().opacity;
    draw();
    // The old scene must fade as one finished picture. At an opacity of 0.5, the blue part would
    // be 204 / 2 = 102. If the background and the skeleton faded separately, it would be about
    // 115.
    EXPECT_NEAR(colourAt(300, 300) & 255, 0xcc * left, 2);
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST_F(PixelTest, AnimationsCanShowTransparentSlots)
{
    const std::string folder = std::filesystem::temp_directory_path() / ("unseen-" + std::to_string(::getpid()));
    // The slot starts with an alpha of 00. Both key frames have the same opaque green, once
    // without and once with an alpha part, so the expected colour does not depend on the exact
    // time of the animation.
    base::writeFile(folder + "/spine/lamp.json",
        R"({"bones": [{"name": "root"}], "slots": [{"name": "light", "bone": "root", "picture": "white.png", "colour": "ffffff00"}],
        "animations": {"on": {"duration": 1, "slots": {"light": {"colour": [[0, "#00ff00"], [1, "00ff00ff"]]}}}}})");
    screen::writePng(filledImage(50, 50, {255, 255, 255}), folder + "/white.png");
    files::setSearchPaths({folder});
    Skeleton& lamp = scene->create<Skeleton>("lamp");
    lamp.setPosition(300, 300);
    draw();
    EXPECT_EQ(colourAt(300, 300), 0u);
    lamp.play("on", true);
    // The animation changes the slot in a step of the director, not in play(), so the test takes
    // one step before it draws again.
    director().step();
    draw();
    EXPECT_EQ(colourAt(300, 300), 0x00ff00u);
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST_F(PixelTest, ClippingCanBeRotatedNestedAndInverted)
{
    ClipNode& outer = scene->create<ClipNode>();
    outer.setSize(200, 200);
    outer.setPosition(500, 500);
    outer.setAnchor(0.5, 0.5);
    outer.setRotation(45);
    // The layer is much larger than the clip node, so the clipping alone decides which pixels are
    // white. The corners of the rotated square are 100 * 1.41 = 141 away from its centre: 130
    // above the centre is inside, while 90 to the right and 90 up is outside.
    layer(outer, {-500, -500, 2000, 2000}, {255, 255, 255});
    draw();
    EXPECT_EQ(colourAt(500, 630), 0xffffffu); // the upper corner of the rotated square
    EXPECT_EQ(colourAt(590, 590), 0u);        // the square's upper right corner before the rotation

    // The last argument inverts the clipping, so children show only outside of the circle. Its
    // centre (100, 100) is the middle of the outer square, at (500, 500) in the window. At a
    // distance of 60 the green layer shows, and at 150 the outer node still cuts it off.
    ClipNode& hole = outer.add(make<ClipNode>(PolygonNode::circle({100, 100}, 40), 0, true));
    layer(hole, {0, 0, 200, 200}, {0, 255, 0});
    draw();
    EXPECT_EQ(colourAt(500, 500), 0xffffffu);
    EXPECT_EQ(colourAt(500, 560), 0x00ff00u);
    EXPECT_EQ(colourAt(500, 650), 0u);

    Image half = filledImage(100, 100, {255, 255, 255});
    // Makes the upper half transparent.
    std::fill(half.pixels.begin(), half.pixels.begin() + 50 * 100 * 4, std::uint8_t{0});
    // Here the picture's alpha is the shape: pixels must exceed the threshold 0.04 to let the
    // children through. The first rows of an image are its upper ones, so only the lower half,
    // below y = 500, shows blue.
    ClipNode& byPicture = scene->add(make<ClipNode>(make<Sprite>(pictures().make(half)), 0.04));
    byPicture.setPosition(1000, 500);
    layer(byPicture, {-50, -50, 100, 100}, {0, 0, 255});
    draw();
    EXPECT_EQ(colourAt(1000, 470), 0x0000ffu);
    EXPECT_EQ(colourAt(1000, 530), 0u);
}

TEST_F(PixelTest, CombinedDrawCallsKeepTheDrawingOrder)
{
    // The sprites below use these pictures in turn, so neighbours in the drawing order have
    // different textures. Joining the draw calls of one texture is then right only if no
    // overlapping sprite of another texture comes between them.
    std::vector<Ref<Picture>> largePictures; // pictures so large that each gets its own texture
    for (int kind = 0; kind < 4; ++kind)
        largePictures.push_back(pictures().make(filledImage(601, 601, {255, 255, 255})));
    base::Random random;
    const auto wholeNumber = [&random](double from, double to) { return std::floor(random.between(from, to)); };
    std::vector<std::pair<Rect, unsigned>> drawn;
    for (unsigned at = 1; at <= 400; ++at) {
        // The side is even and the corner is whole, so the centre and all edges lie on whole
        // pixels. The largest side is 118 and the largest corner (1149, 829), so each square ends
        // inside the window, at 1267 and 947 at most.
        const double side = 2 * wholeNumber(10, 60);
        const Rect box{wholeNumber(0, 1150), wholeNumber(0, 830), side, side};
        // The largest product is 400 * 40503 = 16201200, which is less than 0xffffff. Each sprite
        // therefore has its own colour, and none is black like the background.
        const unsigned colour = at * 40503 % 0xffffff;
        Node* parent = scene.get();
        if (at % 3 == 0) { // every third sprite is larger, but its parent clips it to the same square
            parent = &scene->create<ClipNode>();
            parent->setSize(side, side);
            parent->setAnchor(0.5, 0.5);
            parent->setPosition(box.centre());
            // Turning a square by 90 degrees around its centre does not change its outline. The
            // expected area stays the same, while the clipping has to handle rotated and unrotated
            // nodes.
            parent->setRotation(at % 2 * 90);
        }
        Sprite& sprite = parent->create<Sprite>(largePictures[at % largePictures.size()]);
        sprite.setTint(Colour::hex(colour));
        sprite.setSize(side, side);
        sprite.setScale(parent == scene.get() ? 1 : 1.5);
        sprite.setPosition(parent == scene.get() ? box.centre() : Vec2{side / 2, side / 2});
        drawn.emplace_back(box, colour);
    }
    draw();
    // The points are the centres of pixels. As all edges lie on whole pixels, no point is on an
    // edge, where rounding could decide the result.
    for (double y = 5.5; y < 960; y += 10)
        for (double x = 5.5; x < 1280; x += 10) {
            // Searches from the last sprite to the first, because the sprite drawn last is the
            // visible one. A point outside of all squares must have the colour 0 of the
            // background.
            const auto top = std::find_if(drawn.rbegin(), drawn.rend(),
                [&](const auto& entry) { return entry.first.contains({x, y}); });
            ASSERT_EQ(colourAt(x, y), top == drawn.rend() ? 0 : top->second) << x << ", " << y;
        }
}

TEST_F(PixelTest, GreyCanBeUndoneAndCombinedWithTint)
{
    Sprite& parent = scene->add(make<Sprite>(pictures().make(filledImage(100, 100, {255, 0, 0}))));
    parent.setPosition(200, 200);
    Sprite& below = parent.add(make<Sprite>(pictures().make(filledImage(20, 20, {0, 0, 255}))));
    below.setPosition(50, 50);
    // This makes the child grey but not the parent itself. Blue counts only 11.4 % for the
    // brightness: 0.114 * 255 = 29 = 0x1d.
    parent.setDescendantsGrey(true);
    draw();
    EXPECT_EQ(colourAt(160, 160), 0xff0000u);
    EXPECT_EQ(colourAt(200, 200), 0x1d1d1du);
    parent.setDescendantsGrey(false);
    parent.setGrey(true);
    // Grey comes before the tint: red becomes 0.299 * 255 = 76 = 0x4c in all three parts, and then
    // the tint removes the green. In the other order, the result would be a plain 0x4c4c4c. The
    // child is no longer grey, and the tint leaves its blue as it is.
    parent.setTint({255, 0, 255});
    draw();
    EXPECT_EQ(colourAt(160, 160), 0x4c004cu);
    EXPECT_EQ(colourAt(200, 200), 0x0000ffu);
}

TEST_F(PixelTest, NineSlicesKeepTheirBorders)
{
    Image framed = filledImage(30, 30, {255, 0, 0});
    for (int y = 10; y < 20; ++y)
        for (int x = 10; x < 20; ++x)
            framed.pixels[static_cast<std::size_t>(y * 30 + x) * 4 + 1] = 255;
    Sprite& sprite = scene->add(make<Sprite>(pictures().make(framed)));
    sprite.setPosition(300, 300);
    // Only the middle rectangle is stretched. The sprite begins at x = 200, so its left border
    // must end at 210, and x = 220 is yellow. If the whole picture were stretched, the border
    // would be about 67 wide and x = 220 would be red.
    sprite.setStretch(Rect{10, 10, 10, 10});
    sprite.setSize(200, 100);
    draw();
    EXPECT_EQ(colourAt(205, 300), 0xff0000u);
    EXPECT_EQ(colourAt(220, 300), 0xffff00u);
    EXPECT_EQ(colourAt(388, 345), 0xff0000u);
}

TEST_F(PixelTest, ProgressSpritesShowASectorOfTheirPicture)
{
    ProgressSprite& cooldown = scene->create<ProgressSprite>();
    cooldown.setPicture(pictures().make(filledImage(100, 100, {255, 255, 255})));
    cooldown.setPosition(400, 400);
    cooldown.setPercent(37.5); // three eighths of a circle: clockwise from the top to the lower right corner
    draw();
    // The sector ends at 135 degrees, measured clockwise from the top. The four points are at
    // about 45, 117, 166 and 315 degrees, so only the first two are inside.
    EXPECT_EQ(colourAt(440, 440), 0xffffffu);
    EXPECT_EQ(colourAt(440, 380), 0xffffffu);
    EXPECT_EQ(colourAt(410, 360), 0u);
    EXPECT_EQ(colourAt(360, 440), 0u);
    // The action goes from 100 to 0 in 0.1 seconds. A step is a thirtieth of a second, a third of
    // this time, so 66.7 is left. The earlier value of 37.5 plays no part.
    cooldown.run(progressTo(cooldown, 0.1, 100, 0));
    director().step();
    EXPECT_NEAR(cooldown.percent(), 66.7, 0.1);
}

TEST_F(PixelTest, PicturesLoadInTheBackgroundAndMissingOnesAreLogged)
{
    base::LogCapture log;
    Sprite& sprite = scene->create<Sprite>();
    std::string order;
    // The next request for the same sprite replaces this one, so its callback must not run, even
    // though the load was already requested.
    sprite.setPictureAsync("no/such.png", true, [&] { order += "never"; });
    sprite.setPictureAsync("images/nor/this.png", true, [&] { order += "missing"; });
    Ref<Sprite> gone = make<Sprite>();
    gone->setPictureAsync("no/such.png", true, [&] { order += "gone"; });
    // The sprite is destroyed while its request is open. Its callback must then be dropped, not
    // called for a sprite that no longer exists.
    gone.reset();
    // First the background work has to end, then a step delivers the results on this thread. A
    // missing file counts as a result, too: its callback runs, and the sprite gets the same
    // picture that get() returns for the longer path.
    director().waitForWorkers();
    director().step();
    EXPECT_EQ(order, "missing");
    EXPECT_TRUE(log.contains("nor/this.png"));
    EXPECT_EQ(pictures().get("res/images/nor/this.png"), sprite.picture());
}

namespace {

// Counts how often this object is copied or destroyed by another thread than the one that has created it. This must
// never happen to callbacks: they can contain handles, whose reference counts are not protected by locks.
struct ThreadChecker {
    std::thread::id creator = std::this_thread::get_id();
    int* violations;
    explicit ThreadChecker(int* counter) : violations(counter) {}
    // The copy keeps the creator of the original instead of taking the current thread. Otherwise a
    // copy made on a worker thread would count that thread as its own, and its destruction there
    // would go unnoticed.
    ThreadChecker(const ThreadChecker& other) : creator(other.creator), violations(other.violations) { check(); }
    ~ThreadChecker() { check(); }
    void check() const { *violations += std::this_thread::get_id() != creator; }
};

} // namespace

TEST_F(PixelTest, CallbacksAreCopiedAndDestroyedOnlyOnTheirThread)
{
    base::LogCapture log;
    int violations = 0, calls = 0;
    // Each callback contains a copy of this object, so copying or destroying the callback also
    // runs check(). The callbacks have to be gone before `violations` goes out of scope, because
    // the copies write to it through a pointer.
    const ThreadChecker handle(&violations);
    for (int round = 0; round < 2; ++round) { // in the second round, the missing files are already known
        pictures().loadAsync("not/here.png", [handle, &calls](const Ref<Picture>&) { ++calls; });
        Skeleton::loadAsync("not/here", [handle, &calls](const Ref<Skeleton>&) { ++calls; });
        window().run(2); // two steps are enough, because run() waits for background loading before each step
    }
    // Two rounds with two requests each. The callbacks must also run for missing files, whether
    // these are new or already known.
    EXPECT_EQ(calls, 4);
    EXPECT_EQ(violations, 0);
}

TEST_F(PixelTest, ANodeCanBeDrawnIntoAPicture)
{
    Node& group = scene->create<Node>();
    group.setPosition(700, 100);
    layer(group, {0, 0, 10, 10}, {255, 0, 0});
    // The position of the group has no effect on the picture: its origin becomes the lower left
    // corner. The sprite covers 100 to 120 in both directions, so the red square is at 100 to 110
    // and the rest is transparent.
    const Ref<Picture> picture = screen::pictureOf(group, {20, 20});
    Sprite& copy = scene->add(make<Sprite>(picture));
    copy.setPosition(110, 110);
    draw();
    EXPECT_EQ(colourAt(105, 105), 0xff0000u);
    EXPECT_EQ(colourAt(115, 115), 0u);

    // A node that is wider than the window and clips its children can be drawn into a picture, too. The window must
    // keep its size.
    ClipNode& wide = scene->create<ClipNode>();
    wide.setSize(1500, 20);
    layer(wide, {1300, 0, 500, 20}, {0, 255, 0});
    const Ref<Picture> strip = screen::pictureOf(wide, {1600, 20});
    EXPECT_EQ(screen::capture().width, 1280);
    wide.remove();
    // The sprite is centred on x = 0 and reaches from -800 to 800, so a column of the picture
    // appears 800 further left. The green begins at 1300 - 800 = 500 and ends at 1500 - 800 = 700,
    // where the clip node cuts it.
    scene->add(make<Sprite>(strip)).setPosition(0, 500); // only the right half of the picture is inside the window
    draw();
    EXPECT_EQ(colourAt(490, 500), 0u);
    EXPECT_EQ(colourAt(510, 500), 0x00ff00u);
    EXPECT_EQ(colourAt(710, 500), 0u);
}

TEST_F(PixelTest, TextureSpaceOfReleasedPicturesIsReused)
{
    const Ref<Picture> firstPicture = pictures().make(filledImage(20, 20, {255, 0, 0}));
    // The set holds the textures themselves, so none is freed while the test counts. Otherwise a
    // new texture could get the address of an old one and would not be counted.
    std::set<std::shared_ptr<Texture>> textures;
    // Each picture is released at the end of its statement. Without reuse, 60 pictures at sixteen
    // per texture would need four textures.
    for (int count = 0; count < 60; ++count)
        textures.insert(pictures().make(filledImage(500, 500, {0, 0, 255}))->texture);
    EXPECT_LE(textures.size(), 2u); // one texture has room for sixteen of these pictures
    // The space in these textures must also be reused if the pictures have many sizes and some of them are kept.
    std::vector<Ref<Picture>> keptPictures;
    for (int round = 0; round < 20; ++round) {
        // Of the 100 pictures in a round, those with the numbers 0, 20, 40, 60 and 80 are kept.
        // The others are released together when this vector ends, which leaves gaps of many sizes
        // between the kept ones.
        std::vector<Ref<Picture>> released;
        for (int count = 0; count < 100; ++count) {
            const Ref<Picture> picture = pictures().make(filledImage(20 + (count * 37 + round) % 300,
                20 + count * 53 % 300, {0, 0, 255}));
            textures.insert(picture->texture);
            (count % 20 == 0 ? keptPictures : released).push_back(picture);
        }
    }
    EXPECT_LE(textures.size(), 3u);
    // The first picture was held all the time, so none of the later pictures may have overwritten
    // its pixels.
    scene->add(make<Sprite>(firstPicture)).setPosition(100, 100);
    draw();
    EXPECT_EQ(colourAt(100, 100), 0xff0000u);
}

TEST_F(PixelTest, PicturesOfAnAtlasCanBeLoadedAgainAfterRelease)
{
    const std::string folder = std::filesystem::temp_directory_path() / ("atlas-" + std::to_string(::getpid()));
    Image both = filledImage(20, 10, {255, 0, 0});
    // The image has 20 columns. In columns 10 to 19, exchanging the red and blue bytes turns red
    // into blue.
    for (std::size_t at = 0; at < both.pixels.size(); at += 4)
        if (at / 4 % 20 >= 10)
            std::swap(both.pixels[at], both.pixels[at + 2]);
    // The frame of "out.png" would end at column 15 + 10 = 25, but the image is only 20 wide. Such
    // a frame must count as missing and be logged.
    base::writeFile(folder + "/ui.json",
        R"({"picture": "all.png", "frames": {"images/blue.png": [10, 0, 10, 10], "out.png": [15, 0, 10, 10]}})");
    ASSERT_TRUE(screen::writePng(both, folder + "/all.png"));
    files::setSearchPaths({folder});
    pictures().addAtlas("ui.json");
    Sprite& sprite = scene->create<Sprite>("blue.png");
    sprite.setPosition(100, 100);
    draw();
    EXPECT_EQ(colourAt(96, 100), 0x0000ffu);
    // The sprite has to let go of the picture first, since releaseUnused() keeps pictures that are
    // in use. The next request uses a longer name for the same frame and must load the atlas
    // picture again.
    sprite.setPicture("");
    pictures().releaseUnused();
    sprite.setPicture("res/images/blue.png");
    draw();
    EXPECT_EQ(colourAt(96, 100), 0x0000ffu);
    EXPECT_TRUE(pictures().has("blue.png"));
    base::LogCapture log;
    EXPECT_TRUE(pictures().get("out.png")->missing);
    EXPECT_TRUE(log.contains("out.png"));
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST_F(PixelTest, PicturesKnowTheirSizeBeforeTheirPixelsAreLoaded)
{
    const std::string folder = std::filesystem::temp_directory_path() / ("files-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    files::setSearchPaths({folder});
    base::LogCapture log;
    double y = 0;
    for (const bool broken : {false, true})
        for (const int width : {40, 1000}) {
            const std::string name = std::to_string(width) + (broken ? "-broken.png" : ".png");
            const std::string path = folder + "/" + name;
            ASSERT_TRUE(screen::writePng(filledImage(width, 40, {255, 0, 0}), path));
            if (broken)
                base::writeFile(path, base::readFile(path)->substr(0, 60));
            Sprite& sprite = scene->create<Sprite>(name);
            sprite.setPosition(640, y += 100);
            EXPECT_EQ(sprite.size().width, width) << name;
        }
    draw();
    // The sprites are 100 apart from bottom to top, the two intact ones first. The broken ones
    // have the right size but draw nothing.
    for (const auto& [height, colour] : {std::pair(100, 0xff0000u), {200, 0xff0000u}, {300, 0u}, {400, 0u}})
        EXPECT_EQ(colourAt(640, height), colour) << height;
    EXPECT_TRUE(log.contains("40-broken.png") && log.contains("1000-broken.png"));
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST_F(PixelTest, TheGameKeepsItsPaceWhileALargePictureLoads)
{
    const std::string folder = std::filesystem::temp_directory_path() / ("pace-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    ASSERT_TRUE(screen::writePng(filledImage(2000, 900, {255, 0, 0}), folder + "/landscape.png"));
    files::setSearchPaths({folder});
    director().after(0.1, [&] { scene->create<Sprite>("landscape.png").setPosition(640, 480); });
    director().after(0.5, [] { director().end(); });
    const std::uint64_t steps = director().steps();
    const double start = base::clock::monotonic();
    window().run();
    // 0.5 seconds are 15 steps of a thirtieth of a second. The check of the real time below makes
    // sure that these steps were not simply run through without waiting.
    EXPECT_NEAR(double(director().steps() - steps), 15, 1);
    EXPECT_GT(base::clock::monotonic() - start, 0.4);
    // Takes what the loop itself has drawn last. Another draw() could hide that the picture was
    // not ready in time.
    image = screen::capture();
    EXPECT_EQ(colourAt(640, 480), 0xff0000u);
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST_F(PixelTest, AMinimizedWindowIsNotDrawn)
{
    struct FrameCounter : Node {
        int frames = 0;
        void draw(Canvas&) override { ++frames; }
    };
    const auto send = [](SDL_WindowEventID type) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<Uint8>(type);
        SDL_PushEvent(&event);
    };
    const auto counter = make<FrameCounter>();
    scene->add(counter);
    // Starts at -1, so the test also fails if the timer below never runs. Timers have to continue
    // while the window is minimized, or it would not be restored.
    int framesWhileMinimized = -1;
    send(SDL_WINDOWEVENT_MINIMIZED);
    director().after(0.3, [&] {
        framesWhileMinimized = counter->frames;
        send(SDL_WINDOWEVENT_RESTORED);
    });
    director().after(0.6, [] { director().end(); });
    window().run();
    EXPECT_EQ(framesWhileMinimized, 0);
    EXPECT_GT(counter->frames, 0);
}

TEST_F(PixelTest, TextFieldsShowWhatAnInputMethodComposes)
{
    if (!canSendTextEvents())
        GTEST_SKIP() << "this version of SDL crashes if a program sends text events";
    const auto compose = [](const char* text, bool isLong = false) {
        SDL_Event event{};
        // The text of the normal event is an array of 32 bytes, too short for the 38 letters used
        // below. The long event has a pointer instead, and its receiver frees the text with
        // SDL_free(), so it must come from SDL_strdup().
        event.type = isLong ? SDL_TEXTEDITING_EXT : SDL_TEXTEDITING;
        if (isLong)
            event.editExt.text = SDL_strdup(text);
        else
            SDL_strlcpy(event.edit.text, text, sizeof event.edit.text);
        SDL_PushEvent(&event);
        window().run(1);
    };
    TextField& field = scene->create<TextField>("名字", 40);
    field.setSize(400, 60);
    field.setPosition(300, 300);
    field.setColour({0, 255, 0});
    const Label& shown = dynamic_cast<const Label&>(*field.children().front());
    const auto underlined = [&] {
        draw();
        // The field reaches from (100, 270) to (500, 330). This point near its lower left corner
        // is where the underline of the first letters lies, so it depends on the font size and the
        // field's position.
        return colourAt(106, 279) == 0x00ff00;
    };
    std::string events;
    // Writes one letter per event, chosen by the event's number. The order of the letters must
    // therefore match the order of the enumeration.
    field.onEvent([&](TextField::Event event) { events += "ocide"[static_cast<int>(event)]; });
    field.open();
    window().run(1); // closes the field of an earlier test, which cancels all unfinished text
    compose("ni hao");
    EXPECT_EQ(shown.text(), "ni hao");
    EXPECT_EQ(field.text(), "");
    EXPECT_TRUE(underlined());
    SDL_Event finished{};
    finished.type = SDL_TEXTINPUT;
    SDL_strlcpy(finished.text.text, "你好", sizeof finished.text.text);
    SDL_PushEvent(&finished);
    // An input method ends with the finished text and an empty composition. Both events are
    // handled in the same step, and the finished text must not get lost.
    compose("");
    EXPECT_EQ(shown.text(), "你好");
    EXPECT_EQ(field.text(), "你好");
    EXPECT_FALSE(underlined());

    // The unfinished text appears at the cursor, not at the end. It is no part of text() until it
    // is finished, and an empty composition removes it again.
    director().sendKey(Key::Home, true);
    compose("ni");
    EXPECT_EQ(field.textWithComposition(), "ni你好");
    EXPECT_TRUE(underlined());
    compose("");
    director().sendKey(Key::End, true);

    compose("wo xiang qu bei jing kan kan da du hui", true);
    EXPECT_EQ(shown.text(), "你好wo xiang qu bei jing kan kan da du hui");
    // Closing the field by code drops the unfinished text. The tap at the end of this test closes
    // it, too, but there the text is kept, so that a button can send all that the player sees.
    field.close();
    EXPECT_EQ(shown.text(), "你好");
    EXPECT_EQ(events, "oic");

    field.open();
    compose("ma");
    // The player taps outside of the field, for example on a button that sends the text.
    director().sendPointer(Director::Pointer::Down, {900, 600});
    window().run(1);
    EXPECT_FALSE(field.isOpen());
    EXPECT_EQ(field.text(), "你好ma");
}

TEST_F(PixelTest, KeysDoNotOvertakeTheTextOfAnInputMethod)
{
    if (!canSendTextEvents())
        GTEST_SKIP() << "this version of SDL crashes if a program sends text events";
    const auto press = [](SDL_Keycode code) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = code;
        SDL_PushEvent(&event);
    };
    const auto type = [](const char* text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        SDL_strlcpy(event.text.text, text, sizeof event.text.text);
        SDL_PushEvent(&event);
    };
    TextField& field = scene->create<TextField>();
    std::string sent;
    field.onEvent([&](TextField::Event event) {
        if (event == TextField::Event::Enter)
            sent = field.text();
    });
    field.open();
    window().run(1);
    // Backspace comes before the key of the letter b, so it must act before the text "b": "a" is
    // deleted, then "b" is written. No letter key stands between Enter and its text, so there the
    // text has to go first.
    press(SDLK_a);
    type("a");
    press(SDLK_BACKSPACE);
    press(SDLK_b);
    type("b");
    // The player has finished the word "你好" in an input method, and has then pressed Enter. SDL reports the key first.
    press(SDLK_RETURN);
    type("你好");
    window().run(1);
    EXPECT_EQ(sent, "b你好");

    field.open();
    // Both arrow keys have to wait for the text behind them. It is added at the end, "b你好吗", and
    // only then does the cursor move two characters left. The next text then lands between 你 and
    // 好.
    press(SDLK_LEFT);
    press(SDLK_LEFT);
    type("吗");
    window().run(1);
    type("们");
    window().run(1);
    EXPECT_EQ(field.text(), "b你们好吗");
}

TEST_F(PixelTest, ALetterSelectsTheTextOnlyWithCtrl)
{
    if (!canSendTextEvents())
        GTEST_SKIP() << "this version of SDL crashes if a program sends text events";
    TextField& field = scene->create<TextField>();
    field.setText("你好");
    field.open();
    window().run(1);
    const auto pressWithCtrl = [](const char* typedText) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = SDLK_a;
        event.key.keysym.mod = KMOD_LCTRL;
        SDL_PushEvent(&event);
        event = {};
        event.type = SDL_TEXTINPUT;
        SDL_strlcpy(event.text.text, typedText, sizeof event.text.text);
        // Without typed text, this is a real Ctrl+A, which selects everything. If text follows the
        // key, Ctrl is no longer held, and the letter must be written although the key event still
        // names Ctrl.
        if (*typedText)
            SDL_PushEvent(&event);
        window().run(1);
    };
    pressWithCtrl("a"); // SDL has missed the release of Ctrl
    EXPECT_EQ(field.text(), "你好a");
    pressWithCtrl("");
    // The typed character replaces the selected text. Without a selection, the result would be
    // "你好a早".
    director().sendText("早");
    window().run(1);
    EXPECT_EQ(field.text(), "早");
}

TEST_F(PixelTest, AWideWindowShowsBarsBesideThePicture)
{
    layer(*scene, {0, 0, 1280, 960}, {0, 0, 255});
    const auto button = make<Widget>();
    button->setSize({40, 40});
    button->setPosition(1200, 900);
    int taps = 0;
    button->onTap([&] { ++taps; });
    scene->add(button);
    layer(*scene, {1240, 0, 40, 40}, {255, 0, 0});

    SDL_Window* sdlWindow = SDL_GL_GetCurrentWindow();
    SDL_SetWindowSize(sdlWindow, 1280, 480);
    window().run(1);
    draw();
    // The picture keeps its ratio of 4 to 3, so at a height of 480 it is 640 wide. This leaves
    // bars of (1280 - 640) / 2 = 320 on each side, which the captured image does not contain.
    EXPECT_EQ(image.width, 640);
    const auto windowPixel = [](int x, int y) {
        // Starts with values other than 0, so that a failed read is not taken for a black bar.
        std::uint8_t pixel[4] = {9, 9, 9, 9};
        glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    };
    EXPECT_EQ(windowPixel(300, 240), 0) << "nothing is drawn beside the picture";
    EXPECT_EQ(windowPixel(330, 240), 0x0000ff);
    // Window pixel (950, 10) is ((950 - 320) * 2, 10 * 2) = (1260, 20) in the scene, inside the
    // red square. The picture ends at 320 + 640 = 960, so x = 970 is in the right bar.
    EXPECT_EQ(windowPixel(950, 10), 0xff0000);
    EXPECT_EQ(windowPixel(970, 10), 0);
    for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        // Turns the button's position into window pixels: half the scale, moved by the left bar.
        // SDL counts y from the top, so it is subtracted from the height: (920, 30).
        event.button.x = 320 + 1200 / 2;
        event.button.y = 480 - 900 / 2;
        SDL_PushEvent(&event);
        window().run(1);
    }
    EXPECT_EQ(taps, 1);
    SDL_SetWindowSize(sdlWindow, 1280, 960);
    window().run(1);
}
