// The guild's dice game. The player throws dice against another member, sees the results of the last throws, and claims
// the gold from throws that others have made against the player.
#pragma once

#include "scene/union/unionlobby.h"

class diceResult : public baseCustomWidget {
public:
    static constexpr const char *_name = "diceResult", *_bindRes = "ui_union/diceNode";
    void setResult(const Value& results); // a list of 1 (won), 0 (draw) and -1 (lost), beginning with the oldest
};

class diceUI : public baseUI {
public:
    diceUI(unionLobby& lobby, const Value& other); // `other` is the opponent's entry in the guild's record

private:
    void showResults();
    void throwFor(int stake);
    void roll();
    void shake(std::string_view place, int face, bool own);
    void showOutcome();
    void showBanner();
    Node& table() const { return getChildByName("bg"); }
    Node& bottom() const { return child(table(), "bottom"); }

    unionLobby& lobby_;
    Value other_, reply_;
};

class diceReward : public baseUI {
public:
    explicit diceReward(unionLobby& lobby);
    // Returns the gold that a member has won when others threw dice against them. `dice` is the member's field `Roll`.
    static double goldOf(const Value& dice);

private:
    void claimGold();
    unionLobby& lobby_;
};

// Returns random faces for two dice that match the result of a throw. `win` is the result for the first die: 1 if it
// has won, 0 for a draw, -1 if it has lost.
std::pair<int, int> diceFaces(int win);
