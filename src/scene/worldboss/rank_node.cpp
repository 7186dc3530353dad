/*
 * Shows one rank of the damage list, or the killer of the boss, and opens a chat with that player
 * after a tap. Both ways of filling the row store the id in `player_`, which the tap handler reads
 * later, so the handler is set up only once, in onAttach().
 */
#include "scene/worldboss/rank_node.h"

#include "common/screens.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "tools/soundtools.h"

#include <algorithm>

void rank_node::onAttach()
{
    Widget& row = dynamic_cast<Widget&>(node());
    row.setTouchable(true);
    row.onTap([this] {
        // Without a player there is nobody to chat with, so the tap ends here without a sound.
        if (player_.id() == 0)
            return;
        BUTTON_SOUND();
        screens::show("chatWithInfo", player_);
    });
}

void rank_node::updateUIByData(const Value& entry, int place)
{
    if (showsKiller_)
        return;
    constexpr int pictures = 4;
    const bool taken = entry.isRecord();
    Sprite& ground = getChildByName<Sprite>("bg_sp");
    // The first three ranks have their own backgrounds, and the later ones share the fourth: rank
    // 1 gives 22.png, rank 3 gives 24.png, and rank 4 or 50 gives 25.png.
    ground.setPicture(format("images/ui/worldboss/2%d.png", std::min(place, pictures) + 1));
    const auto write = [&](const char* label, const std::string& text) {
        // Rows can be filled again, so the labels of an empty rank are cleared instead of being
        // left with old text.
        child<Label>(ground, label).setText(taken ? text : "");
    };
    write("rank_txt", format("第%d名", place));
    write("level_txt", "Lv." + entry["Lev"].toText());
    write("name_txt", entry["PlayerName"].text());
    write("damage_txt", entry["ShangHai"].toText());
    child(ground, "null_txt").setVisible(!taken);
    player_ = entry["PlayerId"];
}

void rank_node::showKiller(std::string_view name, const Value& playerId)
{
    showsKiller_ = true;
    player_ = playerId;
    getChildByName("bg_sp").setVisible(false);
    getChildByName("bg_sp1").setVisible(true);
    child<Label>(getChildByName("bg_sp1"), "name_txt").setText(name);
}
