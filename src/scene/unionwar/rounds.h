// The pages of a guild war from the first battle to the end: the current battle, the time until the next one, the
// result of a guild that has been eliminated, and the final ranking.
#pragma once

#include "scene/unionwar/warpage.h"

// Two guilds fight on three lines. These are the numbers of lines that each guild has won.
struct LineScore {
    int own = 0, other = 0;
};
LineScore lineScore(const Value& fight);

class union_battle_zhandou_item_second : public warPage { // the page while the player's guild is in a battle
public:
    static constexpr const char* _name = "union_battle_zhandou_item_second";
    static constexpr const char* _bindRes = "ui_union/l_union_zhandou_item2";
    union_battle_zhandou_item_second(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

// The page that is shown after the player's guild has lost in the first round.
class union_battle_zhandou_item_first : public warPage {
public:
    static constexpr const char* _name = "union_battle_zhandou_item_first";
    static constexpr const char* _bindRes = "ui_union/l_union_zhandou_item1";
    union_battle_zhandou_item_first(unionbattle& battle, const Value& results) : warPage(battle), results_(results) {}
    void onAttach() override;

private:
    Value results_;
};

class union_battle_zhunbei_item_first : public warPage { // the page while the player's guild waits for its next battle
public:
    static constexpr const char* _name = "union_battle_zhunbei_item_first";
    static constexpr const char* _bindRes = "ui_union/l_union_zhunbei_item1";
    union_battle_zhunbei_item_first(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

// The button with which a member claims the reward for the war, once. It is disabled for members who have not taken
// part.
class WarReward {
protected:
    void showReward(unionbattle& war, Widget& button);

private:
    static void updateButton(const unionbattle& war, Widget& button);
};

// The page after the player's guild has been eliminated.
class union_battle_zhunbei_item_second : public warPage, WarReward {
public:
    static constexpr const char* _name = "union_battle_zhunbei_item_second";
    static constexpr const char* _bindRes = "ui_union/l_union_zhunbei_item2";
    union_battle_zhunbei_item_second(unionbattle& battle, const Value& results) : warPage(battle), results_(results) {}
    void onAttach() override;

private:
    Value results_;
};

class union_battle_jiesuan_item : public warPage, WarReward { // the page with the final ranking
public:
    static constexpr const char *_name = "union_battle_jiesuan_item", *_bindRes = "ui_union/l_union_jiesuan_item1";
    union_battle_jiesuan_item(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;

private:
    Value record_;
};
