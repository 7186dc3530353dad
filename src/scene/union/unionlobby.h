// The guild's first page: who belongs to it, what its leader has to say, and the day's dice.
#pragma once

#include "scene/union/unionscene.h"

#include <optional>

class listViewEx;
class unionRequest;

class unionLobby : public unionPage {
public:
    explicit unionLobby(Node* hall);
    void updateRecord() override;
    void update(double dt) override;

    void refresh(); // the rows that are seen, and what is left of the day's dice

private:
    void removeMember(const Value& id);
    void fill(Node& row, int entry);
    void saveNotice();
    void showMember(const Value& member);
    void throwDice(const Value& member);
    void quit();
    Node& top() const { return child(getChildByName("memlist"), "top"); }
    Node& board() const { return getChildByName("boardlayout"); }
    Value members() const { return hall().unionData["Members"]; }

    listViewEx* list_ = nullptr;
    TextField* input_ = nullptr;
    Weak<unionRequest> manager_; // while it is open
    std::optional<Vec2> quitPlace_; // beside the button that only the leader has
};
