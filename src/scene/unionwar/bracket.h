// The bracket of a guild war: a tournament with eight guilds, as a tree. Nodes 1 to 7 are its left half, nodes 8 to 14
// its right half, and node 15 is the champion.
#pragma once

#include "scene/unionwar/warpage.h"

class sign;

struct BracketNode {
    int entry = -1;         // index of the guild whose banner is shown; -1: none
    bool isGrey = false;    // the guild has lost its battle at this node
    bool isPathLit = false; // the path to the next round is lit
    int hatPlace = 0;       // the guild's final rank (1 to 3), which a hat on the banner shows after the war; 0: no hat
};
// Computes the nodes of the tournament bracket from the guilds' scores. Node 1 has the index 1; index 0 is not used. In
// the first round, guilds with 0 points are not shown as defeated, because they can still win.
std::array<BracketNode, 16> bracketNodes(const Value& entries, bool firstRound);

// Shows the tournament bracket in `tree`, the layout's node with the banners and the paths between them. A tap on a
// banner opens the guild's information.
void drawBracket(Node& tree, unionbattle& war, const Value& entries, bool firstRound);

class union_battle_pre_zhankuang : public warPage { // the page with the tournament bracket of the last war
public:
    static constexpr const char *_name = "union_battle_pre_zhankuang", *_bindRes = "ui_union/l_pre_zhankuang";
    union_battle_pre_zhankuang(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

class union_battle_big : public baseUI { // the box with the tournament bracket of the current war
public:
    union_battle_big(unionbattle& war, const Value& reply, bool countsDown);
};
