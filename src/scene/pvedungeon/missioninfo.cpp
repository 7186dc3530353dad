#include "scene/pvedungeon/missioninfo.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gameconfigdata.h"
#include "rules/dungeon.h"
#include "rules/vip.h"
#include "scene/common/buytimes.h"
#include "scene/common/prop_icon_x.h"
#include "scene/common/roleheadicon.h"
#include "scene/pvedungeon/missionroleinfo.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace {

constexpr int enemies = 4, mostDrops = 20;

// The first stages have twins for two classes.
Value twinOf(const Value& mission)
{
    const std::int64_t type = gROLEDATA["RoleData"]["RoleType"].id();
    if (type == PROFESSION::WARRIOR && (mission.id() == 10101 || mission.id() == 10102))
        return cfg("mission", mission.id() - 1000).isRecord() ? Value(mission.id() - 1000) : mission;
    return type == PROFESSION::THIEF && mission.id() == 10102 && cfg("mission", 9202).isRecord() ? Value(9202) : mission;
}

} // namespace

StageStep StageRuns::go() const
{
    if (type != gCon.missionType_Normal && left <= 0)
        return elite ? StageStep::NoMoreRuns : StageStep::BuyStageRuns;
    return shared > 0 ? StageStep::Go : shared < sharedMost ? StageStep::BuyRuns : StageStep::NoMoreRuns;
}

StageStep StageRuns::sweep() const
{
    if (left <= 0)
        return elite ? StageStep::NoMoreRuns : StageStep::BuyStageRuns;
    return left <= shared ? StageStep::Go : StageStep::BuyRuns;
}

missionInfoUI::missionInfoUI(pveDungeonScene& scene, const Value& missionId) : baseUI("ui_pvedungeon/l_missioninfoui", &scene), scene_(&scene)
{
    gROLEDATA.needRecord("DataBuff").needRecord("ShuaBen").set("ShuaXinTime", 0);
    Node& bg = background();
    child<Widget>(bg, "ButtonClose").onTap([this] { close(); });
    child<Widget>(bg, "ButtonGo").onTap([this] {
        BUTTON_SOUND();
        if (const StageStep step = runs().go(); step != StageStep::Go)
            return refuse(step);
        scene_->showEmbattleUI(missionId_);
        scene_->hideMissionInfoUI();
    });
    child<Widget>(bg, "ButtonGuaJi").onTap([this] {
        BUTTON_SOUND();
        if (const StageStep step = runs().sweep(); step != StageStep::Go)
            return refuse(step);
        scene_->sendShuaBenStart(missionId_, runs().left);
    });
    child<Widget>(bg, "ButtonAddTime").onTap([this] {
        BUTTON_SOUND();
        if (runs().elite)
            return sceneFun.toast("精英副本不能购买挑战次数");
        refuse(row_["type"].integer() == gCon.missionType_Normal ? StageStep::BuyRuns : StageStep::BuyStageRuns);
    });
    child<Widget>(childNode(bg, "ImageCoolDownBg"), "ButtonSpeedUp").onTap([this] {
        BUTTON_SOUND();
        scene_->sendShuaBenEnd(true);
    });
    updateUI(twinOf(missionId));
}

StageRuns missionInfoUI::runs() const
{
    return {static_cast<int>(row_["type"].integer()), dungeon::getTypeByMissionId(missionId_.id()) == DUNGEON_TYPE::DIFFCULT,
        row_["performNumMax"].number() - record_["count"].number(), gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number(),
        cfg("commondata", "shuaBenCountMax")["value"].number()};
}

