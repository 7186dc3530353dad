/*
 * Animates nodes by splitting an action in two: an immutable Plan, which copies of an Action can
 * share, and an ActionRun, which begin() creates to hold the state of one execution. Whoever runs
 * an action calls advance() with the time of a step and gets back either stillRunning or the time
 * that was not used. Sequences and repeats pass that rest on to their next part, so chains keep
 * exact time whatever the step length. Timed actions share TimedPlan: a start function reads the
 * node when the action begins and returns a Progress, which then receives the eased fraction in
 * every step.
 */
#include "engine/action.h"

#include "engine/node.h"
#include "engine/node_action.h"

#include <algorithm>
#include <limits>

namespace engine {

namespace {

// The unused time that a finished action returns is at least 0, so combined actions recognise this
// value by testing for less than 0.
constexpr double stillRunning = -1; // result of ActionRun::advance() for an action that continues
// Tolerance for rounding errors, because steps of 1/30 s do not add up exactly to tenths of a second.
constexpr double tolerance = 1e-9;

using PlanPtr = std::shared_ptr<const Action::Plan>;

// --- actions with a duration ---

struct TimedPlan : Action::Plan, std::enable_shared_from_this<TimedPlan> {
    double seconds;
    std::function<Action::Progress(Node&)> start;
    // Empty means that the fraction grows evenly with time.
    Ease ease;

    struct Run : ActionRun {
        std::shared_ptr<const TimedPlan> plan;
        Action::Progress progress;
        double elapsed = 0;

        double advance(Node& node, double dt, const bool& stopped) override
        {
            // Called in the first step and not in begin(), so that an action late in a sequence
            // sees the node as the earlier ones left it.
            if (!progress)
                progress = plan->start(node);
            elapsed += dt;
            // A duration of 0 or less is done in the first step, which also keeps the division
            // below from dividing by 0.
            const bool done = elapsed + tolerance >= plan->seconds;
            double fraction = done ? 1 : elapsed / plan->seconds;
            if (plan->ease)
                fraction = plan->ease(fraction);
            // Easings can miss 1 by a rounding error at the end. The progress functions compare
            // with `t == 1` to set their exact final value, so a near miss is turned into 1.
            progress(node, std::abs(fraction - 1) < tolerance ? 1 : fraction);
            // `stopped` is a reference and is read after progress(), which may run code that
            // changes it. With 0.05 s and steps of 0.03 s, the second step reaches 0.06 and
            // returns 0.01. The outer max() is needed because the tolerance can end the action
            // slightly before its time, which would give a negative rest.
            return done && !stopped ? std::max(0.0, elapsed - std::max(0.0, plan->seconds)) : stillRunning;
        }
    };

    double duration() const override { return std::max(0.0, seconds); }
    std::unique_ptr<ActionRun> begin() const override
    {
        auto run = std::make_unique<Run>();
        // Shares ownership, so the plan outlives the Action it came from. This requires that a
        // TimedPlan is created with make_shared.
        run->plan = shared_from_this();
        return run;
    }
    PlanPtr eased(const Ease& added) const override
    {
        auto copy = std::make_shared<TimedPlan>(*this);
        // The easing added last is applied to the time first: with powerIn(2) present and
        // powerIn(3) added, t becomes (t^3)^2.
        copy->ease = !ease ? added : [inner = ease, added](double t) { return inner(added(t)); };
        return copy;
    }
};

struct CallPlan : Action::Plan {
    std::function<void()> function;

