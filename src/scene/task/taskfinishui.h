// A task is paid: the amounts rise one after the other and fly into their bars, things into the bag.
#pragma once

#include "scene/base/baseui.h"
#include "scene/task/taskfacts.h"

class mainScene;

class taskfinishui : public baseUI {
public:
    // `itemId`: the only thing that is given, where the player has chosen; missing for all.
    taskfinishui(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply);
    void setEndCallFun(std::function<void()> ended) { ended_ = std::move(ended); }

private:
    struct Amount {
        Node* node;
        double amount;
        void (mainScene::*fly)(const Ref<Node>&); // null for experience
    };
    void placeAmounts(const std::vector<Amount>& shown);
    void placeThings(const std::vector<TaskFacts::Thing>& things);
    void revealAmount(const Amount& amount);
    void revealRow(int row);
    void end();

    mainScene& scene_;
    std::vector<Ref<Node>> rows_[2]; // icons
    std::function<void()> ended_;
};
