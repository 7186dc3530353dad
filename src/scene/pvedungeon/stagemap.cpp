#include "scene/pvedungeon/stagemap.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gameconfigdata.h"
#include "net/gnet.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/buytimes.h"
#include "scene/common/gotpropsui.h"
#include "scene/common/new_get_reward_box.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/scenefun.h"
#include "tools/commontools.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace {

constexpr int stages = 15, nodesPerChest = 3;
enum ChestState { closed, taken, waiting };
constexpr const char* chestPictures[] = {"stage/chest-shut.png", "stage/chest-taken.png", "stage/chest-waiting.png"};

Value rewardsOf(const Value& set)
{
    Value list = Value::list();
    for (const Value& one : propsetid(set).items())
        list.push(Value::record({{"id", one["id"]}, {"count", one["num"]}}));
    return list;
}

void bob(Node& node) { node.run(forever(sequence({moveBy(1, {0, 8}).ease(sineInOut), moveBy(1, {0, -8}).ease(sineInOut)}))); }

} // namespace

// --- a stage ---

void missionNode::setInfo(const Value& missionId, const Value& currentMission, pveDungeonScene& scene)
{
    const Value record = sMission.getItemByKey(missionId.shown()), row = cfg("mission", missionId);
    const bool open = record.isRecord();
    const int stars = static_cast<int>(record["getStarNum"].integer()), type = static_cast<int>(row["type"].integer());
    const bool next = open && missionId.id() == currentMission.id() && stars == 0;
    new_ = next && type == gCon.missionType_Normal;

    getChildByName("PanelNormal").setVisible(type == gCon.missionType_Normal);
    getChildByName("NodeElite").setVisible(type == gCon.missionType_Elite);
    getChildByName("NodeBoss").setVisible(type == gCon.missionType_Boss);
    Node& pin = getChildByName("NodeNewEffect");
    pin.setVisible(next);
    if (next)
        bob(pin);
    if (type == gCon.missionType_Normal) {
        Node& look = getChildByName("PanelNormal");
        childNode(look, "SpriteOpen").setVisible(new_);
        child<Sprite>(look, "stone").setPicture(open ? "stage/done.png" : "stage/closed.png");
    } else {
        Node& look = getChildByName(type == gCon.missionType_Boss ? "NodeBoss" : "NodeElite");
        childNode(look, "SpriteOpen").setVisible(open);
        childNode(look, "SpriteLocked").setVisible(!open);
        for (int star = 1; star <= gCon.dungeonStar_NUMBER; ++star)
            if (Node* shown = look.find(format("SpriteStar_%d", star)))
                shown->setVisible(star <= stars);
        if (type == gCon.missionType_Boss)
            child<Label>(childNode(look, "SpriteNameBg"), "TextName").setText(cfg("rolelist", row["uiEnemyId"])["name"].text());
        else
            childNode(look, "SpriteBossIcon").setVisible(!open);
        Node& model = childNode(look, "NodeRoleModel");
        const Value enemy = cfg("rolelist", row["uiEnemyId"]);
        const double scale = type == gCon.missionType_Boss ? 0.85 : 0.6;
        const Ref<SP> figure = SP::create("-" + enemy["res"][0].text(), open ? 0 : -10000);
        figure->setAnimation(0, next ? enemy["paoName"].text() : enemy["daijiName"].text(), true);
        figure->setScale(enemy["dungeonMapScale"].number(0.5) * scale / 0.5);
        figure->setMirrored(!open || next);
        figure->setPosition(model.position());
        look.add(figure, 1);
        model.setVisible(false);
    }
    Widget& touch = getChildByName<Widget>("PanelBase");
    touch.setTouchable(false);
    if (!new_ && (!open || type == gCon.missionType_Normal))
        return;
    touch.onTap([missionId, &scene] {
        BUTTON_SOUND();
        dungeon_data.clearGuideMissionInfo();
        scene.showMissionInfoUI(missionId);
    });
    touch.setSwallows(false);
}

// --- the place ---

