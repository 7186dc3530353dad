// The actions, timers, handlers and other data that most nodes don't have. They are in an object of their own, which is
// only created when it is needed, so that the other nodes stay small. This header is only for nodes and the director.
#pragma once

#include "engine/node.h"
#include "engine/node_action.h"

namespace engine {

struct Node::RareData {
    struct TimerState {
        Timer id = 0;
        double interval = 0;
        double elapsed = 0;
        std::uint64_t addedAtStep = 0;
        bool repeats = false;
        bool ended = false;
        std::function<void()> function;
    };

    std::vector<std::shared_ptr<NodeAction>> actions;
    std::vector<std::shared_ptr<TimerState>> timers;
    std::vector<Ref<Attachment>> attachments;
    std::vector<std::pair<Event, std::function<void()>>> handlers;
    std::vector<std::shared_ptr<TouchListener>> listeners;
    std::vector<std::function<void(Key, bool)>> keys;
    Value data;
    std::string layout;
    std::unique_ptr<LayoutRule> layoutRule;
    std::shared_ptr<NodeAction> motion;
    Timer lastTimer = 0;

    bool hasActions() const { return !actions.empty() || motion; }
    void updateActions(Node& node, double dt);
    void updateTimers(const Node& node, double dt);
    // Returns whether an action or timer that was added in the game step `addedAtStep` already runs. It starts one game
    // step later.
    static bool isDue(std::uint64_t addedAtStep);
};

} // namespace engine
