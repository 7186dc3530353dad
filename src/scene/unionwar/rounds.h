// What a guild sees while the rounds are fought, and after the last: its battle, the time until the next one, its way
// home, and the places.
#pragma once

#include "scene/unionwar/warpage.h"

// How many lines each side has won.
struct LineScore {
    int own = 0, other = 0;
};
LineScore lineScore(const Value& fight);

class union_battle_zhandou_item_second : public warPage { // who fights
public:
    static constexpr const char *_name = "union_battle_zhandou_item_second", *_bindRes = "ui_union/l_union_zhandou_item2";
    union_battle_zhandou_item_second(unionbattle& of, const Value& record) : warPage(of), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

class union_battle_zhandou_item_first : public warPage { // who has just lost the first round
public:
    static constexpr const char *_name = "union_battle_zhandou_item_first", *_bindRes = "ui_union/l_union_zhandou_item1";
    union_battle_zhandou_item_first(unionbattle& of, const Value& deeds) : warPage(of), deeds_(deeds) {}
    void onAttach() override;

private:
    Value deeds_;
};

class union_battle_zhunbei_item_first : public warPage { // who has nobody to fight now
public:
    static constexpr const char *_name = "union_battle_zhunbei_item_first", *_bindRes = "ui_union/l_union_zhunbei_item1";
    union_battle_zhunbei_item_first(unionbattle& of, const Value& record) : warPage(of), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

private:
    Value record_;
};

// The button that gives everybody who has fought his reward, once.
class WarReward {
protected:
    void showReward(unionbattle& war, Widget& button);

private:
    static void show(const unionbattle& war, Widget& button);
};

class union_battle_zhunbei_item_second : public warPage, WarReward { // who is out
public:
    static constexpr const char *_name = "union_battle_zhunbei_item_second", *_bindRes = "ui_union/l_union_zhunbei_item2";
    union_battle_zhunbei_item_second(unionbattle& of, const Value& deeds) : warPage(of), deeds_(deeds) {}
    void onAttach() override;

private:
    Value deeds_;
};

class union_battle_jiesuan_item : public warPage, WarReward { // everybody, at the end
public:
    static constexpr const char *_name = "union_battle_jiesuan_item", *_bindRes = "ui_union/l_union_jiesuan_item1";
    union_battle_jiesuan_item(unionbattle& of, const Value& record) : warPage(of), record_(record) {}
    void onAttach() override;

private:
    Value record_;
};
