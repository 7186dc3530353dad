// A place in the ranking of damage. The last one becomes the plate of whoever has dealt the last blow, and stays it.
#pragma once

#include "scene/base/baseui.h"

class rank_node : public baseCustomWidget {
public:
    static constexpr const char *_name = "rank_node", *_bindRes = "ui_worldboss/Rank_Node";

    void onAttach() override;
    void updateUIByData(const Value& entry, int place); // missing: it is free
    void showKiller(std::string_view name, const Value& playerId);

private:
    Value player_;
    bool killer_ = false;
};
