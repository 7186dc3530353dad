/*
 * Checks how layouts in JSON become trees of nodes and how these follow a new size. The tests
 * build a tree from a text or a file, find nodes by name and compare their positions and sizes
 * with values calculated by hand. After setSize(), relayout() has to run before the children are
 * checked. Layout files are cached and the director keeps its scene, so the tests that use them
 * clear both at the end.
 */
#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/layout.h"
#include "engine/scroll.h"
#include "tests/temporaryfolder.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Builds the nodes directly from the text, so the tests that use it need no layout file. The
// caller has to keep the returned root as long as it uses references to nodes inside it.
Ref<Widget> layoutFromText(std::string_view text) { return makeLayout(base::readJson(text, "test"), "test"); }

} // namespace

TEST(LayoutTest, RowsAndGridsOnlyPlaceTheirChildren)
{
    const auto root = layoutFromText(R"({"size": [400, 300], "children": {
        "line": {"type": "row", "at": ["50%", 250], "gap": 10, "children": {
            "Star_%d": {"type": "image", "count": 2, "size": [40, 40]}, "End": {"size": [60, 20]}}},
        "props": {"type": "grid", "at": [10, "100%-10"], "align": "left", "valign": "top", "columns": 2, "gap": [10, 20], "children": {
            "Prop_%d": {"count": 3, "size": [50, 30], "children": {"Text": {"text": "%d/3"}}}}},
        "Dot_%d": {"type": "image", "count": 3, "first": 0, "columns": 2, "at": [100, 100], "step": [20, -30], "size": [8, 8]}
    }})");
    const auto place = [&](const char* name) { return child(*root, name).position(); };
    // Three nodes from the row, three from the grid and three dots. The row and the grid do not
    // become nodes themselves, so their children belong directly to the root.
    EXPECT_EQ(root->children().size(), 9u);
    // The row is 40 + 10 + 40 + 10 + 60 = 160 wide and centred on x = 200, so it begins at 120.
    // The centre of the first star is 20 further right.
    EXPECT_EQ(place("Star_1"), Vec2(200 - 80 + 20, 250));
    // The position of a box is its lower left corner, that of an image its centre.
    EXPECT_EQ(place("End"), Vec2(200 + 20, 240));
    // The grid begins at the top left, at (10, 290). The second box is 50 + 10 further right, and
    // its lower edge is at 290 - 30 = 260. The third begins the next row: 260 - 20 - 30 = 210.
    EXPECT_EQ(place("Prop_2"), Vec2(70, 260));
    EXPECT_EQ(place("Prop_3"), Vec2(10, 210));
    // The dots are numbered from 0, so with two columns number 2 is the first in the second row.
    EXPECT_EQ(place("Dot_2"), Vec2(100, 70));
    EXPECT_EQ(child<Label>(child(*root, "Prop_3"), "Text").text(), "3/3");
}

TEST(LayoutTest, GroupsStayWhereTheyAreWhenTheirParentGrows)
{
    const auto root = layoutFromText(R"({"size": [400, 300], "children": {
        "fixed": {"type": "row", "at": [330, 96], "gap": 10, "children": {"Star_%d": {"type": "image", "count": 2, "size": [40, 40]}}},
        "bars": {"type": "row", "at": ["50%", 20], "gap": 0, "children": {
            "Half": {"size": ["50%", 20]}, "Rest": {"type": "image", "size": ["25%", 20]}}}}})");
    root->setSize(800, 300);
    root->relayout();
    // The fixed row is 90 wide and stays centred on 330: it begins at 285, and the first star's
    // centre is at 305.
    EXPECT_EQ(child(*root, "Star_1").position(), Vec2(305, 96));
    // Both parts of the other row grow with the root, to 400 and 200. Together they are 600 wide
    // around the new middle 400, so they begin at 100, and the centre of the image is at 100 + 400
    // + 100 = 600.
    EXPECT_EQ(child(*root, "Half").boundingBox().x, 100);
    EXPECT_EQ(child(*root, "Half").width(), 400);
    EXPECT_EQ(child(*root, "Rest").x(), 600);
}