    struct Run : ActionRun {
        std::function<void()> function; // a copy, so that the function stays valid if it removes the node
        double advance(Node&, double dt, const bool&) override
        {
            if (function)
                function();
            // A call takes no time, so the whole step is left for what follows.
            return dt;
        }
    };
    double duration() const override { return 0; }
    std::unique_ptr<ActionRun> begin() const override
    {
        auto run = std::make_unique<Run>();
        run->function = function;
        return run;
    }
    PlanPtr eased(const Ease&) const override { return std::make_shared<CallPlan>(*this); }
};

// --- combined actions ---

std::vector<PlanPtr> plansOf(const std::vector<Action>& actions)
{
    // Actions without a plan are left out, because the combined plans use their parts without
    // testing for null.
    std::vector<PlanPtr> plans;
    for (const Action& action : actions)
        if (action.plan())
            plans.push_back(action.plan());
    return plans;
}

// Eases every part on its own and not the combination as a whole: a sequence of two moves with
// powerIn(2) speeds up twice. The parts are replaced in a copy, so other actions that share the
// original plan do not change.
template <class Kind> PlanPtr allEased(const Kind& plan, const Ease& ease)
{
    auto copy = std::make_shared<Kind>(plan);
    for (PlanPtr& part : copy->parts)
        part = part->eased(ease);
    return copy;
}

struct SequencePlan : Action::Plan {
    std::vector<PlanPtr> parts;

    struct Run : ActionRun {
        std::vector<PlanPtr> parts;
        std::unique_ptr<ActionRun> current;
        std::size_t at = 0;

        double advance(Node& node, double dt, const bool& stopped) override
        {
            // Several parts can end in one step. With parts of 0.05 s and 0.1 s and steps of 0.03
            // s, the second step ends the first part and starts the second with the remaining 0.01
            // s. An empty sequence returns the whole step.
            while (at < parts.size()) {
                if (!current)
                    current = parts[at]->begin();
                dt = current->advance(node, dt, stopped);
                // Once `stopped` is set, no further part may begin, even if the current one has
                // just finished.
                if (dt < 0 || stopped)
                    return stillRunning;
                current.reset();
                ++at;
            }
            return dt;
        }
    };
    double duration() const override
    {
        double sum = 0;
        for (const PlanPtr& part : parts)
            sum += part->duration();
        return sum;
    }
    std::unique_ptr<ActionRun> begin() const override
    {
        auto run = std::make_unique<Run>();
        run->parts = parts;
        return run;
    }
    PlanPtr eased(const Ease& ease) const override { return allEased(*this, ease); }
};

struct TogetherPlan : Action::Plan {
    std::vector<PlanPtr> parts;

    struct Run : ActionRun {
        std::vector<std::unique_ptr<ActionRun>> runs;
        double advance(Node& node, double dt, const bool& stopped) override
        {
            double leftOverTime = dt;
            bool busy = false;
            for (auto& run : runs) {
                // Finished parts are null and no longer count, neither as busy nor for the time
                // left over.
                if (!run)
                    continue;
                const double rest = run->advance(node, dt, stopped);
                if (stopped)
                    return stillRunning;
                if (rest < 0) {
                    busy = true;
                } else {
                    run.reset();
                    // The part that ends last determines the rest. If parts of 0.04 s and 0.05 s
                    // both end at 0.06 s, they leave 0.02 and 0.01, and 0.01 is returned.
                    leftOverTime = std::min(leftOverTime, rest);
                }
            }
            return busy ? stillRunning : leftOverTime;
        }
    };
    double duration() const override
    {
        double longest = 0;
        for (const PlanPtr& part : parts)
            longest = std::max(longest, part->duration());
        return longest;
    }
    std::unique_ptr<ActionRun> begin() const override
    {
        auto run = std::make_unique<Run>();
        for (const PlanPtr& part : parts)
            run->runs.push_back(part->begin());
        return run;
    }
    PlanPtr eased(const Ease& ease) const override { return allEased(*this, ease); }
};

struct RepeatPlan : Action::Plan {
    PlanPtr part;
    int times; // below 0: forever

    struct Run : ActionRun {
        PlanPtr part;
        std::unique_ptr<ActionRun> current;
        // Has no initial value; begin() must set it.
        int roundsLeft; // below 0: forever
        double leftOverTime = 0;

