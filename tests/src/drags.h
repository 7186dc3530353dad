// Drags and swipes all lists and pages on the screen like a finger, and checks that they move and that nothing is
// tapped.
#pragma once

#include "tests/src/buttons.h"

#include "engine/scroll.h"
#include "scene/common/notice.h"

// Checks each list only once, on the first screen that shows it, because many tests open the same screens.
class Drags {
public:
    explicit Drags(std::function<void()> step) : step_(std::move(step)) {}

    // Checks all lists and pages on the current screen that a finger can reach. Afterwards, they are scrolled to the
    // same places as before.
    void checkNewLists()
    {
        for (Node* const node : visibleNodesFrontToBack(*director().top())) {
            const Ref<ScrollView> view = dynamic_cast<ScrollView*>(node);
            if (!view || !isLargerThanView(*view) || places(*view).empty() || !checked_.insert(view->path()).second)
                continue;
            SCOPED_TRACE(view->path());
            if (const auto pages = dynamic_cast<PageView*>(view.get()))
                checkPages(*pages);
            else
                checkRows(*view);
        }
    }

    // Moves a finger from `place` by `distance`. If `isFast` is false, the finger rests before it is lifted, so that the
    // content does not continue to move.
    void drag(Vec2 place, Vec2 distance, bool isFast)
    {
        constexpr int moves = 6;
        director().sendPointer(Director::Pointer::Down, place);
        step_();
        for (int move = 1; move <= moves; ++move, step_())
            director().sendPointer(Director::Pointer::Move, place + distance * (static_cast<double>(move) / moves));
        for (int rest = isFast ? 0 : 6; rest > 0; --rest)
            step_();
        director().sendPointer(Director::Pointer::Up, place + distance);
        for (int wait = 15; wait > 0; --wait)
            step_();
    }

private:
    static constexpr double dragLength = 60;

    static Vec2 hiddenPart(const ScrollView& view)
    {
        return {view.inner().width() - view.width(), view.inner().height() - view.height()};
    }
    static bool isLargerThanView(const ScrollView& view)
    {
        return hiddenPart(view).x > dragLength || hiddenPart(view).y > dragLength;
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

    void expectNoTap(const ScrollView& view, const Scene* screen, const std::set<std::string>& before)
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
        const Vec2 start = view.inner().position();
        const bool isAcross = hiddenPart(view).x > hiddenPart(view).y;
        // Drags towards the end that is farther away, because the content hardly moves beyond its ends.
        const double y = -start.y > hiddenPart(view).y / 2 ? 1 : -1, x = -start.x > hiddenPart(view).x / 2 ? 1 : -1;
        const Vec2 distance = isAcross ? Vec2{x * dragLength, 0} : Vec2{0, y * dragLength};
        for (const Vec2 place : places(view)) {
            const std::set<std::string> before = textsBeside(view);
            drag(place, distance, false);
            const Node* const touched = touchableWidgetAt(*director().top(), place + distance);
            SCOPED_TRACE("dragged at " + std::to_string(place.x) + "," + std::to_string(place.y) + ": "
                + (touched ? touched->path() : ""));
            EXPECT_GT((view.inner().position() - start).length(), dragLength / 3) << "the list does not scroll here";
            expectNoTap(view, screen, before);
            if (director().top() != screen)
                return;
            view.stop();
            view.inner().setPosition(start);
            step_();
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
        drag(all[static_cast<std::size_t>(++turns_) % all.size()], {-direction * dragLength * 2, 0}, true);
        EXPECT_NE(view.pages()[view.current()].get(), shown) << "a swipe does not turn the page";
    }

    std::function<void()> step_;
    std::set<std::string> checked_;
    int turns_ = 0;
};
