// A plan under way on one node. For actions and nodes alone.
#pragma once

#include "engine/action.h"

#include <cstdint>

namespace engine {

// One round of a plan. Gives the time left over when it is done, and less than 0 before.
class ActionRun {
public:
    virtual ~ActionRun() = default;
    // `stopped` turns true when a call inside ends the whole performance.
    virtual double advance(Node& node, double dt, const bool& stopped) = 0;
};

class Action::Plan {
public:
    virtual ~Plan() = default;
    virtual double duration() const = 0;
    virtual std::unique_ptr<ActionRun> begin() const = 0;
    virtual std::shared_ptr<const Plan> eased(const Ease& ease) const = 0;
};

struct Performance {
    std::shared_ptr<const Action::Plan> plan; // kept, since runs refer to it
    std::unique_ptr<ActionRun> run;
    int tag = 0;
    std::uint64_t born = 0; // the step in which it was asked for
    bool over = false;
};

} // namespace engine