        double advance(Node& node, double dt, const bool& stopped) override
        {
            dt += std::exchange(leftOverTime, 0);
            while (roundsLeft != 0) {
                if (!current)
                    current = part->begin();
                dt = current->advance(node, dt, stopped);
                if (dt < 0 || stopped)
                    return stillRunning;
                current.reset();
                // An endless repeat finishes at most one round per step. Otherwise a round without
                // duration would keep this loop running for good.
                if (roundsLeft < 0) {
                    leftOverTime = dt; // the next round starts in the next game step, and gets this time in addition
                    return stillRunning;
                }
                --roundsLeft;
            }
            return dt;
        }
    };
    double duration() const override
    {
        // Tested separately, because a negative count would make the product negative or 0.
        return times < 0 ? std::numeric_limits<double>::infinity() : part->duration() * times;
    }
    std::unique_ptr<ActionRun> begin() const override
    {
        auto run = std::make_unique<Run>();
        run->part = part;
        run->roundsLeft = times;
        return run;
    }
    PlanPtr eased(const Ease& ease) const override
    {
        auto copy = std::make_shared<RepeatPlan>(*this);
        // The easing applies to each round, not to the total time of all rounds.
        copy->part = part->eased(ease);
        return copy;
    }
};

// Rounds a distance to multiples of 2^-20 points. Such distances add up without rounding errors, so a node that is
// moved away and back ends exactly where it was, even if other moves ran at the same time.
Vec2 roundedToGrid(Vec2 v)
{
    // A power of two, so the division adds no rounding error of its own. For example, 0.1 becomes
    // 104858 / 1048576, about 0.10000038.
    constexpr double unitsPerPoint = 1 << 20;
    return {std::round(v.x * unitsPerPoint) / unitsPerPoint, std::round(v.y * unitsPerPoint) / unitsPerPoint};
}

// Moves the node along a path. `distanceToTarget` is called when the action starts. `path` returns the distance from
// the start at a progress from 0 to 1. With `exact`, the node ends exactly at its target, unless something else moves
// it meanwhile.
Action moveAlongPath(double seconds, std::function<Vec2(Node&)> distanceToTarget,
    std::function<Vec2(Vec2 distance, double t)> path, bool exact)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        const Vec2 distance = distanceToTarget(node);
        const Vec2 target = node.position() + distance;
        // The state belongs to one start of the action: `done` is the part of the path already
        // added, `last` the position after the previous step.
        return [=, done = Vec2{}, last = node.position(), undisturbed = exact](Node& moving, double t) mutable {
            // A position other than `last` means that something else moved the node, and this
            // stays noted until the end.
            undisturbed = undisturbed && moving.position() == last;
            const Vec2 now = roundedToGrid(path(distance, t));
            // Adds the difference to the previous step instead of setting a position, so that
            // simultaneous moves add up. For a distance of 90, going from t = 0.25 to 0.5 adds
            // 22.5.
            moving.addOffset(now - done);
            // Removes the small error of the grid. After a disturbance this is skipped, because it
            // would undo the other movement.
            if (undisturbed && t == 1)
                moving.setPosition(target);
            done = now;
            last = moving.position();
        };
    });
}

std::function<Vec2(Node&)> fixedDistance(Vec2 distance)
{
    return [distance](Node&) { return distance; };
}

// Measures from where the node is when the action starts, not when it is created.
std::function<Vec2(Node&)> distanceTo(Vec2 target)
{
    return [target](Node& node) { return target - node.position(); };
}

Vec2 straightPath(Vec2 distance, double t) { return distance * t; }

std::function<Vec2(Vec2, double)> jumpPath(double height, int jumps)
{
    return [=](Vec2 distance, double t) {
        // The fraction of the current jump. The parabola 4p(1 - p) is 0 at both ends and 1 in the
        // middle: with 2 jumps and height 50, t = 0.125 gives p = 0.25 and a height of 37.5.
        const double progress = t * jumps - std::floor(t * jumps);
        return Vec2{distance.x * t, distance.y * t + (t == 1 ? 0 : height * 4 * progress * (1 - progress))};
    };
}

// Easings that overshoot give values outside 0 to 255. Without the clamp, 270 would wrap to 14.
std::uint8_t channel(double value) { return static_cast<std::uint8_t>(std::clamp(std::lround(value), 0L, 255L)); }

} // namespace

