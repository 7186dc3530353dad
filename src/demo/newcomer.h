// Somebody new to the game, who does only what the guides show, and between them what his task leads to.
// Whoever plays him lets a step go by, and taps where he says, which is a little beside what he means.
#pragma once

#include "common/ploteventfunc.h"
#include "plotevent/base/ploteventbase.h"
#include "scene/base/promptbox.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"

class Newcomer {
public:
    explicit Newcomer(double looks = 1.2) : looks_(looks) {}

    enum { Nothing, GoesHome, GoesOn } between = GoesOn; // guides: into the city, or on with his task
    bool fights = false;                                 // himself; else each fight plays itself
    std::string at;                                      // what his last tap was for

    // As somebody does who looks first.
    std::optional<Vec2> tap()
    {
        std::string what;
        const std::optional<Vec2> place = director().fading() ? std::nullopt : wants(what);
        seen_ = place && what == sees_ ? seen_ + stepTime : 0;
        sees_ = what;
        if (!place || seen_ < looks_)
            return {};
        seen_ = 0;
        at = what;
        constexpr double errs = 14, turns = 2.4; // as a finger does, each time to another side
        const double side = turns * static_cast<double>(++taps_);
        return *place + Vec2{std::cos(side), std::sin(side)} * errs;
    }

private:
    // By its name, or one that begins like this.
    static const Node* find(const Node& here, std::string_view name)
    {
        if (!here.visible() || here.name() == name || (name.ends_with('_') && here.name().starts_with(name)))
            return here.visible() ? &here : nullptr;
        for (const Ref<Node>& one : here.children())
            if (const Node* found = find(*one, name))
                return found;
        return nullptr;
    }
    static std::optional<Vec2> on(const Node* node) { return node ? std::optional(node->centreOnScreen()) : std::nullopt; }

    std::optional<Vec2> wants(std::string& what) const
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
            return mask->wanted();
        }
        if (between == Nothing)
            return {};
        if (const auto fight = dynamic_cast<BattleBase*>(BATTLE_SCENE.get()); fight && !fights && fight->getState() != GAME_STATE::OVER)
            fightByItself(*fight, 3);
        if (const auto question = dynamic_cast<PromptBox*>(sceneFun.front())) {
            what = "question";
            return on(find(*question, "ok"));
        }
        // Whatever lies in front goes first, and of that what leads furthest.
        const Node* const front = sceneFun.front();
        const Node& here = front && front->z() > 0 ? *front : *screen;
        std::vector<const char*> ways{"Button_Settlement", "go_on", "ButtonGoMain"};
        if (between == GoesOn)
            ways.insert(ways.end(), {"Button_Go", "ButtonFinish", "ButtonGo", "task_"}); // the first of these
        for (const char* way : ways)
            if (const Node* const found = find(here, way)) {
                what = found->name();
                return on(found);
            }
        if (&here != screen || screen->name() != "mainScene") {
            constexpr double everywhere = 900;
            const Widget* const back = sceneFun.wayBack();
            what = back ? back->name() : "anywhere";
            return back && back->width() < everywhere ? back->centreOnScreen() : Vec2{640, 240};
        }
        what = "place";
        return between == GoesOn ? on(find(*screen, what)) : std::nullopt;
    }

    double looks_, seen_ = 0;
    int taps_ = 0;
    std::string sees_;
};
