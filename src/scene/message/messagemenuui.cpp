/*
 * Fills a box with another player's picture, name and level, and blocks that player when btn_2 is
 * tapped.
 */
#include "scene/message/messagemenuui.h"

#include "data/cfgloader.h"
#include "scene/chat/chat_data_process.h"
#include "tools/soundtools.h"

messageMenuUI::messageMenuUI(Node* scene, const Value& player, std::function<void()> blocked)
    : baseUI("ui_message/menu", scene)
{
    const Node& bg = getChildByName("bg");
    child<Sprite>(bg, "role_img").setPicture("images/head/" + cfg("rolelist", player["RoleType"])["head"].toText());
    child<Sprite>(bg, "quality_frame")
        .setPicture(format("images/quality_frame/quality_%d.png", player["QualityLv"].integer(1)));
    child<Label>(bg, "role_name").setText(player["RoleName"].toText());
    child<Label>(bg, "role_lv").setText(player["Lev"].toText());
    closedBy(bg, {"mask", "btn_1"});
    // The player is blocked before blocked() runs, so the callback can rely on it. It is called
    // without a check, so it must not be empty. close() comes last, after the last use of what the
    // lambda holds.
    child<Button>(bg, "btn_2").onTap([this, player, blocked = std::move(blocked)] {
        BUTTON_SOUND();
        blockPlayer(player["playerId"], player["RoleName"]);
        blocked();
        close();
    });
    showScaleEffect(&getChildByName("bg"));
}
