// Box with the player's current encounters from digging (bosses, chests and merchants): a list at the left, and the
// chosen one at the right. The box closes when there are no more encounters.
#pragma once

#include "scene/base/baseui.h"

#include "engine/label.h"

enum Command : int; // defined in rules/commands.h

class EncountersBox : public baseUI {
public:
    // `key` is the encounter to choose. If it is empty, the earliest one is chosen.
    EncountersBox(Node* scene, std::string_view key);
    void refresh();
    void update(double dt) override;

private:
    void showPage();
    void showBoss(const Node& page, const Value& encounter, const Value& row);
    void showChest(const Node& page, const Value& encounter, const Value& row);
    void showChests(const Node& page, const Value& encounter, const Value& row);
    void showMerchant(const Node& page, const Value& row);
    void reviveBoss(double price);
    void openOneOfThree(int chest, double price);
    void sendRequest(Command command, const Value& fields = {}, std::function<void()> done = {});

    struct Row {
        Value record;
        Label* time;
    };
    std::vector<Row> rows_;
    std::string chosen_; // key of the chosen encounter
};

std::string timeLeft(const Value& encounter); // time until the encounter expires, such as "11:42:08"
