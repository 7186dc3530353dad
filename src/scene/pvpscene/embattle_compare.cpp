/*
 * Compares the player's arena line-up with an opponent's, lets the player change it, and starts
 * the fight. The player's side is drawn at once, while the opponent's side waits for a reply from
 * the server, which also enables the start button. The screen and the hero list share one line-up,
 * sPVPEmbattle: a tap leads to setHero(), which changes it, and resetMyEmbattle() then redraws the
 * portraits, the power and the ticks from it. When the server accepts the fight, the line-up is
 * stored in the role's record and handed to the battle module with the opponent's data.
 */
#include "scene/pvpscene/embattle_compare.h"

#include "common/glocal.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/embattle/lineup.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/lineupheads.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"
#include "engine/tapguard.h"
#include "rules/commands.h"

namespace {

int lineUpIndexOf(const Value& uid) { return sPVPEmbattle.indexOf(uid); } // -1: not in the line-up
// Deletes the chosen opponent from the role's record, so that another opponent is chosen at random for the next fight.
void clearChosenOpponent() { gROLEDATA.ensureRecord("DataBuff").ensureRecord("JingJiChang").set("LastSelect", ""); }
bool isMainRole(const Value& uid) { return uid.id() == gROLEDATA["UserID"].id(); }

} // namespace

Embattle_compare::Embattle_compare(pvpScene& arena, const Value& opponent)
    : baseUI("ui_pvp/l_embattle_compare", &arena), arena_(arena),
      heroList_(&binding<arena_embattle>(getChildByName("embattle")))
{
    closedBy(*rootLayout(), {"Panel_mask", "Button_back"});
    getChildByName<Widget>("Button_2").onTap([this] { start(); });
    setButtonEnable(getChildByName<Widget>("Button_2"), false); // disabled until the opponent's data has arrived
    // These parts are faded in later with fadeIn(), so they start transparent. The parts in the
    // next loop grow from a small size instead, so they start hidden.
    for (const char* name : {"left/Panel_my_fight", "right/Panel_enemy_fight", "right/Panel_formation"})
        part(name).setOpacity(0);
    for (const char* name : {"Image_vs", "embattle", "right/enemy_head"})
        part(name).setVisible(false);
    arena_head& mine = binding<arena_head>(part("left/my_head"));
    mine.setDiamondPosCenter(false);
    mine.showStanding(gROLEDATA["RoleData"], arena.Rank);
    // The list calls setHero() through this pointer when a portrait is tapped, so it must be set
    // before the first tap.
    heroList_->setParent(*this);
    setUnlockLevel();
    resetMyEmbattle();
    // The bound is inclusive because the main role has a portrait besides the four heroes:
    // positions 0 to 4 are the nodes icon_1 to icon_5.
    for (std::size_t head = 0; head <= maxHeroes; ++head) {
        // Taps on a portrait must not reach the panel behind it, because a tap on the panel adds a hero.
        ownIcon(head).findAttachment<roleHeadIcon>()->base().setSwallows(true);
        ownIcon(head).findAttachment<roleHeadIcon>()->addClickCallFun([this, head](roleHeadIcon&, TouchPhase phase) {
            if (phase != TouchPhase::Ended)
                return;
            if (head == 0)
                return sceneFun.toast("主角不可以下阵！");
            // The main role is not in sPVPEmbattle, so portrait 1 belongs to entry 0. The entry is
            // read at the moment of the tap, because the heroes behind a removed one move up.
            setHero(sPVPEmbattle[head - 1]);
            tapGuard().ignoreQuickTaps(); // otherwise, a double tap would also remove the next hero, who has moved up
        });
    }
    dynamic_cast<Widget&>(part("left/Panel_my_embattle_bg")).onTap([this] { addStrongestHero(); });
    gNet.request(*this, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", opponent.id()}}),
        [this](const Value& reply) {
            if (isSuccess(reply))
                return playerInfoDataListener(reply);
            clearChosenOpponent();
            close();
        });
}

