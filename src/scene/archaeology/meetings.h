// Whom and what one has met in the ground: left all of them, right the chosen one. Closes with the last.
#pragma once

#include "scene/base/baseui.h"

#include "engine/label.h"

enum Command : int; // rules/commands.h

class MeetingsBox : public baseUI {
public:
    MeetingsBox(Node* scene, std::string_view key); // without one, the earliest
    void refresh();
    void update(double dt) override;

private:
    void showPage();
    void showBoss(const Node& page, const Value& meeting, const Value& row);
    void showChest(const Node& page, const Value& meeting, const Value& row);
    void showChests(const Node& page, const Value& meeting, const Value& row);
    void showMerchant(const Node& page, const Value& row);
    void callAgain(double price);
    void openOneOfThree(int at, double price);
    void ask(Command command, const Value& with = {}, std::function<void()> done = {});

    struct Row {
        Value meeting;
        Label* time;
    };
    std::vector<Row> rows_;
    std::string chosen_; // its key
};

std::string timeLeft(const Value& meeting); // "11:42:08"
