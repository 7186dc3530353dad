// Members looked at by others: their card, with what the viewer's rank allows, and those who want to become one.
#pragma once

#include "scene/union/unionlobby.h"

class memInfo : public baseUI {
public:
    // Asks for him; `member` is his entry in the guild's record. `expelled` is called once he is out.
    static void open(Node& asks, unionScene& hall, const Value& member, std::function<void()> expelled = {});
    memInfo(unionScene& hall, const Value& about, const Value& member, std::function<void()> expelled);

    struct Deeds {
        bool lead = false, appoint = false, dismiss = false, expel = false;
    };
    static Deeds allowed(const Value& guild, const Value& viewer, const Value& target); // beside asking to be a friend

private:
    void showLineUp(const Value& heroes);
    void change(const Value& request, std::string_view failed);
    Value id() const { return member_["id"]; }
    unionScene& hall_;
    Value member_;
    std::function<void()> expelled_;
};

std::string lastLoginText(double secondsAgo);

class unionRequest : public baseUI {
public:
    explicit unionRequest(unionLobby& lobby);
    void refresh();

private:
    void turnTo(bool requests);
    void setIsOpen(int value); // 1: the leader is asked first
    void save();
    void answer(const Value& decisions);
    Value guild() const { return lobby_.hall().unionData; }
    Node& page(std::string_view name) const { return child(getChildByName("bg"), name); }

    unionLobby& lobby_;
    listViewEx* list_ = nullptr;
    int isOpen_ = 0;
};