Node& Embattle_compare::part(std::string_view path) const
{
    if (Node* found = rootLayout()->findPath(path))
        return *found;
    return childNode(*rootLayout(), path); // childNode() reports the missing node
}

// --- the player's line-up ---

void Embattle_compare::setUnlockLevel()
{
    // unlockedPlaces() is one more than the number of heroes who may join. If it is 3, places 1
    // and 2 are open, and places 3 and 4 show a lock with the required level. setHero() applies
    // the same rule.
    for (int place = 1; place <= static_cast<int>(maxHeroes); ++place) {
        Node& lock = part(format("left/Panel_my_embattle_bg/Image_3_%d", place));
        lock.setVisible(place >= LineUp::unlockedPlaces());
        child<Label>(lock, "Text_level")
            .setText(format("%d级开放", cfg("commondata", format("heroPos%d", place))["value"]));
    }
}

// Must follow each change of sPVPEmbattle, because the portraits, the power and the ticks do not
// update by themselves.
void Embattle_compare::resetMyEmbattle()
{
    showLineUp(part("left/Panel_formation2"), "icon_%d", gROLEDATA["RoleData"], ownArenaHeroes());
    child<Label>(part("left/Panel_my_fight"), "AtlasLabel_1")
        .setText(Value(std::floor(arena_.calculateFightPoint())).toText());
    heroList_->showTicks();
}

// Works as a switch: a hero in the line-up leaves it, and another hero joins at its end if a place
// is free and unlocked.
void Embattle_compare::setHero(const Value& uid)
{
    if (isMainRole(uid))
        return sceneFun.toast("主角不能下阵！");
    const Value hero = sMercenaryData.getItemByKey(uid);
    Node& listNode = heroList_->nodeOfHero(uid);
    if (const int place = lineUpIndexOf(uid); place >= 0) {
        // The flight starts before the removal, while the portrait still shows this hero at this
        // place.
        fly(hero, ownIcon(static_cast<std::size_t>(place) + 1), listNode, true);
        sPVPEmbattle.removeAt(static_cast<std::size_t>(place));
        return resetMyEmbattle();
    }
    // The size before the push is also the index of the new hero. With two heroes, the new one
    // gets index 2 and appears on portrait 3, because portrait 0 is the main role.
    const std::size_t joined = sPVPEmbattle.size();
    if (joined >= maxHeroes)
        return sceneFun.toast("上阵已满！");
    if (static_cast<int>(joined) + 1 >= LineUp::unlockedPlaces())
        return sceneFun.toast("上阵位置没有解锁！");
    sPVPEmbattle.push(uid);
    resetMyEmbattle();
    // The target portrait is drawn first. Then fly() makes it transparent until the flying copy
    // arrives.
    fly(hero, listNode, ownIcon(joined + 1), false);
}

void Embattle_compare::addStrongestHero()
{
    BUTTON_SOUND();
    // The search looks only for a hero outside the line-up. Whether there is a free, unlocked
    // place is left to setHero(), which shows its own message.
    if (const Value best = strongestHero([](const Value& hero) { return lineUpIndexOf(hero["uid"]) < 0; }); !best.isNull())
        return setHero(best);
    sceneFun.toast("没有别的英雄可以上阵了");
}

// Makes a hero's portrait fly between the list and the line-up. A hero who joins is shown in the line-up when the
// portrait has arrived.
void Embattle_compare::fly(const Value& hero, Node& from, Node& to, bool leaves)
{
    constexpr double coming = 0.15, going = 0.12, fading = 0.1;
    const Ref<Widget> head = makeWidget<roleHeadIcon>();
    head->findAttachment<roleHeadIcon>()->showHero(hero);
    head->findAttachment<roleHeadIcon>()->clickEnable(false);
    Node& flying = add(head, 1);
    flying.setAnchor(0.5, 0.5);
    flying.setScale(from.scale());
    // The list and the line-up have different parent nodes, so both positions are converted
    // through screen space. They are read now, so a later rebuild of the list does not disturb the
    // flight.
    flying.setPosition(fromScreen(from.centreInScreenSpace()));
    const Vec2 end = fromScreen(to.centreInScreenSpace());
    // The fade (0.1 s) is shorter than the movement (0.12 s), so the portrait has vanished just
    // before it reaches the list.
    if (leaves)
        return flying.run(sequence({together({moveTo(going, end), fadeOut(fading)}), removeSelf()}));
    to.setOpacity(0);
    flying.run(sequence({together({moveTo(coming, end), scaleTo(coming, to.scale())}), [&to] { to.setOpacity(255); },
        removeSelf()}));
}

