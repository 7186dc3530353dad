// Shows the reward of a finished task. Diamonds, gold and experience appear one after the other, and coins fly to the
// money bars at the top of the screen. Then the items fly to the bag.
#pragma once

#include "scene/base/baseui.h"
#include "scene/task/taskfacts.h"

class mainScene;

class taskfinishui : public baseUI {
public:
    // `reply` is the server's reply, or missing for daily quests. Its `itemId` is the item that the player has chosen,
    // if there was a choice.
    taskfinishui(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply);
    void setEndCallFun(std::function<void()> ended) { onEnd_ = std::move(ended); }

private:
    struct Amount {
        Node* node;
        double amount;
        // Makes a coin fly to the money bar for this currency; null for experience.
        void (mainScene::*fly)(const Ref<Node>&);
    };
    void placeAmounts(const std::vector<Amount>& shown);
    void placeItems(const std::vector<TaskFacts::RewardItem>& items);
    void revealAmount(const Amount& amount);
    void revealRow(int row);
    void removeAndNotify();

    mainScene& scene_;
    std::vector<Ref<Node>> rows_[2]; // icons of the items
    std::function<void()> onEnd_;
};
