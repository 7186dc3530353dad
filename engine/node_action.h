// The state of an action while it runs on a node. This header is only for actions and nodes.
#pragma once

#include "engine/action.h"

#include <cstdint>

namespace engine {

// One run of an action. A repeated action has a new run for each round.
class ActionRun {
public:
    virtual ~ActionRun() = default;
    // Advances the action by `dt` seconds. Returns a value below 0 while the action continues. When it has ended,
    // returns the part of `dt` that was left over. `stopped` refers to a flag that becomes true if a callback stops the
    // action during this call.
    virtual double advance(Node& node, double dt, const bool& stopped) = 0;
};

// The description of an action. All copies of an Action share it.
class Action::Plan {
public:
    virtual ~Plan() = default;
    virtual double duration() const = 0;
    virtual std::unique_ptr<ActionRun> begin() const = 0;
    virtual std::shared_ptr<const Plan> eased(const Ease& ease) const = 0;
};

// An action that runs on a node.
struct NodeAction {
    std::shared_ptr<const Action::Plan> plan; // keeps the plan alive, because `run` refers to it
    std::unique_ptr<ActionRun> run;
    int tag = 0;
    std::uint64_t addedAtStep = 0; // the game step in which Node::run() was called
    bool ended = false;
};

} // namespace engine
