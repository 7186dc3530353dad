// The best twenty of this season and of the last ones. Whoever is tapped steps onto the sand with his heroes.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class listViewEx;

// A place among them. As the headline over somebody's line-up it stands without frames and head.
class arena_rank_item : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_rank_item", *_bindRes = "ui_pvp/n_arena_rank_item";

    void onAttach() override;
    void setItemInfo(const Value& row, int rank); // {UserID, RoleData}; missing for a place that nobody has
    void setSelect(bool selected);
    void setFrmAndIcon(bool shown);
};

class paimingUI : public baseUI {
public:
    explicit paimingUI(pvpScene& arena);

private:
    static constexpr int places = 20, members = 5;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("Panel_main"), name); }
    void addSeasons();
    void choose(std::int64_t season);
    void show(const Value& rows);
    void select(int rank);
    void setFormation(const Value& player);
    void clearFormation();

    pvpScene& arena_;
    listViewEx* list_;
    arena_rank_item* currItem_;
    Value data_;
    int currid_ = 0;
};