void missionInfoUI::updateUI(const Value& missionId)
{
    if (missionId.id())
        missionId_ = missionId;
    record_ = sMission.getItemByKey(missionId_.shown());
    row_ = cfg("mission", missionId_);
    if (!row_.isRecord())
        return logError("invalid mission id = %s", missionId_.shown());
    Node& bg = background();
    child<Label>(bg, "FontLabelName").setText(row_["name"].text());
    child<Label>(bg, "TextDesc").setText(row_["describe"].text());
    const int stars = static_cast<int>(record_["getStarNum"].integer()), type = dungeon::getTypeByMissionId(missionId_.id());
    for (int star = 1; star <= gCon.dungeonStar_NUMBER; ++star)
        childNode(bg, format("ImageStar%d", star)).setVisible(star <= stars);
    childNode(bg, "SpriteHero").setVisible(type == DUNGEON_TYPE::HERO);
    childNode(bg, "SpriteDiffcult").setVisible(type == DUNGEON_TYPE::DIFFCULT);
    showEnemies();
    showDrops();

    const StageRuns now = runs();
    const bool own = now.type != gCon.missionType_Normal;
    child<Label>(bg, "TextLastTimeNum").setText(own ? format("%d/%d", static_cast<int>(now.left), row_["performNumMax"].integer())
                                                    : format("%d/%d", static_cast<int>(now.shared), static_cast<int>(now.sharedMost)));
    childNode(bg, "ButtonAddTime").setVisible(own ? now.left <= 0 : now.shared < now.sharedMost);
    const bool sweeps = stars > 0 && !now.elite && own, waits = gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinTime"].number() != 0;
    Node& sweep = childNode(bg, "ButtonGuaJi");
    sweep.setVisible(sweeps && !waits);
    child<Label>(sweep, "num").setText(std::to_string(static_cast<int>(now.left)));
    childNode(bg, "ImageCoolDownBg").setVisible(sweeps && waits);
}

void missionInfoUI::showEnemies()
{
    for (int slot = 1; slot <= enemies + 1; ++slot) {
        const bool boss = slot > enemies;
        const Value id = row_[boss ? "boss" : format("enemyTeam%d", slot)];
        Node& icon = childNode(background(), format("EnemyIcon_%d", slot));
        icon.setVisible(id.id() != 0);
        if (!id.id())
            continue;
        Node& holder = childNode(icon, "RoleHeadIcon");
        roleHeadIcon& head = holder.attached<roleHeadIcon>() ? *holder.attached<roleHeadIcon>() : binding<roleHeadIcon>(holder);
        head.setInfo(id);
        head.setRarityFrim(row_[boss ? "rarityboss" : format("rarity%d", slot)]);
        head.addClickCallFun([this, id](roleHeadIcon&, TouchPhase phase) {
            if (phase == TouchPhase::Ended)
                make<missionRoleInfoUI>(owner(), id)->open();
        });
        childNode(icon, "BossIcon").setVisible(boss);
    }
}

void missionInfoUI::showDrops()
{
    ListView& list = child<ListView>(background(), "ListView_prop");
    if (!list.data()["model"].boolean()) {
        list.data().set("model", true);
        list.setModel(list.item(0)->clone());
    }
    list.removeItems();
    for (int drop = 1; drop <= mostDrops; ++drop) {
        const Value id = row_[format("dropPropsId%d", drop)];
        if (!id.id())
            break;
        Prop_icon_x& icon = binding<Prop_icon_x>(childNode(list.pushModel(), "icon"));
        icon.setIcon(id, 1);
        icon.setShowPropInfoBox(true);
        icon.setSwallowEnabled(false);
    }
}

void missionInfoUI::refuse(StageStep step)
{
    if (step == StageStep::NoMoreRuns)
        return sceneFun.toast("副本次数已达上限！");
    if (step != StageStep::BuyStageRuns)
        return promptBoxBuyTimeUI();
    if (const Ref<Node> box = screens::panel("buyHeroBossTimes", Value::record({{"missionId", missionId_}, {"bought", record_["VipBuyBossCount"]}, {"most", gVip.getDailyHeroBossBuyCount()}})))
        scene_->add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void missionInfoUI::close()
{
    BUTTON_SOUND();
    if (runs().elite)
        scene_->showChapterListUI(DUNGEON_TYPE::DIFFCULT);
    else
        scene_->showMissionMapUI();
    scene_->hideMissionInfoUI();
}
