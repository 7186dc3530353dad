// Eight guilds in two halves of a tree: nodes 1 to 7 are the left half, 8 to 14 the right one, 15 the champion.
#pragma once

#include "scene/unionwar/warpage.h"

class sign;

struct BracketNode {
    int entry = -1;    // whose banner stands there; -1 for nobody's
    bool grey = false; // beaten there
    bool road = false; // its way onward burns
    int hat = 0;       // of a place, once the war is over
};
// By the entries' scores; in the first round nobody is beaten yet. Counted from 1.
std::array<BracketNode, 16> bracketNodes(const Value& entries, bool firstRound);

// Draws it into a node that holds the banners and roads; a tap opens a guild's card.
void drawBracket(Node& tree, unionbattle& war, const Value& entries, bool firstRound);

class union_battle_pre_zhankuang : public warPage { // of the last war
public:
    static constexpr const char *_name = "union_battle_pre_zhankuang", *_bindRes = "ui_union/l_pre_zhankuang";
    union_battle_pre_zhankuang(unionbattle& of, const Value& record) : warPage(of), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

class union_battle_big : public baseUI { // of the one that runs
public:
    union_battle_big(unionbattle& war, const Value& reply, bool countsDown);
};