// --- the opponent ---

void Embattle_compare::playerInfoDataListener(const Value& player)
{
    opponent_ = player;
    arena_.selectData = player;
    arena_head& head = binding<arena_head>(part("right/enemy_head"));
    head.setDiamondPosCenter(false);
    head.showStanding(player, player["PaiMing"]);
    head.node().setVisible(true);
    SP::playOnce(head.node(), "ui_0107", "1_2", {head.node().width() / 2, head.node().height() / 2}).setScale(1.4);
    showLineUp(part("right/Panel_formation"), "icon_%d", player, player["PVPEmabattleData"]);
    child<Label>(part("right/Panel_enemy_fight"), "AtlasLabel_1")
        .setText(Value(std::floor(player["ZhanDouLi"].number())).toText());
    setButtonEnable(getChildByName<Widget>("Button_2"), true);

    // Waits, then makes the node small before showing it, so that it never flashes at full size.
    // The steps in `grow` follow.
    const auto appear = [](Node& node, double wait, std::vector<Action> grow) {
        grow.insert(grow.begin(), {delay(wait), [&node] {
            node.setScale(0.1);
            node.setVisible(true);
        }});
        node.run(sequence(std::move(grow)));
    };
    // The parts appear one after the other: the opponent's line-up from 0 to 0.2 s, the hero list
    // from 0.2 to 0.4 s, and the "VS" image from 0.4 to 0.8 s. Then the clash sounds and both
    // power values fade in.
    part("right/Panel_formation").run(fadeIn(0.2));
    appear(part("embattle"), 0.2, {scaleTo(0.2, 1).ease(backOut)});
    appear(part("Image_vs"), 0.4, {scaleTo(0.2, 1.3), scaleTo(0.2, 1), [this] {
        CLASH_SOUND();
        for (const char* power : {"left/Panel_my_fight", "right/Panel_enemy_fight"})
            part(power).run(fadeIn(0.2));
    }});
}

void Embattle_compare::start()
{
    ENTER_GAME_CLICK_SOUND();
    const Value request = Value::record(
        {{"cmd", CLI_JINGJICHANG_START}, {"data", opponent_}, {"PVPEmabattleData", sPVPEmbattle.clone()}});
    gNet.request(*this, request, [this](const Value& reply) {
        enum { UsedUp = 2, Settling, NotBound };
        if (isSuccess(reply))
            return StatPvpListener(reply);
        const auto result = resultOf(reply);
        if (result == NotBound) { // the season has ended since the opponent was chosen
            sceneFun.toast("对手已失效，请重新匹配");
            clearChosenOpponent();
            return close();
        }
        // After these failures the screen stays open, so the player can try again with the same
        // opponent and line-up.
        sceneFun.toast(result == Settling ? "赛季结算中，请稍后再来" : result == UsedUp ? "挑战次数不足" : "战斗开始失败!");
    });
}

// Runs only after the server has accepted the fight. It brings the local record up to date, so
// that the counts and the stored line-up match without another request.
void Embattle_compare::StatPvpListener(const Value& reply)
{
    constexpr int arenaGround = 4;
    const Value own = gROLEDATA.ensureRecord("DataBuff").ensureRecord("JingJiChang");
    own.add("ZhanDouCount", 1);
    own.add("Points", 1);
    gROLEDATA["RoleData"].set("PVPEmabattleData", sPVPEmbattle.clone());
    clearChosenOpponent();
    gLocal.setRoleParam(reply["hash"], {"pvpHash"});
    gBattleModule.begin(battleMode::arena,
        Value::record({{"missionId", arenaGround}, {"redList", sPVPEmbattle.clone()}, {"blueData", opponent_},
            {"type", BATTLE_TYPE::JINGJICHANG}}),
        gBattleModule.preparePVPBattle(sPVPEmbattle, opponent_));
    // This comes last, because the battle data above is still read from members of this screen.
    remove();
}

