// The arena's ranking: the best twenty players of this season or of an earlier one. A tap on a player shows their
// line-up.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class listViewEx;

// A row of the ranking. Without its frames and its portrait, it is also used as the headline above the selected
// player's line-up.
class arena_rank_item : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_rank_item", *_bindRes = "ui_pvp/n_arena_rank_item";

    void onAttach() override;
    void setItemInfo(const Value& row, int rank); // `row` is {UserID, RoleData}, or missing for an empty place
    void setSelect(bool selected);
    void setFrmAndIcon(bool shown);
};

class paimingUI : public baseUI {
public:
    explicit paimingUI(pvpScene& arena);

private:
    static constexpr int maxPlaces = 20, teamSize = 5;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("Panel_main"), name); }
    void addSeasons();
    void showSeason(std::int64_t season);
    void showPlayers(const Value& rows);
    void select(int rank);
    void setFormation(const Value& player);
    void clearFormation();

    pvpScene& arena_;
    listViewEx* list_;
    arena_rank_item* currItem_;
    Value players_;
    int currid_ = 0; // rank of the selected player, or 0
};