// `begin` is called anew for every run, so one action can be used repeatedly and for several
// nodes.
Action Action::custom(double seconds, std::function<Progress(Node&)> begin)
{
    auto plan = std::make_shared<TimedPlan>();
    plan->seconds = seconds;
    plan->start = std::move(begin);
    return Action(std::move(plan));
}

Action Action::fromFunction(std::function<void()> function)
{
    auto plan = std::make_shared<CallPlan>();
    plan->function = std::move(function);
    return Action(std::move(plan));
}

// Returns a new action and leaves this one as it is. An empty easing is caught here, so the plans
// can call theirs without a test.
Action Action::ease(Ease ease) const { return plan_ && ease ? Action(plan_->eased(ease)) : *this; }

double Action::duration() const { return plan_ ? plan_->duration() : 0; }

Action moveBy(double seconds, Vec2 distance) { return moveAlongPath(seconds, fixedDistance(distance), straightPath, false); }
Action moveTo(double seconds, Vec2 target) { return moveAlongPath(seconds, distanceTo(target), straightPath, true); }
Action jumpBy(double seconds, Vec2 distance, double height, int jumps)
{
    return moveAlongPath(seconds, fixedDistance(distance), jumpPath(height, jumps), false);
}
Action jumpTo(double seconds, Vec2 target, double height, int jumps)
{
    return moveAlongPath(seconds, distanceTo(target), jumpPath(height, jumps), true);
}

Action scaleTo(double seconds, double x, double y)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        const Vec2 from{node.scaleX(), node.scaleY()};
        return [=](Node& scaled, double t) {
            t == 1 ? scaled.setScale(x, y) : scaled.setScale(from.x + (x - from.x) * t, from.y + (y - from.y) * t);
        };
    });
}
Action scaleTo(double seconds, double scale) { return scaleTo(seconds, scale, scale); }

Action rotateBy(double seconds, double degrees)
{
    return Action::custom(seconds, [=](Node&) -> Action::Progress {
        return [=, done = 0.0](Node& rotated, double t) mutable {
            // Adds just the change since the previous step, so other rotations at the same time
            // are kept.
            rotated.setRotation(rotated.rotation() + degrees * t - done);
            done = degrees * t;
        };
    });
}

Action rotateTo(double seconds, double degrees)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        // remainder() gives -180 to 180, the shorter way round. From 350 to 10 the change is 20:
        // the node turns towards 370 and is set to 10 at the end.
        const double from = node.rotation(), change = std::remainder(degrees - from, 360);
        return [=](Node& rotated, double t) { rotated.setRotation(t == 1 ? degrees : from + change * t); };
    });
}

Action fadeTo(double seconds, double opacity)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        const double from = node.opacity();
        return [=](Node& faded, double t) { faded.setOpacity(t == 1 ? opacity : from + (opacity - from) * t); };
    });
}
// Starts from the node's current opacity, which is not set to 0 first.
Action fadeIn(double seconds) { return fadeTo(seconds, 255); }
Action fadeOut(double seconds) { return fadeTo(seconds, 0); }

Action tintTo(double seconds, Colour colour)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        const Colour from = node.tint();
        const auto mixed = [](int a, int b, double t) { return channel(a + (b - a) * t); };
        return [=](Node& tinted, double t) {
            // The alpha value stays as it was at the start; that of `colour` is ignored.
            tinted.setTint({mixed(from.r, colour.r, t), mixed(from.g, colour.g, t), mixed(from.b, colour.b, t), from.a});
        };
    });
}

Action blink(double seconds, int times)
{
    return Action::custom(seconds, [=](Node& node) -> Action::Progress {
        const bool before = node.visible();
        return [=](Node& blinking, double t) {
            const double turn = t * times;
            // Each turn is hidden in its first half and visible in its second. With 3 times, t =
            // 0.4 is turn 1.2 and hidden, t = 0.6 is turn 1.8 and visible. The end restores the
            // earlier state, so a hidden node ends hidden.
            blinking.setVisible(t == 1 ? before : turn - std::floor(turn) > 0.5);
        };
    });
}

