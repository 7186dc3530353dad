/*
 * Fills a panel with another player's profile from one record, and draws round portraits for other
 * screens. onAttach() has to run first, because it binds the icon widgets that showHeroes() and
 * showAchievements() later fetch with findAttachment(). setPlayInfo() stores the record before it
 * calls these two, since they read their lists from record_ and not from a parameter.
 */
#include "scene/common/otherplayinfo.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"

namespace {

constexpr int places = 4;

std::string furthestStageText(const Value& missionId)
{
    // An id of 0 skips the table lookup. Like an id that the mission table does not know, it ends
    // in the text for players who have not started.
    const Value stage = missionId.id() ? cfg("mission", missionId) : Value();
    if (!stage.isRecord())
        return "这个人还未开始地下城的探索之旅";
    const Value mapData = dungeon::getMapDataByMissionId(missionId.id());
    // Without map data for the mission, the stage name stands alone, with no chapter name in
    // front.
    return mapData.isRecord() ? cfg("chapterMap", mapData["mapId"])["name"].text() + "  " + stage["name"].text()
                              : stage["name"].text();
}

} // namespace

void showRoundHead(const Node& place, const Value& roleType, const Value& outfit)
{
    const bool horde = cfg("rolelist", roleType)["camp"].integer() == CAMP_TYPE::HORDE;
    child<Sprite>(place, "head").setPicture(format("city/head-%s.png", playerPictureName(roleType, outfit)));
    child<Sprite>(place, "ring").setPicture(horde ? "city/ring-horde.png" : "city/ring-alliance.png");
}

Node& otherPlayInfo::part(std::string_view name) const { return childNode(getChildByName("PanelBase"), name); }

void otherPlayInfo::onAttach()
{
    // The icons in the layout are numbered from 1, not from 0.
    for (int at = 1; at <= places; ++at) {
        binding<roleHeadIcon>(part(format("mIcon_%d", at))).showRoleInfo();
        binding<Prop_icon_x>(part(format("Node_%d", at))).setTouchEnabled(false);
    }
}

void otherPlayInfo::setPlayInfo(const Value& record)
{
    record_ = record;
    const Value row = cfg("rolelist", record["RoleType"]);
    // Returns the label, so that the name can be coloured in the same statement.
    const auto write = [this](std::string_view name, std::string_view text) -> Label& {
        Label& label = child<Label>(getChildByName("PanelBase"), name);
        label.setText(text);
        return label;
    };
    write("TextName", record["RoleName"].toText()).setColour(gCon.Role_qualityColor(record["QualityLv"].integer(1)));
    write("TextLevel", "等级:" + record["Lev"].toText());
    write("TextJob", cfg("job", row["job"])["name"].toText());
    write("TextVip", format("VIP%d", record["VipLev"].integer()));
    write("TextID", "ID:" + record["playerId"].toText());
    write("TextPveDungeon", furthestStageText(record["LastMissionId"]));
    // The number is not taken from the record. A caller that knows it must call setHaoGaoDu()
    // after setPlayInfo(), because an earlier value is overwritten here.
    setHaoGaoDu(0);
    child<Sprite>(getChildByName("PanelBase"), "hall")
        .setPicture(row["camp"].integer() == CAMP_TYPE::HORDE ? "story/card-horde.png" : "story/card-alliance.png");
    child<Sprite>(getChildByName("PanelBase"), "Image_role")
        .setPicture(format("story/hero-%s-rest.png",
            playerPictureName(record["RoleType"], record["HuanHua"]["Select"])));
    showHeroes();
    showAchievements();
    SP::playOnce(part("InfoSpineNode"), "ui_0061", "1_4");
}

void otherPlayInfo::setHaoGaoDu(const Value& affinity)
{
    child<Label>(getChildByName("PanelBase"), "Text_HaoGanDuNum").setText(affinity.toText());
}

void otherPlayInfo::showHeroes()
{
    int shown = 0;
    // Entries that are not records use up no icon, so the heroes move together: hero, gap, hero
    // fills mIcon_1 and mIcon_2. Heroes beyond the fourth are left out.
    for (const Value& hero : record_["PVEEmabattleData"].items())
        if (hero.isRecord() && shown < places)
            part(format("mIcon_%d", ++shown)).findAttachment<roleHeadIcon>()->showHero(hero);
    // Hides the icons left over, which may still show heroes of a record set earlier.
    for (int at = 1; at <= places; ++at)
        part(format("mIcon_%d", at)).setVisible(at <= shown);
    part("Text_none_1").setVisible(shown == 0);
}

void otherPlayInfo::showAchievements()
{
    const Value reached = record_["ChengJiuRecode"];
    // Here the position counts: reached[0] belongs to Node_1, and an entry without a row in the
    // achievement table leaves its place empty instead of moving the others up.
    for (int at = 0; at < places; ++at) {
        Node& icon = part(format("Node_%d", at + 1));
        icon.setVisible(cfg("achievement", reached[at]).isRecord());
        if (icon.visible())
            icon.findAttachment<Prop_icon_x>()->setIcon(reached[at], 1, Prop_icon_x::Achievement);
    }
    part("Text_none_2").setVisible(reached.empty());
}
