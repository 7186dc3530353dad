// Simulates a player who is new to the game. The newcomer does only what the guides show, and between two guides
// follows the current task. In each step, call tap() and tap the point that it returns. Like a real finger, the
// newcomer does not hit the exact middle of a button.
#pragma once

#include "common/ploteventfunc.h"
#include "plotevent/base/ploteventbase.h"
#include "scene/base/promptbox.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"

class Newcomer {
public:
    explicit Newcomer(double looks = 1.2) : readingSeconds_(looks) {}

    // What the newcomer does between two guides: nothing, return to the main city, or continue with the current task.
    enum { Nothing, ReturnToCity, FollowTasks } betweenGuides = FollowTasks;
    bool fightsManually = false;                                 // false: battles run automatically, without taps
    std::string lastTarget;                                      // name of the node that the last tap was meant for

    // Returns the point to tap now, or nothing. Waits until the target has been visible for `looks` seconds, because
    // players look before they tap.
    std::optional<Vec2> tap()
    {
        std::string what;
        const std::optional<Vec2> place = director().fading() ? std::nullopt : findTarget(what);
        visibleSeconds_ = place && what == targetName_ ? visibleSeconds_ + stepTime : 0;
        targetName_ = what;
        if (!place || visibleSeconds_ < readingSeconds_)
            return {};
        visibleSeconds_ = 0;
        lastTarget = what;
        // The tap is `errs` points away from the target. Its direction from there turns by `turns` radians with each
        // tap.
        constexpr double errs = 14, turns = 2.4;
        const double side = turns * static_cast<double>(++taps_);
        return *place + Vec2{std::cos(side), std::sin(side)} * errs;
    }

private:
    // Returns the first visible node with this name. A name that ends with "_" also finds nodes whose name begins with
    // it.
    static const Node* find(const Node& here, std::string_view name)
    {
        if (!here.visible() || here.name() == name || (name.ends_with('_') && here.name().starts_with(name)))
            return here.visible() ? &here : nullptr;
        for (const Ref<Node>& one : here.children())
            if (const Node* found = find(*one, name))
                return found;
        return nullptr;
    }
    static std::optional<Vec2> on(const Node* node) { return node ? std::optional(node->centreInScreenSpace()) : std::nullopt; }

    std::optional<Vec2> findTarget(std::string& what) const
    {
        const Node* const screen = director().top();
        const guideMaskUI* const mask = plotEventFunc.getMaskUI();
        if (!screen)
            return {};
        if (find(*screen, "arrowNode")) {
            what = "line";
            return Vec2{640, 300};
        }
        if (mask && mask->locked()) {
            what = "hole";
            return mask->tapTarget();
        }
        if (betweenGuides == Nothing)
            return {};
        if (const auto fight = dynamic_cast<BattleBase*>(BATTLE_SCENE.get()); fight && !fightsManually && fight->getState() != GAME_STATE::OVER)
            setAutoFight(*fight, 3);
        if (const auto question = dynamic_cast<PromptBox*>(sceneFun.frontPanel())) {
            what = "question";
            return on(find(*question, "ok"));
        }
        // Searches only the front-most window. If it has several of these buttons, the first in the list is tapped.
        const Node* const front = sceneFun.frontPanel();
        const Node& here = front && front->z() > 0 ? *front : *screen;
        std::vector<const char*> ways{"Button_Settlement", "go_on", "ButtonGoMain"};
        if (betweenGuides == FollowTasks)
            ways.insert(ways.end(), {"Button_Go", "ButtonFinish", "ButtonGo", "task_"}); // "task_" finds the first task
        for (const char* way : ways)
            if (const Node* const found = find(here, way)) {
                what = found->name();
                return on(found);
            }
        if (&here != screen || screen->name() != "mainScene") {
            constexpr double everywhere = 900;
            const Widget* const back = sceneFun.backButton();
            what = back ? back->name() : "anywhere";
            return back && back->width() < everywhere ? back->centreInScreenSpace() : Vec2{640, 240};
        }
        what = "place";
        return betweenGuides == FollowTasks ? on(find(*screen, what)) : std::nullopt;
    }

    double readingSeconds_, visibleSeconds_ = 0;
    int taps_ = 0;
    std::string targetName_;
};
