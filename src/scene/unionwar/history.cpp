/*
 * Shows the past wars as three columns with four places each, and opens a list of a guild's best
 * members. The constructor hands one season to each column; showSeason() fills its rows and gives
 * each banner a tap handler. The tap requests the members from the server, and a successful reply
 * opens the second box, which draws its rows through a list callback.
 */
#include "scene/unionwar/history.h"

#include "common/spine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/unionwar/sign.h"
#include "scene/unionwar/warpage.h"
#include "tools/soundtools.h"

void zhankuang_item::updateData(int place, const Value& guild, bool mine, std::function<void()> tapped)
{
    constexpr int medals = 3;
    Node& row = getChildByName("Image_1");
    child<Sprite>(row, "rank_sp").setPicture(war::placePicture(place));
    // Places 1 to 3 are shown by the picture alone; from place 4 on, the number is written as
    // well.
    child<Label>(row, "Text_2").setText(place > medals ? std::to_string(place) : "");
    child<Label>(row, "Text_1").setText(guild.isRecord() ? guild["name"].text() : "无");
    Node& cloth = child(row, "ProjectNode_1");
    cloth.setVisible(guild.isRecord());
    if (!guild.isRecord())
        return;
    // The banner is bound on the first call and reused later, so updateData() may be called again
    // for the same row.
    sign& banner = cloth.findAttachment<sign>() ? *cloth.findAttachment<sign>() : binding<sign>(cloth);
    banner.showGuild(guild["flag"], mine);
    banner.onTap(std::move(tapped));
}

union_battle_three_zhankuang::union_battle_three_zhankuang(unionbattle& war, const Value& seasons)
    : baseUI("ui_union/l_zhankuang", &war.guildScene()), war_(war)
{
    constexpr int columns = 3;
    for (int column = 1; column <= columns; ++column)
        showSeason(column, seasons[column - 1]);
    closedBy(page(), {"Button_1"});
    showScaleEffect(&page());
}

void union_battle_three_zhankuang::showSeason(int column, const Value& season)
{
    constexpr int rows = 4;
    child<Label>(child(child(page(), "Image_1"), format("Sprite_%d", column)), "Text_1")
        .setText(season.isRecord() ? war::dateText(season["date"].number(), false) : "");
    // This text stands in for a missing season, whose date is blank and whose rows are hidden.
    child(page(), format("Text_%d", column)).setVisible(!season.isRecord());
    for (int place = 1; place <= rows; ++place) {
        Node& row = child(page(), format("ProjectNode_%d_%d", column, place));
        row.setVisible(season.isRecord());
        const Value guild = season["rank"][place - 1];
        // The check for a record comes first, so isOwn() is never asked about an empty place. The
        // handler captures season and guild by value, because it runs after this method has
        // returned.
        binding<zhankuang_item>(row).updateData(place, guild, guild.isRecord() && war_.isOwn(guild["id"]),
            [this, season, guild] {
                BUTTON_SOUND();
                openBestMembers(season, guild);
            });
    }
}

void union_battle_three_zhankuang::openBestMembers(const Value& season, const Value& guild)
{
    gNet.request(*this,
        Value::record({{"cmd", CLI_UNION_BATTLE_HISTROY_MVP}, {"saiji", season["saiji"]}, {"id", guild["id"]}}),
        [this](const Value& reply) {
            // After a failed reply, no box opens and the season table stays as it is.
            if (isSuccess(reply))
                war_.open<union_battle_mvp>(&war_.guildScene(), reply["data"]);
        });
}

union_battle_mvp::union_battle_mvp(Node* scene, const Value& records) : baseUI("ui_union/l_union_battle_mvp", scene)
{
    constexpr int light = 1212;
    Node& box = getChildByName("box");
    listViewEx& list = binding<listViewEx>(child(box, "ListView_1"));
    // Entries count from 1, records from 0. The callback keeps its own `records`, because it can
    // run after the constructor's parameter is gone.
    list.setDataChangeCallback([records](Node& row, int entry) {
        const Value player = records[entry - 1];
        Node& line = child(row, "Image_2");
        war::showPlayerName(child<Label>(line, "name"), player);
        child<Label>(line, "num").setText(Value(player["killNum"].number()).toText());
        child<Label>(line, "damage").setText(Value(player["damage"].number()).toText());
        // A row can be filled repeatedly, so the old glow goes first. Otherwise the first entry
        // would collect several, and a row reused for another entry would keep one.
        row.removeChildren(light);
        if (entry == 1) {
            SP& glow = row.add(SP::create("ui_0566"));
            glow.setTag(light);
            glow.setPosition(row.width() / 2, row.height() / 2);
            glow.setAnimation(0, "1", true);
        }
    });
    list.setTotalNum(records.size());
    list.refresh();
    closedBy(box, {"Button_1"});
    showScaleEffect(&box);
}
