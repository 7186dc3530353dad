/*
 * Shows the ranking as a list, and the team of the player who is tapped in it. showPlayers()
 * stores the rows in players_, drops the selection and redraws; the list's callback then fills the
 * places from players_. A tap goes through select(), which fills the headline from the row at once
 * and requests the full record; setFormation() draws the team when the reply arrives. Ranks count
 * from 1, while indices into players_ count from 0.
 */
#include "scene/pvpscene/paimingui.h"

#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/dropdown.h"
#include "scene/common/listviewex.h"
#include "scene/pvpscene/lineupheads.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/layout.h"

// --- a row ---

void arena_rank_item::onAttach()
{
    Node& panel = getChildByName("Panel_main");
    // setItemInfo() looks this portrait up again and dereferences it unchecked, so it has to be
    // attached here first.
    binding<mainRoleHeadIcon>(child(panel, "head"));
    setSelect(false);
}

void arena_rank_item::setSelect(bool selected) { child(getChildByName("Panel_main"), "Image_select").setVisible(selected); }

void arena_rank_item::setFrmAndIcon(bool shown)
{
    Node& panel = getChildByName("Panel_main");
    for (const char* part : {"Image_frm", "Image_headfrm", "head"})
        child(panel, part).setVisible(shown);
    child(panel, "Image_select").setVisible(false);
    child(panel, "Image_light").setVisible(false);
    child(panel, "Panel_info").setX(shown ? 169.7 : 80);
}

void arena_rank_item::setItemInfo(const Value& row, int rank)
{
    constexpr int medals = 3;
    Node& panel = getChildByName("Panel_main");
    const Value role = row["RoleData"];
    const bool taken = role.isRecord();
    for (const char* part : {"head", "Panel_info", "Text_score", "Image_score"})
        child(panel, part).setVisible(taken);
    for (const char* part : {"Image_light", "Text_nobody"})
        child(panel, part).setVisible(!taken);
    Sprite& badge = child<Sprite>(panel, "Image_rank");
    // Ranks 1 to 3 use the medals 35.png to 37.png; from 4 on, the plate 90.png carries the number
    // as text.
    badge.setPicture(format("images/ui/pvp/%d.png", rank <= medals ? 34 + rank : 90));
    badge.setSize(69, rank <= medals ? 90 : 72);
    child(panel, "Text_rank").setVisible(rank > medals);
    child<Label>(panel, "Text_rank").setText(std::to_string(rank));
    // An empty place ends here: its name and score keep their old text, but the parts that hold
    // them were hidden above.
    if (!taken)
        return;
    const Node& info = child(panel, "Panel_info");
    Label& name = child<Label>(info, "Text_name");
    name.setText(role["RoleName"].toText());
    name.setColour(gCon.Role_qualityColor(role["QualityLv"].integer(1)));
    child<Label>(info, "Text_zhanli").setText(Value(std::floor(role["ZhanDouLi"].number())).toText());
    // JiFen is divided by 100 and rounded down: 12345 is shown as 123.
    child<Label>(panel, "Text_score").setText(Value(std::floor(role["JiFen"].number() / 100)).toText());
    mainRoleHeadIcon& head = *child(panel, "head").findAttachment<mainRoleHeadIcon>();
    head.setRoleId(role["RoleType"]);
    head.setQuality(role["QualityLv"].integer(1));
    head.setHuanHua(role["RoleType"], role["HuanHua"]["Select"]);
}

// --- the ranking ---

paimingUI::paimingUI(pvpScene& arena)
    : baseUI("ui_pvp/paihangbangUI", &arena), arena_(arena), list_(&binding<listViewEx>(part("list_view"))),
      currItem_(&binding<arena_rank_item>(part("curr_item")))
{
    closedBy(getChildByName("Panel_main"), {"Panel_mask", "Button_colse"});
    currItem_->setFrmAndIcon(false);
    // The slots need their rows attached before the first refresh, because the callback below
    // dereferences them unchecked.
    for (Node* const slot : list_->list().items())
        binding<arena_rank_item>(child(*slot, "row"));
    list_->setMask(&part("Image_up"), &part("Image_down"));
    list_->setDataChangeCallback([this](Node& slot, int rank) {
        arena_rank_item& row = *child(slot, "row").findAttachment<arena_rank_item>();
        // The list has 20 places even if there are fewer players; a place past the end of players_
        // gets a missing row and is drawn as empty.
        row.setItemInfo(players_[rank - 1], rank);
        row.setSelect(rank == currid_);
    });
    list_->setTotalNum(maxPlaces);
    list_->list().onSelect([this](std::size_t entry) { select(static_cast<int>(entry) + 1); });
    addSeasons();
    showPlayers(arena.rankData);
}

