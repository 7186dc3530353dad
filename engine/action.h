// What nodes do over time: node.run(sequence({moveBy(0.3, {100, 0}).ease(backOut), [this] { close(); }})).
//
// An Action is a plan: it can be kept, shared and run as often as one likes. Actions begin with
// the step after they were asked for. Time left over at the end of one passes to the next of its
// sequence. "By" actions add to whatever else moves the node; "to" actions do the same, measured
// from where the node stood when they began. Durations of 0 or less end on the next step.
#pragma once

#include "engine/geometry.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <type_traits>
#include <vector>

namespace engine {

class Node;
class Performance;

// Progress from 0 to 1 in, eased progress out; it may swing beyond both.
using Ease = std::function<double(double)>;

double sineIn(double t);
double sineOut(double t);
double sineInOut(double t);
double exponentialIn(double t);
double exponentialOut(double t);
double backIn(double t);
double backOut(double t);
double elasticIn(double t);
double elasticOut(double t);
Ease rateIn(double rate);    // t ^ rate
Ease rateOut(double rate);   // t ^ (1 / rate)

class Action {
public:
    Action() = default; // does nothing, and is over at once
    // A function stands for the action that calls it.
    template <class F, std::enable_if_t<std::is_invocable_v<F&> && !std::is_same_v<std::decay_t<F>, Action>, int> = 0>
    Action(F function) : Action(calling(std::function<void()>(std::move(function))))
    {
    }

    // The same with eased progress. Of a sequence or a group, every part is eased.
    Action ease(Ease ease) const;
    double duration() const; // endless ones last for ever: infinity

    // For new kinds of action: `begin` looks at the node and gives what is done at each
    // progress from 0 to 1; it is called with 1 last, unless the action is stopped.
    using Progress = std::function<void(Node&, double)>;
    static Action lasting(double seconds, std::function<Progress(Node&)> begin);

    class Plan;
    explicit Action(std::shared_ptr<const Plan> plan) : plan_(std::move(plan)) {}
    const std::shared_ptr<const Plan>& plan() const { return plan_; }

private:
    static Action calling(std::function<void()> function);
    std::shared_ptr<const Plan> plan_;
};

Action moveBy(double seconds, Vec2 distance);
Action moveTo(double seconds, Vec2 place);
Action jumpBy(double seconds, Vec2 distance, double height, int jumps = 1);
Action jumpTo(double seconds, Vec2 place, double height, int jumps = 1);
Action scaleTo(double seconds, double x, double y);
Action scaleTo(double seconds, double scale);
Action rotateBy(double seconds, double degrees); // clockwise
Action rotateTo(double seconds, double degrees); // the short way round
Action fadeTo(double seconds, double opacity); // 0 to 255
Action fadeIn(double seconds);
Action fadeOut(double seconds);
Action tintTo(double seconds, Colour colour);
Action blink(double seconds, int times);
// Calls `show` with numbers on the way from `from` to `to`.
Action progress(double seconds, double from, double to, std::function<void(double)> show);

Action delay(double seconds);
Action call(std::function<void()> function);
Action show();
Action hide();
Action removeSelf();
Action place(Vec2 at); // at once

Action sequence(std::vector<Action> actions);
Action together(std::vector<Action> actions); // over when the longest is
Action repeat(Action action, int times);
Action forever(Action action); // begins at most one new round a step, and keeps the time left over

} // namespace engine
