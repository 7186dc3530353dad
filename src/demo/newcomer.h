// Simulates a player who is new to the game. The newcomer does only what the tutorials show, and between two tutorials
// follows the current task. In each step of the game loop, call tap() and tap the point that it returns. Like a real
// finger, the newcomer does not hit the exact middle of a button.
#pragma once

#include "common/ploteventfunc.h"
#include "plotevent/base/ploteventbase.h"
#include "scene/base/promptbox.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"

class Newcomer {
public:
    explicit Newcomer(double readingSeconds = 1.2) : readingSeconds_(readingSeconds) {}

    // What the newcomer does between two tutorials: nothing, return to the main city, or continue with the current
    // task.
    enum { Nothing, ReturnToCity, FollowTasks } betweenTutorials = FollowTasks;
    bool fightsManually = false;                                 // false: battles run automatically, without taps
    std::string lastTarget;                                      // name of the node that the last tap was meant for

    // Returns the point to tap now, or nothing. Waits until the target has been visible for the number of seconds that
    // the constructor was given, because players look before they tap.
    std::optional<Vec2> tap()
    {
        std::string name;
        const std::optional<Vec2> target = director().fading() ? std::nullopt : findTarget(name);
        visibleSeconds_ = target && name == targetName_ ? visibleSeconds_ + stepTime : 0;
        targetName_ = name;
        if (!target || visibleSeconds_ < readingSeconds_)
            return {};
        visibleSeconds_ = 0;
        lastTarget = name;
        // Players don't hit the exact middle, so each tap misses it by `missDistance` points, each time in another
        // direction: `turnPerTap` radians further around the middle.
        constexpr double missDistance = 14, turnPerTap = 2.4;
        const double angle = turnPerTap * static_cast<double>(++taps_);
        return *target + Vec2{std::cos(angle), std::sin(angle)} * missDistance;
    }

private:
    // Returns the first visible node with this name. A name that ends with "_" also finds nodes whose name begins with
    // it.
    static const Node* find(const Node& node, std::string_view name)
    {
        if (!node.visible() || node.name() == name || (name.ends_with('_') && node.name().starts_with(name)))
            return node.visible() ? &node : nullptr;
        for (const Ref<Node>& inner : node.children())
            if (const Node* found = find(*inner, name))
                return found;
        return nullptr;
    }
    static std::optional<Vec2> centreOf(const Node* node)
    {
        return node ? std::optional(node->centreInScreenSpace()) : std::nullopt;
    }

    std::optional<Vec2> findTarget(std::string& targetName) const
    {
        const Node* const screen = director().top();
        const guideMaskUI* const mask = plotEventFunc.getMaskUI();
        if (!screen)
            return {};
        if (find(*screen, "arrowNode")) {
            targetName = "line";
            return Vec2{640, 300};
        }
        if (mask && mask->locked()) {
            targetName = "hole";
            return mask->tapTarget();
        }
        if (betweenTutorials == Nothing)
            return {};
        if (const auto fight = dynamic_cast<BattleBase*>(BATTLE_SCENE.get());
            fight && !fightsManually && fight->getState() != GAME_STATE::OVER)
            setAutoFight(*fight, 3);
        if (const auto question = dynamic_cast<PromptBox*>(sceneFun.frontPanel())) {
            targetName = "question";
            return centreOf(find(*question, "ok"));
        }
        // Searches only the front-most window. If it has several of these buttons, the first in the list is tapped.
        const Node* const front = sceneFun.frontPanel();
        const Node& window = front && front->z() > 0 ? *front : *screen;
        std::vector<const char*> buttons{"Button_Settlement", "go_on", "ButtonGoMain"};
        if (betweenTutorials == FollowTasks)
            // "task_" finds the first task.
            buttons.insert(buttons.end(), {"Button_Go", "ButtonFinish", "ButtonGo", "task_"});
        for (const char* button : buttons)
            if (const Node* const found = find(window, button)) {
                targetName = found->name();
                return centreOf(found);
            }
        if (&window != screen || screen->name() != "mainScene") {
            constexpr double wholeScreen = 900;
            const Widget* const back = sceneFun.backButton();
            targetName = back ? back->name() : "anywhere";
            return back && back->width() < wholeScreen ? back->centreInScreenSpace() : Vec2{640, 240};
        }
        targetName = "place";
        return betweenTutorials == FollowTasks ? centreOf(find(*screen, targetName)) : std::nullopt;
    }

    double readingSeconds_, visibleSeconds_ = 0;
    int taps_ = 0;
    std::string targetName_;
};