// --- the list of heroes ---

void arena_embattle::onAttach()
{
    // The row from the layout serves as a template. It is detached so that it is not shown itself,
    // and rowModel_ keeps it alive for cloning.
    rowModel_ = child(panel(), "Panel_model").detach();
    rowModel_->setVisible(true);
    for (int button = 1; button <= 4; ++button) {
        Widget& tab = child<Widget>(panel(), format("Button_%d", button));
        tab.onTap([this, &tab] {
            BUTTON_SOUND();
            selectType_ = tab.tag();
            setList();
        });
    }
    setList();
}

void arena_embattle::setList()
{
    constexpr std::size_t rowSize = 5;
    for (int button = 1; button <= 4; ++button) {
        Widget& tab = child<Widget>(panel(), format("Button_%d", button));
        tab.setBright(tab.tag() != selectType_); // the dim look marks the chosen tab
    }
    ListView& list = child<ListView>(panel(), "list_view");
    list.removeItems();
    // The stored pointers belong to portraits in the rows just removed, so both must be emptied
    // together.
    heads_.clear();
    const Value all = Value::list({gROLEDATA["RoleData"]});
    for (const Value& hero : sMercenaryData.value().items())
        all.push(hero);
    for (const Value& member : all.items()) {
        // Type 0 shows everyone. The main role's record has no "id", so its class comes from
        // "RoleType".
        if (selectType_ != 0 && heroClass(member["id"].isNull() ? member["RoleType"] : member["id"]) != selectType_)
            continue;
        // heads_ counts only the heroes who passed the filter, so a new row begins before
        // portraits 0, 5, 10 and so on, without gaps.
        if (heads_.size() % rowSize == 0)
            list.push(rowModel_->clone());
        addHead(*list.items().back(), member);
    }
    showTicks();
}

void arena_embattle::addHead(Node& row, const Value& hero)
{
    constexpr double headDistance = 130, scale = 0.98;
    // Only the main role lacks a "uid" here. The user's id takes its place, so that isMainRole()
    // recognises it later.
    const bool mainRole = hero["uid"].isNull();
    const Value uid = mainRole ? gROLEDATA["UserID"] : hero["uid"];
    roleHeadIcon& head = createWidget<roleHeadIcon>(row);
    head.node().setAnchor(0.5, 0.5);
    head.node().setScale(scale);
    // The new portrait is already a child of the row and is counted: the first is centred at 0.5 *
    // 130 = 65, the second at 195. The template row must therefore have no children of its own.
    head.node().setPosition((static_cast<double>(row.children().size()) - 0.5) * headDistance, row.height() / 2);
    head.showHero(hero);
    head.setWangguanIsVisible(mainRole);
    head.addClickCallFun([this, uid](roleHeadIcon&, TouchPhase phase) {
        // A finger that scrolled the list also ends its touch on a portrait, and that must not
        // change the line-up.
        if (phase == TouchPhase::Ended && !sceneFun.current()->dragged())
            parent_->setHero(uid);
    });
    heads_.emplace_back(uid, &head);
}

void arena_embattle::showTicks()
{
    // The main role takes part in each fight without being in sPVPEmbattle, so it needs its own
    // test.
    for (const auto& [uid, head] : heads_)
        head->setGouIsVisible(isMainRole(uid) || lineUpIndexOf(uid) >= 0);
}

Node& arena_embattle::nodeOfHero(const Value& uid) const
{
    for (const auto& [heroUid, head] : heads_)
        if (heroUid == uid)
            return head->node();
    return child(panel(), "list_view");
}