TEST(LayoutTest, NamingAChildAgainChangesIt)
{
    const auto root = layoutFromText(R"({"size": [400, 300], "children": {
        "Star_%d": {"type": "image", "count": 3, "at": [10, 10], "step": [20, 0], "size": [8, 8]},
        "buttons": {"type": "row", "at": [200, 50], "children": {"Button_%d": {"count": 2, "size": [50, 30]}, "End": {"text": "%"}}},
        "Star_2": {"opacity": 100}, "Star_3": {"at": [90, 90]}, "Button_2": {"size": [70, 30]}, "End": {"text": "终"},
        "Star_4": {"type": "image"}, "ground": {"below": true}, "shine": {"below": "Star_%d"}}})");
    std::string names;
    for (const Ref<Node>& child : root->children())
        names += child->name() + " ";
    // Changed children keep their places, and new ones come last. `below` moves a new node to the
    // back: with true behind all children, with a name pattern behind the first node of that
    // group.
    EXPECT_EQ(names, "ground shine Star_1 Star_2 Star_3 Button_1 Button_2 End Star_4 ");
    EXPECT_EQ(child(*root, "Star_2").position(), Vec2(30, 10));
    EXPECT_EQ(child(*root, "Star_2").opacity(), 100);
    EXPECT_EQ(child(*root, "Star_1").opacity(), 255);
    EXPECT_EQ(child(*root, "Star_3").position(), Vec2(90, 90));
    EXPECT_EQ(child(*root, "Button_2").width(), 70);
    EXPECT_EQ(child<Label>(*root, "End").text(), "终");
}

TEST(LayoutTest, LayoutsFollowTheSizeOfTheirRoot)
{
    const auto root = layoutFromText(R"({"size": [1280, "100%"], "children": {
        "top": {"at": [0, "100%-60"], "size": ["100%", 60], "children": {"middle": {"type": "image", "size": ["50%", 20]}}},
        "dialog": {"size": [600, 540], "anchor": [0.5, 0.5], "at": ["50%", "50%"], "needs": true},
        "corner": {"type": "image", "size": [60, 60], "at": ["100%-100", 50], "hangs": 720},
        "text": {"text": "一二三四五六七八九十", "font": 20, "size": ["10%", 0]},
        "scroll": {"type": "scroll", "size": [200, "100%-220"], "inner": [200, 900], "children": {"first": {"at": [0, "100%-50"], "size": [200, 50]}}}
    }})");
    auto& scroll = child<ScrollView>(*root, "scroll");
    EXPECT_EQ(child(scroll, "first").y(), 850);
    // 500 is the height of the view, 720 - 220. The inner part is 900 high, so at a position of
    // -400 its upper edge meets that of the view, which means that it is scrolled to the top.
    EXPECT_EQ(scroll.inner().y(), 500 - 900);
    // With a width of 128, the ten characters of about 20 each need two lines. At half the width,
    // only three fit into a line, so four lines are needed.
    const double oldHeight = child(*root, "text").height();
    root->setSize(640, 600);
    root->relayout();
    EXPECT_EQ(child(*root, "top").y(), 540);
    EXPECT_EQ(child(child(*root, "top"), "middle").position(), Vec2(320, 30));
    EXPECT_EQ(child(child(*root, "top"), "middle").width(), 320);
    EXPECT_EQ(child(*root, "dialog").fitScale(), 1); // the dialog just fits, so it is not made smaller
    EXPECT_GT(child(*root, "text").height(), oldHeight * 1.5); // the text has become narrower, so it needs more lines
    EXPECT_EQ(scroll.inner().y(), 380 - 900);             // still scrolled to the top
    EXPECT_EQ(child(scroll, "first").y(), 850);
    root->setSize(1280, 576);
    root->relayout();
    // The layout is now 576 high instead of 720, so the distances of `corner` to the edges shrink to 80 %.
    EXPECT_EQ(child(*root, "corner").position(), Vec2(1280 - 80, 40));
    // The dialog asks for a height of 600, as it just fitted at this height before. At 576 it
    // shrinks to 576 / 600 = 96 %, which makes it 518.4 high.
    EXPECT_NEAR(child(*root, "dialog").boundingBox().height, 540 * 576 / 600.0, 1e-6);
}

