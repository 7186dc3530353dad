// Not in use: only the older opening (kaichangdonghua.h) plays it.
// The script of the older opening's battle: it makes the fighters speak, use their skills and fall.
#pragma once

#include "plotevent/base/ploteventbase.h"

class sdtBattle;

class xinshoudh : public plotEventBase {
public:
    void dispose() override;
    bool isGuide() const override { return false; }

private:
    Steps getStepList() override;
    enum Onwards { Next, Waits }; // Next: the next step follows by itself. Waits: it follows when a certain skill has ended or a fighter has died
    PlotStepRecord at(double delay, std::function<void()> act, Onwards onwards = Next) { return {.callFun = std::move(act), .type = DIRECT, .delayTime = delay, .doNext = onwards == Next}; }
    void ours(std::int64_t who, std::string_view text, double delay = 0, double seconds = 1.5);
    void theirs(std::int64_t who, std::string_view text, double delay = 0, double seconds = 1.5);
    void cast(int team, std::int64_t who, std::int64_t skill);
    // Calls `then` and starts the next step when the skill has ended.
    void whenFinished(std::int64_t skill, std::function<void()> then);
    void allFall();
    void jinglingShow();
    void chengjiu();
    void addSkip();
    sdtBattle& fight() const;

    Weak<Node> skip_;
};
