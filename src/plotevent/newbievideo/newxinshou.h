// Not in use: only the older opening (kaichangdonghua.h) plays it.
// The script of the older opening's battle: it makes the fighters speak, use their skills and fall.
#pragma once

#include "plotevent/base/ploteventbase.h"

class sdtBattle;

class xinshoudh : public plotEventBase {
public:
    void dispose() override;
    bool isTutorial() const override { return false; }

private:
    Steps getStepList() override;
    // Next: the script's next step follows at once. Waits: the script stays at this step until a certain skill has
    // ended or a certain fighter has died.
    enum AfterStep { Next, Waits };
    PlotStepRecord at(double delay, std::function<void()> act, AfterStep afterStep = Next)
    {
        return {.callFun = std::move(act), .type = DIRECT, .delayTime = delay, .doNext = afterStep == Next};
    }
    void heroSays(std::int64_t speaker, std::string_view text, double delay = 0, double seconds = 1.5);
    void enemySays(std::int64_t speaker, std::string_view text, double delay = 0, double seconds = 1.5);
    void cast(int team, std::int64_t speaker, std::int64_t skill);
    // Calls `then` and starts the next step when the skill has ended.
    void whenFinished(std::int64_t skill, std::function<void()> then);
    void allFall();
    void jinglingShow();
    void chengjiu();
    void addSkip();
    sdtBattle& fight() const;

    Weak<Node> skip_;
};