Action animateValue(double seconds, double from, double to, std::function<void(double)> show)
{
    return Action::custom(seconds, [=](Node&) -> Action::Progress {
        return [=](Node&, double t) { show(t == 1 ? to : from + (to - from) * t); };
    });
}

Action delay(double seconds)
{
    // The function does nothing but must exist: TimedPlan calls it in every step, and takes an
    // empty one to mean that the action has not started.
    return Action::custom(seconds, [](Node&) -> Action::Progress { return [](Node&, double) {}; });
}

Action call(std::function<void()> function) { return Action(std::move(function)); }

namespace {

Action immediateAction(std::function<void(Node&)> change)
{
    // With 0 seconds, the change is made once, in the first step, and the whole step is left over.
    return Action::custom(0,
        [change](Node&) -> Action::Progress { return [change](Node& node, double) { change(node); }; });
}

} // namespace

Action show() { return immediateAction([](Node& node) { node.setVisible(true); }); }
Action hide() { return immediateAction([](Node& node) { node.setVisible(false); }); }
Action removeSelf() { return immediateAction([](Node& node) { node.remove(); }); }
Action placeAt(Vec2 position) { return immediateAction([position](Node& node) { node.setPosition(position); }); }

Action sequence(std::vector<Action> actions)
{
    auto plan = std::make_shared<SequencePlan>();
    plan->parts = plansOf(actions);
    return Action(std::move(plan));
}

Action together(std::vector<Action> actions)
{
    auto plan = std::make_shared<TogetherPlan>();
    plan->parts = plansOf(actions);
    return Action(std::move(plan));
}

Action repeat(Action action, int times)
{
    auto plan = std::make_shared<RepeatPlan>();
    // RepeatPlan needs a part, so an action without a plan is replaced by a delay of 0.
    plan->part = action.plan() ? action.plan() : delay(0).plan();
    // A negative count would mean forever to RepeatPlan, so it becomes 0, which ends at once.
    plan->times = std::max(0, times);
    return Action(std::move(plan));
}

Action forever(Action action)
{
    auto plan = std::make_shared<RepeatPlan>();
    plan->part = action.plan() ? action.plan() : delay(0).plan();
    plan->times = -1;
    return Action(std::move(plan));
}

// --- easings ---

namespace {

constexpr double overshoot = 1.70158; // makes backOut() go about 10 % beyond the target

} // namespace

double sineIn(double t) { return 1 - std::cos(t * std::numbers::pi / 2); }
double sineOut(double t) { return std::sin(t * std::numbers::pi / 2); }
double sineInOut(double t) { return (1 - std::cos(t * std::numbers::pi)) / 2; }
// Without the lower limit, the value at 0 would be 2^-10, about 0.001, and the animation would
// start with a small jump.
double exponentialIn(double t) { return t <= 0 ? 0 : t >= 1 ? 1 : std::pow(2, 10 * (t - 1)); }
// The Out variants made this way run the In variant backwards in both time and value.
double exponentialOut(double t) { return 1 - exponentialIn(1 - t); }
// Goes below 0 first, to about -0.1 near t = 0.42, so values animated with it briefly leave their
// range.
double backIn(double t) { return t * t * ((overshoot + 1) * t - overshoot); }
double backOut(double t) { return 1 - backIn(1 - t); }
double elasticIn(double t)
{
    constexpr double period = 0.3;
    return t <= 0 || t >= 1
        ? std::clamp(t, 0.0, 1.0)
        : -std::pow(2, 10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * std::numbers::pi / period);
}
double elasticOut(double t) { return 1 - elasticIn(1 - t); }

Ease powerIn(double rate)
{
    return [rate](double t) { return std::pow(t, rate); };
}
Ease powerOut(double rate)
{
    // The inverse of powerIn, not its mirror image: for rate 2, t = 0.5 gives about 0.71, where
    // the mirror image would give 0.75.
    return [rate](double t) { return std::pow(t, 1 / rate); };
}

} // namespace engine
