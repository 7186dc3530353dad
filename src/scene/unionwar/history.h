// The results of the last three guild wars side by side, and the best members of a guild in one of them.
#pragma once

#include "scene/unionwar/unionbattle.h"

class zhankuang_item : public baseCustomWidget {
public:
    static constexpr const char *_name = "zhankuang_item", *_bindRes = "ui_union/n_zhankuang";
    // A tap on the guild's banner calls `tapped`. If `guild` is missing, the place is empty and can't be tapped.
    void updateData(int place, const Value& guild, bool mine, std::function<void()> tapped);
};

class union_battle_three_zhankuang : public baseUI {
public:
    union_battle_three_zhankuang(unionbattle& war, const Value& seasons);

private:
    void showSeason(int column, const Value& season);
    void openBestMembers(const Value& season, const Value& guild);
    Node& page() const { return getChildByName("page"); }
    unionbattle& war_;
};

class union_battle_mvp : public baseUI {
public:
    union_battle_mvp(Node* scene, const Value& records);
};
