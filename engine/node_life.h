// The actions, timers and handlers of a node. Nodes that have none of these don't have this object. This header is only
// for nodes and the director.
#pragma once

#include "engine/node.h"
#include "engine/performance.h"

namespace engine {

struct Node::Life {
    struct Delay {
        Timer id = 0;
        double interval = 0;
        double waited = 0;
        std::uint64_t born = 0;
        bool again = false;
        bool over = false;
        std::function<void()> function;
    };

    std::vector<std::shared_ptr<Performance>> actions;
    std::vector<std::shared_ptr<Delay>> delays;
    std::vector<Ref<Attachment>> attachments;
    std::vector<std::pair<Event, std::function<void()>>> handlers;
    std::vector<std::shared_ptr<TouchListener>> listeners;
    std::vector<std::function<void(Key, bool)>> keys;
    Value data;
    std::string layout;
    std::unique_ptr<Follow> follow;
    std::shared_ptr<Performance> motion;
    Timer lastTimer = 0;

    bool acts() const { return !actions.empty() || motion; }
    void moveActions(Node& node, double dt);
    void moveDelays(const Node& node, double dt);
    // Returns whether an action or timer runs in this step. It starts in the step after `born`, the step in which it
    // was added.
    static bool isDue(std::uint64_t born);
};

} // namespace engine
