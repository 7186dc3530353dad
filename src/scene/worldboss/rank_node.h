// A row of the damage ranking. After a call of showKiller(), the row shows the player who dealt the last blow instead,
// and updateUIByData() does nothing.
#pragma once

#include "scene/base/baseui.h"

class rank_node : public baseCustomWidget {
public:
    static constexpr const char *_name = "rank_node", *_bindRes = "ui_worldboss/Rank_Node";

    void onAttach() override;
    void updateUIByData(const Value& entry, int place); // `entry` is missing if nobody has this rank
    void showKiller(std::string_view name, const Value& playerId);

private:
    Value player_;
    bool showsKiller_ = false;
};
