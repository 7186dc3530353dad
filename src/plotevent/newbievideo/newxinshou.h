// Not in use: only the older opening (kaichangdonghua.h) plays it.
// xinshoudh directs the demo fight of the older opening: who speaks, who casts what and who falls.
#pragma once

#include "plotevent/base/ploteventbase.h"

class sdtBattle;

class xinshoudh : public plotEventBase {
public:
    void dispose() override;
    bool isGuide() const override { return false; }

private:
    Steps getStepList() override;
    enum Onwards { Next, Waits }; // by itself, or when a skill or a death says so
    PlotStepRecord at(double delay, std::function<void()> act, Onwards onwards = Next) { return {.callFun = std::move(act), .type = DIRECT, .delayTime = delay, .doNext = onwards == Next}; }
    void ours(std::int64_t who, std::string_view text, double delay = 0, double seconds = 1.5);
    void theirs(std::int64_t who, std::string_view text, double delay = 0, double seconds = 1.5);
    void cast(int team, std::int64_t who, std::int64_t skill);
    void whenFinished(std::int64_t skill, std::function<void()> then); // and on to the next step
    void allFall();
    void jinglingShow();
    void chengjiu();
    void addSkip();
    sdtBattle& fight() const;

    Weak<Node> skip_;
};