mapUI::mapUI(pveDungeonScene& scene, const Value& mapId) : baseUI("ui_pvedungeon/l_missionmapui", &scene), scene_(&scene)
{
    child<Widget>(*rootLayout(), "ButtonBack").onTap([this] {
        BUTTON_SOUND();
        dungeon_data.clearGuideMissionInfo();
        if (!guided_.isNull())
            return sceneFun.popScene();
        scene_->showChapterListUI(0);
        scene_->hideMissionMapUI();
    });
    child<Widget>(childNode(*rootLayout(), "Panel_count"), "ButtonAddTime").onTap([this] {
        BUTTON_SOUND();
        if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() >= cfg("commondata", "shuaBenCountMax")["value"].number())
            return sceneFun.toast("副本次数已达上限！");
        promptBoxBuyTimeUI();
    });
    if (const auto heroes = dynamic_cast<Widget*>(rootLayout()->find("ButtonRoleFun")))
        heroes->onTap([] {
            BUTTON_SOUND();
            screens::push("rolegrowscene", Value::record({{"type", 1}}));
        });
    child<Widget>(*rootLayout(), "PanelBox").onTap([this] {
        BUTTON_SOUND();
        const Value record = sMissionMap.getItemByKey(row_["id"].shown());
        const dungeon::Id map = row_["id"].id();
        const bool got = record["isGetRewards"].integer() == 1, all = dungeon::getMissionMapStarNum(map) >= dungeon::getMissionMapStarMax(map);
        showBox("images/ui/pvedungeon/image30.png", rewardsOf(row_["awardProps"]), got ? taken : all ? waiting : closed, [map] {
            gNet.SendPack(Value::record({{"cmd", CLI_PVEDUNGEON_GETREWARD}, {"missionMapId", map}}));
        });
    });
    for (int cloud = 1; cloud <= 3; ++cloud)
        childNode(childNode(*rootLayout(), "PanelYun"), format("ImageYun_%d", cloud))
            .run(forever(sequence({moveBy(20.0 + cloud * 6, {-120, 0}).ease(sineInOut), moveBy(20.0 + cloud * 6, {120, 0}).ease(sineInOut)})));
    setMissionId(mapId);
}

void mapUI::onEnter()
{
    baseUI::onEnter();
    updateCount();
}

void mapUI::setMissionId(const Value& mapId)
{
    row_ = cfg("chapterMap", mapId);
    updateUI(true);
}

void mapUI::updateUI(bool enters)
{
    guided_ = dungeon_data.GuideMissionInfo["missionId"];
    build();
    showStars();
    updateCount();
    scrollToNext();
    if (!enters)
        return;
    // Its controls come in from their edges.
    const auto slideIn = [this](const char* name, Vec2 from) {
        Node& node = childNode(*rootLayout(), name);
        node.slide(from);
        node.run(moveBy(0.3, from * -1.0).ease(sineOut));
    };
    slideIn("PanelBox", {0, -250});
    slideIn("ButtonRoleFun", {0, -250});
    slideIn("Panel_count", {0, -180});
    slideIn("ButtonBack", {0, 250});
    if (picture_) {
        picture_->setOpacity(0);
        picture_->run(fadeIn(0.3));
    }
}

void mapUI::build()
{
    ScrollView& view = child<ScrollView>(*rootLayout(), "ScrollView");
    view.removeChildren();
    const std::string file = row_["mapRes"].text();
    const Ref<Widget> picture = widgetLayout("ui_dungeon_map/" + file.substr(0, file.find('.')));
    view.setInnerSize(picture->size());
    view.add(picture);
    picture_ = picture.get();
    child<Label>(*picture, "FontLabelName").setText(row_["name"].text());
    const int type = dungeon::getTypeByMapId(row_["id"].id()) == DUNGEON_TYPE::NORMAL ? DUNGEON_TYPE::NORMAL : DUNGEON_TYPE::HERO;
    const Value current = dungeon::getCurrMissionIdByType(type);
    int made = 0;
    for (int slot = 1; slot <= stages; ++slot) {
        const Value mission = row_[format("MissionId%d", slot)];
        Node& anchor = childNode(*picture, format("Node_%d", slot));
        anchor.setZ(1000 - anchor.y());
        if (!mission.id())
            continue;
        createWidget<missionNode>(anchor).setInfo(mission, current, *scene_);
        if (++made % nodesPerChest != 0)
            continue;
        Node& place = childNode(*picture, format("Node_box_%d", made / nodesPerChest));
        place.setZ(1000 - place.y());
        ImageView& chest = place.add(make<ImageView>(chestPictures[dungeon::getMissionChestState(mission.id())]));
        chest.setName("chest" + mission.shown());
        chest.setScale(0.8);
        chest.onTap([this, mission] { chestTapped(mission); });
        chest.setSwallows(false);
    }
}

