// Actions change a node over time: node.run(sequence({moveBy(0.3, {100, 0}).ease(backOut), [this] { close(); }})).
//
// An Action is only a description: it can be stored, shared and run any number of times. It starts in the game step
// (1/30 s) after the call to Node::run(). If an action of a sequence ends in the middle of a step, the next action gets
// the rest of the step's time. Several moves can run on one node at the same time: their distances add up. moveTo() and
// jumpTo() compute the distance to the target when they start, so the node misses the target if something else moves it
// meanwhile. An action with a duration of 0 or less ends in its first step.
#pragma once

#include "engine/geometry.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <type_traits>
#include <vector>

namespace engine {

class Node;

// Defines how the speed of an action changes, for example so that it starts or ends slowly. The function receives the
// share of the time that has passed (0 to 1), and returns the progress of the action. This may be below 0 or above 1 on
// the way.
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
Ease powerIn(double rate);    // t ^ rate
Ease powerOut(double rate);   // t ^ (1 / rate)

class Action {
public:
    Action() = default; // does nothing and ends at once
    // Converts a function to an action that calls it.
    template <class F, std::enable_if_t<std::is_invocable_v<F&> && !std::is_same_v<std::decay_t<F>, Action>, int> = 0>
    Action(F function) : Action(fromFunction(std::function<void()>(std::move(function))))
    {
    }

    // Returns the same action, but its progress follows the curve `ease`. For sequence() and together(), the curve
    // applies to each of their actions separately.
    Action ease(Ease ease) const;
    double duration() const; // in seconds; infinity for forever()

    // Creates a custom action. When the action starts, `begin` receives the node and returns a function. This function
    // is then called in each game step with the progress (0 to 1). The last call is with 1, unless the action is
    // stopped early.
    using Progress = std::function<void(Node&, double)>;
    static Action custom(double seconds, std::function<Progress(Node&)> begin);

    class Plan;
    explicit Action(std::shared_ptr<const Plan> plan) : plan_(std::move(plan)) {}
    const std::shared_ptr<const Plan>& plan() const { return plan_; }

private:
    static Action fromFunction(std::function<void()> function);
    std::shared_ptr<const Plan> plan_;
};

Action moveBy(double seconds, Vec2 distance);
Action moveTo(double seconds, Vec2 target);
Action jumpBy(double seconds, Vec2 distance, double height, int jumps = 1);
Action jumpTo(double seconds, Vec2 target, double height, int jumps = 1);
Action scaleTo(double seconds, double x, double y);
Action scaleTo(double seconds, double scale);
Action rotateBy(double seconds, double degrees); // clockwise
Action rotateTo(double seconds, double degrees); // takes the shorter direction
Action fadeTo(double seconds, double opacity); // 0 to 255
Action fadeIn(double seconds);
Action fadeOut(double seconds);
Action tintTo(double seconds, Colour colour);
Action blink(double seconds, int times);
// Calls `show` in each game step with a value that changes from `from` to `to`.
Action animateValue(double seconds, double from, double to, std::function<void(double)> show);

Action delay(double seconds);
Action call(std::function<void()> function);
Action show();
Action hide();
Action removeSelf();
Action placeAt(Vec2 position); // moves the node there immediately

Action sequence(std::vector<Action> actions);
Action together(std::vector<Action> actions); // ends when the longest action has ended
Action repeat(Action action, int times);
// Repeats an action endlessly, but starts it at most once in each game step. If the action ends in the middle of a
// step, the rest of the time is added to the next round.
Action forever(Action action);

} // namespace engine
