// Drags and swipes all lists and pages on the screen like a finger, and checks that they move and that nothing is
// tapped.
#pragma once

#include "tests/src/buttons.h"

#include "engine/scroll.h"
#include "scene/common/notice.h"

// Checks each list at most twice: with few rows, and with more rows than are visible. Many lines of tests/deeds.txt open
// the same screens.
class Drags {
public:
    explicit Drags(std::function<void()> step) : step_(std::move(step)) {}

    // Checks all lists and pages on the current screen that a finger can reach. Afterwards, they are scrolled to the
    // same places as before.
    void checkNewLists()
    {
        std::vector<Ref<ScrollView>> views; // keeps them alive, because a list can be removed while another is dragged
        for (Node* const node : visibleNodesFrontToBack(*director().top()))
            if (const auto view = dynamic_cast<ScrollView*>(node))
                views.emplace_back(view);
        for (const Ref<ScrollView>& view : views) {
            const auto pages = dynamic_cast<PageView*>(view.get());
            if (!view->running() || (pages && pages->pages().size() < 2) || places(*view).empty())
                continue;
            // A list with only a few rows also moves a little, and then moves back.
            const bool isLarge = hiddenPart(*view).x > 0 || hiddenPart(*view).y > 0;
            if ((!isLarge && view->direction() == ScrollView::Direction::None)
                || !checked_.emplace(view->path(), isLarge).second)
                continue;
            SCOPED_TRACE(view->path());
            wait(); // for pages that still slide in or out
            pages ? checkPages(*pages) : checkRows(*view);
        }
    }

    // Moves a finger from `place` by `distance`, and lifts it.
    void swipe(Vec2 place, Vec2 distance)
    {
        press(place, distance);
        release(place + distance);
    }

private:
    static constexpr double dragLength = 60;

    static Vec2 hiddenPart(const ScrollView& view)
    {
        return {view.inner().width() - view.width(), view.inner().height() - view.height()};
    }

    // Returns places inside of the view where a finger reaches it: the middle of the view, and the middle of one widget
    // of each name, such as a row, a picture and a button.
    static std::vector<Vec2> places(ScrollView& view)
    {
        const std::vector<Node*> nodes = visibleNodesFrontToBack(*director().top());
        std::map<std::string, Vec2> byName;
        for (const Node* const node : nodes) {
            const Vec2 place = node->centreInScreenSpace();
            if (isSameOrInside(*node, view) && isTouchable(*node) && view.hitTest(place)
                && screen::visibleBand().contains(place) && receivesTouch(view, place, nodes))
                byName.emplace(withoutDigits(node->name()), place);
        }
        std::vector<Vec2> all;
        for (const auto& [name, place] : byName)
            all.push_back(place);
        return all;
    }
    static std::string withoutDigits(std::string text)
    {
        std::erase_if(text, [](char character) { return character >= '0' && character <= '9'; });
        return text;
    }
    // Returns the texts outside of the view, without numbers, because countdowns change them, and without announcements.
    static std::set<std::string> textsBeside(const ScrollView& view)
    {
        std::set<std::string> texts;
        firstVisible(director().top(), [&](const Node& node) {
            if (!isSameOrInside(node, view) && !(gNotice.strip() && isSameOrInside(node, *gNotice.strip())))
                texts.insert(withoutDigits(labelText(node)));
            return false;
        });
        return texts;
    }

    // Puts a finger on `place`, and moves it by `distance`.
    void press(Vec2 place, Vec2 distance)
    {
        constexpr int moves = 6;
        director().sendPointer(Director::Pointer::Down, place);
        step_();
        for (int move = 1; move <= moves; ++move, step_())
            director().sendPointer(Director::Pointer::Move, place + distance * (static_cast<double>(move) / moves));
    }
    // Lifts the finger, and waits until pages have turned and boxes have opened.
    void release(Vec2 place)
    {
        director().sendPointer(Director::Pointer::Up, place);
        wait();
    }
    void wait()
    {
        for (int steps = 15; steps > 0; --steps)
            step_();
    }
    static void expectNoTap(const ScrollView& view, const Scene* screen, const std::set<std::string>& before)
    {
        EXPECT_EQ(director().top(), screen) << "a drag has opened another screen";
        std::string added;
        for (const std::string& text : textsBeside(view))
            if (!before.contains(text))
                added += text + "\n";
        EXPECT_EQ(added, "") << "a drag has changed the screen like a tap";
    }

    void checkRows(ScrollView& view)
    {
        const Scene* const screen = director().top();
        const Vec2 start = view.inner().position(), hidden = hiddenPart(view);
        const bool isHorizontal = view.direction() == ScrollView::Direction::Horizontal || hidden.x > hidden.y;
        // Drags towards the end that is farther away, because the content hardly moves beyond its ends.
        const double part = isHorizontal ? -start.x - hidden.x / 2 : -start.y - hidden.y / 2;
        const double length = part > 0 ? dragLength : -dragLength;
        const Vec2 distance = isHorizontal ? Vec2{length, 0} : Vec2{0, length};
        for (const Vec2 place : places(view)) {
            SCOPED_TRACE(format("a drag from %d,%d", static_cast<int>(place.x), static_cast<int>(place.y)));
            const std::set<std::string> before = textsBeside(view);
            press(place, distance);
            EXPECT_GT((view.inner().position() - start).length(), 5) << "the list does not scroll here";
            release(place + distance);
            // Scrolls back before the texts are compared, because some lists show a text while there are more rows.
            view.stop();
            view.inner().setPosition(start);
            step_();
            expectNoTap(view, screen, before);
            if (director().top() != screen)
                return;
        }
    }

    // Turns pages in both directions, and returns to the first shown page.
    void checkPages(PageView& view)
    {
        const Scene* const screen = director().top();
        const std::set<std::string> before = textsBeside(view);
        for (const int direction : {1, -1}) {
            int turned = 0;
            for (; turned < 3 && canTurn(view, direction); ++turned)
                turn(view, direction);
            for (; turned > 0; --turned)
                turn(view, -direction);
        }
        expectNoTap(view, screen, before);
    }
    static bool canTurn(const PageView& view, int direction)
    {
        return direction > 0 ? view.current() + 1 < view.pages().size() : view.current() > 0;
    }
    void turn(PageView& view, int direction)
    {
        const std::vector<Vec2> all = places(view);
        if (all.empty())
            return;
        const Node* const shown = view.pages()[view.current()].get();
        swipe(all[static_cast<std::size_t>(++turns_) % all.size()], {-direction * dragLength * 2, 0});
        EXPECT_NE(view.pages()[view.current()].get(), shown) << "a swipe does not turn the page";
    }

    std::function<void()> step_;
    std::set<std::pair<std::string, bool>> checked_; // paths of lists, and whether they had more rows than are visible
    int turns_ = 0;
};
