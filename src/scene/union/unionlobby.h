// The guild's first page: its members, the leader's notice, and the daily dice game.
#pragma once

#include "scene/union/unionscene.h"

#include <optional>

class listViewEx;
class unionRequest;

class unionLobby : public unionPage {
public:
    explicit unionLobby(Node* scene);
    void updateRecord() override;
    void update(double dt) override;

    void refresh(); // updates the visible members, the number of throws left today, and the gold from the dice game

private:
    void removeMember(const Value& id);
    void fill(Node& row, int entry);
    void saveNotice();
    void showMember(const Value& member);
    void throwDice(const Value& member);
    void quit();
    Node& memberPanel() const { return child(getChildByName("memlist"), "top"); }
    Node& board() const { return getChildByName("boardlayout"); }
    Value members() const { return guildScene().unionData["Members"]; }

    listViewEx* list_ = nullptr;
    TextField* input_ = nullptr;
    Weak<unionRequest> applicationsBox_; // the box with applications, while it is open
    // Position of the quit button for the leader, who sees another button beside it. For all other members, the quit
    // button is centred.
    std::optional<Vec2> quitPosition_;
};