void mapUI::scrollToNext()
{
    int next = stages;
    for (int slot = stages; slot >= 1; --slot) {
        const Value mission = row_[format("MissionId%d", slot)];
        const Value record = sMission.getItemByKey(mission.shown());
        if (guided_.isNull() ? record.isRecord() && record["getStarNum"].integer() == 0 : mission.id() == guided_.id())
            next = slot;
    }
    ScrollView& view = child<ScrollView>(*rootLayout(), "ScrollView");
    const double room = picture_->width() - view.width();
    const double x = childNode(*picture_, format("Node_%d", next)).x();
    view.jumpTo(room > 0 ? std::clamp((x - view.width() / 2) / room * 100, 0.0, 100.0) : 0, 0);
}

void mapUI::updateCount()
{
    Node& panel = childNode(*rootLayout(), "Panel_count");
    child<Label>(panel, "TextTimeNum").setText(format("%d/%d", gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].integer(), cfg("commondata", "shuaBenCountMax")["value"].integer()));
    child<Label>(panel, "Text_desc_time").setText(cfg("commondata", "pvecd")["value"].shown() + "分钟");
}

// --- what the road pays ---

void mapUI::showStars()
{
    const dungeon::Id map = row_["id"].id();
    const int stars = dungeon::getMissionMapStarNum(map), most = dungeon::getMissionMapStarMax(map);
    const bool got = sMissionMap.getItemByKey(row_["id"].shown())["isGetRewards"].integer() == 1, all = stars >= most;
    Node& box = childNode(*rootLayout(), "PanelBox");
    childNode(box, "RewardBoxOpen").setVisible(got);
    childNode(box, "RewardBoxEnable").setVisible(!got && all);
    childNode(box, "RewardBoxClose").setVisible(!got && !all);
    child<Label>(box, "Text_count").setText(format("%d/%d", stars, most));
}

// What a chest holds, with a button that takes it or says why not.
void mapUI::showBox(std::string_view title, const Value& rewards, int state, std::function<void()> claim)
{
    const auto box = make<gotPropsUI>(scene_, rewards);
    box->setTitleFileName(title);
    Widget& button = box->ButtonSure();
    auto& sure = dynamic_cast<Button&>(button);
    sure.setCaption(state == waiting ? "领取" : state == taken ? "已领取" : "未达成");
    sure.setBright(state == waiting);
    button.onTap([claim = std::move(claim), state, box = box.get()] {
        if (state == waiting)
            claim();
        box->touchEvent(TouchPhase::Ended);
    });
    box->getChildByName<Widget>("PanelMask").onTap([box = box.get()] { box->closeUI(); });
    scene_->add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void mapUI::chestTapped(const Value& missionId)
{
    BUTTON_SOUND();
    showBox("images/ui/pvedungeon/33.png", rewardsOf(cfg("mission", missionId)["mapchest"]), dungeon::getMissionChestState(missionId.id()), [missionId] {
        gNet.SendPack(Value::record({{"cmd", CLI_FUBEN_BAOXIANG_LINGQU}, {"id", missionId}}));
    });
}

void mapUI::updateChest(const Value& missionId)
{
    if (const auto chest = picture_ ? dynamic_cast<Sprite*>(picture_->findDeep("chest" + missionId.shown())) : nullptr)
        chest->setPicture(chestPictures[taken]);
    NewGetPropsUI::open(rewardsOf(cfg("mission", missionId)["mapchest"]));
}

void mapUI::starsRewarded(bool good)
{
    if (!good)
        return;
    if (const Value record = sMissionMap.getItemByKey(row_["id"].shown()); record.isRecord())
        record.set("isGetRewards", 1);
    showStars();
    NewGetPropsUI::open(rewardsOf(row_["awardProps"]));
}
