// The guild's dice: a throw against another member, what others' throws have brought, and how the last ones ended.
#pragma once

#include "scene/union/unionlobby.h"

class diceResult : public baseCustomWidget {
public:
    static constexpr const char *_name = "diceResult", *_bindRes = "ui_union/diceNode";
    void setResult(const Value& results); // 1, 0 and -1, the oldest first
};

class diceUI : public baseUI {
public:
    diceUI(unionLobby& lobby, const Value& other); // his entry in the guild's record

private:
    void showResults();
    void throwFor(int stake);
    void roll();
    void shake(std::string_view place, int face, bool own);
    void showMark();
    void showBanner();
    Node& table() const { return getChildByName("bg"); }
    Node& bottom() const { return child(table(), "bottom"); }

    unionLobby& lobby_;
    Value other_, reply_;
};

class diceReward : public baseUI {
public:
    explicit diceReward(unionLobby& lobby);
    static double goldOf(const Value& dice); // `Roll` of a member

private:
    void take();
    unionLobby& lobby_;
    double gold_;
};

// Two faces that agree with how it ended for the first: 1, 0 or -1.
std::pair<int, int> diceFaces(int win);