TEST(LayoutTest, AFaultyNodeLeavesTheOthersIntact)
{
    const auto root = layoutFromText(R"({"children": {
        "bad_%s": {"count": 2}, "odd": {"type": "teapot"}, "none": 5, "short": {"at": 7, "size": "x", "stretch": [1], "anchor": []},
        "digits": {"type": "digits", "first": "", "text": "12"}, "Text": {"text": "好"}}})");
    EXPECT_EQ(child<Label>(*root, "Text").text(), "好");
    // A node of an unknown type is still created, so code that looks for it by name finds it.
    EXPECT_TRUE(root->find("odd"));
    const auto missing = loadLayout("ui_nowhere/n_nothing.csb");
    EXPECT_EQ(missing->layout(), "layout/ui_nowhere/n_nothing.json");
    EXPECT_EQ(missing->children().size(), 1u); // a box with the name of the missing layout
}

// Animations that a layout file defines (`moves`) continue when code stops the node's own actions. Copies of the node
// have them, too.
TEST(LayoutTest, MovesOfTheLayoutContinueWhenActionsAreStopped)
{
    const auto scene = make<Scene>();
    const auto root = layoutFromText(
        R"({"children": {"light": {"at": [5, 5], "moves": {"seconds": 1, "shift": [[0, 0], [0, 8], [0, 0]], "opacity": [200, 100]}}}})");
    Node& light = child(*root, "light");
    scene->add(root);
    Node& copy = scene->add(root->clone());
    director().replace(scene);
    director().step();
    light.run(moveBy(10, {100, 0}));
    int calls = 0;
    light.after(0.1, [&] { ++calls; });
    // Stops the movement to the right and the timer before either has taken a step. So x stays at
    // 5 and `calls` at 0, while the moves of the layout go on.
    light.stopActionsAndTimers();
    for (int step = 0; step < 15; ++step)
        director().step();
    EXPECT_EQ(light.x(), 5);
    // After about half a second, the shift is at its middle value 8, so y is 5 + 8 = 13. The
    // opacity of the copy is halfway between 200 and 100.
    EXPECT_NEAR(light.y(), 13, 0.2);
    EXPECT_NEAR(child(copy, "light").opacity(), 150, 5);
    for (int step = 0; step < 15; ++step)
        director().step();
    EXPECT_NEAR(light.y(), 5, 0.2);
    EXPECT_EQ(calls, 0);
    // The moves of the layout do not count as actions. Code that waits until a node has no more
    // actions would otherwise wait forever.
    EXPECT_FALSE(light.hasActions());
    director().clear();
}

TEST(LayoutTest, FilesAreReadAgainAfterTheCacheWasCleared)
{
    const std::string folder = temporaryFolder("layouts");
    files::setSearchPaths({folder});
    // Writes the file with the new text, then reads the layout in both ways and joins the two
    // texts. "oldold" after writing "new" shows that both ways use the cache, and "newnew" shows
    // that both read the file again.
    const auto textsAfterWriting = [&](const char* newText) {
        base::writeFile(folder + "layout/row.json",
            base::format(R"({"children": {"Text": {"text": "%s"}}})", newText));
        return child<Label>(*copyLayout("row"), "Text").text() + child<Label>(*loadLayout("row"), "Text").text();
    };
    EXPECT_EQ(textsAfterWriting("old"), "oldold");
    EXPECT_EQ(textsAfterWriting("new"), "oldold");
    clearLayoutCache();
    EXPECT_EQ(textsAfterWriting("new"), "newnew");
    // Removes the layout of the deleted folder from the cache, so that a later test does not get
    // it under the same name.
    clearLayoutCache();
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}
