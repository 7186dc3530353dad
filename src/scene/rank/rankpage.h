// One of the rankings: a list of players or of guilds.
#pragma once

#include "scene/rank/rankscene.h"

class listViewEx;

class levelNode : public baseCustomWidget { // shows a rank: a medal for the first three, a number for all others
public:
    static constexpr const char *_name = "levelNode", *_bindRes = "ui_common/n_levelNode";
    void setLevel(int rank);
};

class rankPage : public baseCustomWidget {
public:
    // `type` is a RANK_TYPE. `field` is the field of an entry that the list shows for each player, such as their level.
    rankPage(rankScene& scene, int type, std::string_view field) : scene_(scene), type_(type), field_(field) {}
    static constexpr const char* _name = "rankPage";
    static Ref<Widget> layoutOf(int type);

    void onAttach() override;
    void reset();   // lets the next show() begin at the top of the list
    void show();    // shows the whole list
    void refresh(); // updates the visible rows
    bool empty() const { return data().empty(); }
    int type() const { return type_; }

private:
    Value data() const { return scene_.rankData(type_); }
    Value entryOf(const Node& row) const;
    void fill(Node& row, int entry);
    void fillGuild(Node& row, const Value& guild);
    void fillPlayer(Node& row, const Value& player);
    void mobai(const Value& player); // opens the box for bowing to the player
    void requestToJoin(const Value& guild);

    rankScene& scene_;
    int type_;
    std::string field_;
    listViewEx* list_ = nullptr;
    Value refusedGuilds_ = Value::record(); // ids of the guilds that have refused the player's request to join
};