void paimingUI::showPlayers(const Value& rows)
{
    players_ = rows;
    // Reset before the refresh, whose callback compares ranks with currid_; 0 matches no row.
    currid_ = 0;
    clearFormation();
    list_->reset();
    list_->refresh();
}

void paimingUI::addSeasons()
{
    constexpr std::int64_t pastSeasons = 4;
    Drop_down_list& seasons = binding<Drop_down_list>(part("seaseonList"));
    const auto add = [&seasons](std::int64_t season) {
        const Ref<Widget> item = copyLayout("ui_pvp/n_season_drop_list_item");
        Widget& panel = child<Widget>(*item, "Panel_item");
        child<Label>(panel, "Text_title").setText(format("S%d赛季", season));
        panel.setTag(static_cast<int>(season));
        seasons.setItem(item);
    };
    const std::int64_t currentSeason = arena_.SaiJiId.integer(1);
    add(currentSeason); // a closed drop-down list shows its first item; the seasons to choose from follow below it
    // In season 7 this adds 7, 6, 5 and 4; in season 2, only 2 and 1, because the loop stops above
    // 0.
    for (std::int64_t season = currentSeason; season > std::max<std::int64_t>(0, currentSeason - pastSeasons); --season)
        add(season);
    seasons.setCallBackFun([this](Widget& option, TouchPhase phase) {
        if (phase == TouchPhase::Ended)
            showSeason(option.tag());
    });
}

void paimingUI::showSeason(std::int64_t season)
{
    // The arena already holds the current ranking, so only other seasons are requested.
    if (season == arena_.SaiJiId.integer(1))
        return showPlayers(arena_.rankData);
    gNet.request(*this, Value::record({{"cmd", CLI_LOAD_SAIJI_HISTORY}, {"SaiJiId", season}}),
        [this](const Value& reply) {
            if (!isSuccess(reply))
                sceneFun.toast("这个赛季的排行没有读到");
            // Shows an empty list after an error, so that the ranking of another season does not stay in view.
            showPlayers(isSuccess(reply) ? reply["data"] : Value::list());
        });
}

// --- the selected player ---

void paimingUI::clearFormation()
{
    part("Panel_nobody").setVisible(true);
    part("streak").setVisible(false);
    currItem_->node().setVisible(false);
    // The figures are removed because setFormation() makes new ones; the icons are only hidden
    // because showLineUp() uses them again.
    for (int member = 1; member <= teamSize; ++member) {
        child(part("Panel_show"), format("Node_pos_%d", member)).removeChildren();
        child(part("Panel_show"), format("role%d", member)).setVisible(false);
    }
}

void paimingUI::select(int rank)
{
    BUTTON_SOUND();
    currid_ = rank;
    list_->refresh();
    // Takes the previous team away while the reply is awaited; an empty place leaves the panel
    // like this.
    clearFormation();
    const Value row = players_[rank - 1];
    if (!row.isRecord())
        return;
    part("Panel_nobody").setVisible(false);
    part("streak").setVisible(true);
    currItem_->setItemInfo(row, rank);
    // Has to follow setItemInfo(), which makes the portrait visible again.
    currItem_->setFrmAndIcon(false);
    currItem_->node().setVisible(true);
    gNet.request(*this, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", row["UserID"]}}),
        [this](const Value& reply) {
            if (isSuccess(reply))
                setFormation(reply);
        });
}

void paimingUI::setFormation(const Value& player)
{
    const Node& panel = part("Panel_show");
    const Value heroes = player["PVPEmabattleData"];
    showLineUp(panel, "role%d", player, heroes);
    const auto stand = [&panel](int member, const Ref<roleBase>& figure) {
        Node& place = child(panel, format("Node_pos_%d", member));
        // Two taps on one row bring two replies; without this, the second team would be added on
        // top of the first.
        place.removeChildren();
        place.add(figure).notForBattle();
    };
    // A missing outfit and 0 both become 1.
    const auto outfit = static_cast<int>(std::max<std::int64_t>(1, player["HuanHua"]["Select"].integer(1)));
    stand(1, roleBase::create3StageRole(player["RoleType"].id(), player, 0, {}, outfit));
    // Place 1 belongs to the main role, so hero 0 stands on place 2 and at most four heroes fit.
    for (int hero = 0; hero < std::min<int>(teamSize - 1, static_cast<int>(heroes.size())); ++hero)
        stand(hero + 2, roleBase::create(heroes[hero]["id"].id()));
}
