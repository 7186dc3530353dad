/*
 * Fills and runs the info pane for the selected expedition: its map, enemies, team, rewards,
 * chest, strength and healing. setUpInfo() binds the icons once. After that,
 * updateCurTaskAssemble() prepares a newly selected task and updateTaskInfo() redraws the pane
 * through the show methods. The selected task's id, its team in dailytask_data and its run record
 * decide what is drawn. Changes to the team go through sendComputerFonce(), and
 * backComputerFonce() redraws the pane with the new figures. Starting, healing and claiming only
 * send a request, and the matching back methods for starting and healing update the screen.
 */
#include "scene/dailytask/dailytaskui.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "map/map.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/itemid.h"
#include "rules/rewards.h"
#include "rules/timeutil.h"
#include "scene/base/messageboxes.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/dailytask/dailyroleicon.h"
#include "scene/dailytask/dailytaskpopups.h"
#include "scene/dailytask/selectrolelist.h"
#include "scene/pvedungeon/missionroleinfo.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <cmath>

namespace {

// Tier 1 is hero experience, while tiers 2 and 3 take their items from the task's rewardSet2 and
// rewardSet3.
constexpr int tiers = 3;
// A row of icons has seven places, counted from 1. For a team with one to four members, these lists name the places at
// which their icons are shown.
constexpr int enemyPlaces[][4] = {{4}, {3, 5}, {2, 4, 6}, {1, 3, 5, 7}};
// Teams of one to three heroes stand one place further right than as many enemies. Four heroes
// need both ends of the row, so their places are the same as those of the enemies.
constexpr int heroPlaces[][4] = {{5}, {4, 6}, {3, 5, 7}, {1, 3, 5, 7}};
// The icons of the rewards: node, tier, and index of the item in the tier's rewards.
struct Reward {
    const char* node;
    int tier;
    std::size_t rewardIndex;
};
// The order must match rewards_, because setUpInfo() and showRewards() use one index for both
// arrays.
constexpr Reward rewards[] = {{"PropIcon_1_1", 1, 0}, {"PropIcon_2_1", 2, 0}, {"PropIcon_2_2", 2, 1},
    {"PropIcon_3_1", 3, 0}, {"PropIcon_3_2", 3, 1}};

} // namespace

// Must run before place() moves an icon, because the seven places are worked out from where the
// layout puts the first two icons.
void dailyTaskUI::setUpInfo()
{
    const auto bind = [this](const char* name, std::array<dailyRoleIcon*, 4>& icons, std::array<double, 7>& places) {
        for (std::size_t at = 0; at < icons.size(); ++at)
            icons[at] = &binding<dailyRoleIcon>(infoPart(format(name, at + 1)));
        // Neighbouring icons in the layout are two places apart. With the first two at x 100 and
        // 180, halfDistance is 40 and the seven places are 100, 140, 180 and so on up to 340.
        const double first = icons[0]->node().x(), halfDistance = (icons[1]->node().x() - first) / 2;
        for (std::size_t at = 0; at < places.size(); ++at)
            places[at] = first + halfDistance * static_cast<double>(at);
    };
    bind("Enemy_%d", enemies_, enemyIconPosXList);
    bind("Self_%d", team_, selfIconPosXList);
    for (std::size_t at = 0; at < rewards_.size(); ++at) {
        rewards_[at] = &binding<propIcon>(infoPart(rewards[at].node));
        rewards_[at]->onTap([](const Value& id) { Prop_tips_UI::open(id); });
    }
    // Every box gets the same handler in both looks. sendGetAward() itself ignores taps while
    // there is no reward to claim.
    for (int tier = 1; tier <= tiers; ++tier)
        for (const char* state : {"Lock", "Open"})
            infoPart<Widget>(format("Box_%d_%s", tier, state)).onTap([this] { sendGetAward(); });
    // The order of -1 puts the glow behind the button's other children.
    SP& glow = infoPart<Widget>("ButtonBegin").add(SP::create("ui_0381"), -1);
    glow.setPosition(infoPart("ButtonBegin").width() / 2, infoPart("ButtonBegin").height() / 2);
    glow.setScale(0.75);
    glow.setAnimation(0, "1_2", true);
    infoPart<Widget>("ButtonBegin").onTap([this] { start(); });
    infoPart<Widget>("ButtonAotoSet").onTap([this] { AotoSetRole(); });
    infoPart<Widget>("ButtonAddHp").onTap([this] { heal(); });
}

// --- selecting a task ---

void dailyTaskUI::updateCurTaskAssemble()
{
    // With no task there is no team or map to prepare, and updateTaskInfo() hides the pane.
    if (selected() == 0)
        return;
    // The team of a waiting task is only a plan, so a member may have left with another expedition
    // since it was made. Such members are dropped before the strength is requested. The teams of
    // started expeditions are left alone.
    if (DailyTaskData::state(selected()) == ExpeditionWaiting) {
        for (AssembleSlot& slot : dailytask_data.assembly(selected()))
            if (slot.type != EmptySlot && DailyTaskData::isOnExpedition(slot.type, slot.uid))
                slot = {};
        sendComputerFonce();
    }
    showMap();
    playResult();
}

// Shows the map of the first mission in the task's chapter. CurShowMap remembers what is on
// screen, so tasks that share a map don't build it again, and a missing map leaves the old one in
// place.
void dailyTaskUI::showMap()
{
    const Value stage = cfg("chapterMap", row()["chapter"])["MissionId1"], map = cfg("mission", stage)["mapId"];
    if (map.id() == 0 || map.id() == CurShowMap)
        return;
    CurShowMap = map.id();
    Node& holder = childNode(infoPart("window"), "NodeMap");
    holder.removeChildren();
    holder.add(BattleMap::create(CurShowMap, 0)).setScale(0.7);
}

// Redraws the whole pane from the current data. Pass true for skipPower when the strength has just
// arrived. Otherwise each redraw of a started expedition would request it again, and the answer
// would cause another redraw.
void dailyTaskUI::updateTaskInfo(bool skipPower)
{
    if (selected() == 0) {
        pane().setVisible(false);
        return sceneFun.toast("当前类型无任务，请刷新获取新的任务！");
    }
    const Value task = row(), record = run();
    const auto state = DailyTaskData::state(selected());
    // `healthLeft` is the part of the enemies' health that is left, from 0 to 1. `fights` is the number of fights in
    // the whole expedition.
    const double fights = std::max(1.0, record["maxCount"].number());
    // With 2 of 5 fights over, the enemies have 0.6 of their health left. The minimum of 1 for
    // `fights` avoids a division by zero when the record has no maxCount.
    const double healthLeft = 1 - record["currCount"].number() / fights;
    // While the expedition runs, the fights that are over count as progress. In the other states
    // only the fights that were won count.
    const double done = record[state == ExpeditionRunning ? "currCount" : "winCount"].number() / fights;

    for (int type = 1; type <= 3; ++type)
        infoPart(format("TypeIcon%d", type)).setVisible(type == task["type"].integer());
    infoPart<Label>("Text_Name").setText(task["name"].toText());
    infoPart<Label>("Text_Name").setColour(gCon.DailyTaskQualityColor(task["rarity"].integer()));
    // The small addition makes up for rounding errors. For 29 of 100 fights and a required number
    // of 100, the product is slightly below 29, and floor alone would give 28.
    const auto count = static_cast<std::int64_t>(std::floor(task["numRequire"].number() * done + 1e-6));
    const bool isEscort = task["type"].integer() == gCon.DailyTask_Escort;
    // An escort's text is used as it stands. The other texts are format strings that take the
    // number reached and the number required.
    infoPart<Label>("TextDesc")
        .setText(isEscort ? task["spec"].text() : format(task["spec"].view(), count, task["numRequire"].integer()));
    Node& times = infoPart("SpriteTimeInfoBg");
    child<Label>(times, "TextExp").setText(task["rewardExp"].toText());
    // The time of a running expedition is left to updateEachSecond(). A waiting task shows its
    // full length, stored in minutes and turned into seconds here, and an ended one shows zero.
    if (state != ExpeditionRunning)
        child<Label>(times, "TextTime")
            .setText(TimeUtil::durationText(state == ExpeditionWaiting ? task["time"].number() * 60 : 0));
    infoPart<Label>("TextForceEnemy").setText(cfg("enemyset", task["enemySet"])["ability"].toText());
    child<Label>(infoPart("ButtonAddHp"), "TextCostNum").setText(healCost() == 0 ? "免费" : Value(healCost()).toText());

    showRewards();
    showEnemies(healthLeft);
    showTeam();
    showChest();
    showForces();
    // Sets the heal button and its countdown at once instead of leaving them as they were until
    // the next frame.
    updateDaoJiShi(gTime.getServerTime());
    pane().setVisible(true);
    // Waiting tasks are left out because updateCurTaskAssemble() and the methods that change the
    // team already send this request for them.
    if (state != ExpeditionWaiting && !skipPower)
        sendComputerFonce();
}

// Shows the reward icons and stars. Whatever lies above the reached tier is grey. Until the
// expedition has ended, only tier 1 counts as reached.
void dailyTaskUI::showRewards()
{
    const auto state = DailyTaskData::state(selected());
    const std::int64_t reachedTier = state == ExpeditionResolved || state == ExpeditionClaimed
        ? DailyTaskData::stars(run())
        : 1;
    const auto hasMember = [this](int kind) {
        return std::ranges::any_of(dailytask_data.assembly(selected()),
            [kind](const AssembleSlot& slot) { return slot.type == kind; });
    };
    // Experience is for the player's own heroes. A team made up of friends alone gets none, so the
    // icon of tier 1 turns grey. An empty team leaves it coloured.
    const bool noHeroGainsExperience = hasMember(FriendSlot) && !hasMember(OwnHeroSlot);
    for (std::size_t at = 0; at < rewards_.size(); ++at) {
        const auto& [node, tier, index] = rewards[at];
        // Tier 1 has no reward set in the table, so a list with one item is made for it in the
        // same form, and the code below can treat all tiers alike.
        const Value set = tier == 1
            ? Value::list({Value::record({{"id", ItemId::HeroExperience}, {"num", row()["rewardExp"]}})})
            : propsetid(row()[format("rewardSet%d", tier)]);
        // There is room for two reward items. If there are three or more, only the first one is shown.
        const bool shown = index == 0 ? !set.empty() : set.size() == 2;
        infoPart(node).setVisible(shown);
        if (shown)
            rewards_[at]->setPropInfo(set[index]["id"], set[index]["num"]);
        rewards_[at]->setGrayEnable(tier > reachedTier || (tier == 1 && noHeroGainsExperience));
        rewards_[at]->setCountVisible(true);
    }
    // Tier n has n stars, named star_n_1 to star_n_n, and they turn grey together.
    for (int tier = 1; tier <= tiers; ++tier)
        for (int star = 1; star <= tier; ++star)
            infoPart(format("star_%d_%d", tier, star)).setGrey(tier > reachedTier);
}

// Shows the first `count` icons, centred according to the lists of places, and hides and empties
// the others. `count` must not be above four, as the lists have four rows. At zero the lists are
// not read at all.
void dailyTaskUI::place(std::array<dailyRoleIcon*, 4>& icons, const std::array<double, 7>& places, std::size_t count,
    bool isPlayerTeam)
{
    for (std::size_t at = 0; at < icons.size(); ++at) {
        icons[at]->node().setVisible(at < count);
        if (at < count) {
            // Places count from 1 but the array from 0. Two enemies get places 3 and 5, so they
            // stand at places[2] and places[4], while two heroes get places 4 and 6.
            const int number = (isPlayerTeam ? heroPlaces : enemyPlaces)[count - 1][at];
            icons[at]->node().setX(places[static_cast<std::size_t>(number - 1)]);
        } else {
            // Clearing the hidden icon also removes its old kind. playDeaths() looks at the kind
            // of every enemy icon, hidden ones included.
            icons[at]->setInfo(EmptySlot, {}, {}, 0);
        }
    }
}

// Fills the enemy icons from the task's enemy set. `healthLeft` runs from 0 to 1 and is ignored
// once the enemies are beaten.
void dailyTaskUI::showEnemies(double healthLeft)
{
    const Value set = cfg("enemyset", row()["enemySet"]);
    const auto state = DailyTaskData::state(selected());
    const bool beaten = (state == ExpeditionResolved || state == ExpeditionClaimed)
        && run()["Star"].integer() != DailyTaskData::failedStars;
    std::size_t shown = 0;
    // Monsters are numbered from 1 without a gap in the field names, but an id may be 0 for an
    // unused position. The loop ends at the first missing field or when the icons are used up.
    for (int at = 1; set.has(format("monster%dID", at)) && shown < enemies_.size(); ++at) {
        const Value id = set[format("monster%dID", at)];
        if (id.id() == 0)
            continue;
        // Unused positions leave no hole in the row. If monsters 1 and 3 are set, they take icons
        // 0 and 1, while `at` still gives setInfo() the number from the table.
        dailyRoleIcon& icon = *enemies_[shown++];
        icon.setCurEnemySetId(row()["enemySet"]);
        icon.setInfo(MonsterSlot, Value::record({{"roleId", id}, {"skillId", set[format("monster%dskill", at)]}}),
            dailytask_data.assembly(selected()), at);
        icon.setIsDead(beaten);
        // Turns the share into whole percent. After 9 of 10 fights the product is slightly below
        // 10, and without the small addition the bar would show 9.
        icon.setEnemyHp(beaten ? 0 : std::floor(healthLeft * 100 + 1e-6));
        icon.clickEnable(true);
        icon.addClickCallFun([this, id] { make<missionRoleInfoUI>(owner(), id)->open(); });
    }
    place(enemies_, enemyIconPosXList, shown, false);
}

// Draws one member without touching the stored team. A friend whose data is not loaded, or a hero
// who is not in sMercenaryData, is drawn as an empty slot although the team still holds them.
void dailyTaskUI::showSlot(std::size_t slot, int kind, const Value& uid)
{
    dailyRoleIcon& icon = *team_[slot];
    const Value info = kind == FriendSlot ? dailytask_data.friendEntry(uid) : uid;
    if (kind == FriendSlot && info.missing())
        dailytask_data.sendGetPlayInfo(uid); // the icon is updated when the reply arrives
    const bool known = !info.missing() && (kind != OwnHeroSlot || sMercenaryData.getItemByKey(uid).isRecord());
    icon.setCurEnemySetId(row()["enemySet"]);
    icon.setInfo(known ? kind : EmptySlot, info, dailytask_data.assembly(selected()), static_cast<int>(slot) + 1);
}

// Draws the team with its health. Before the start the task decides how many slots there are, and
// afterwards the record's MercenaryList does. Slot n of the team and entry n of that list must be
// the same member.
void dailyTaskUI::showTeam()
{
    const auto state = DailyTaskData::state(selected());
    const Assembly& team = dailytask_data.assembly(selected());
    const Value members = run()["MercenaryList"];
    const std::size_t teamSize = state == ExpeditionWaiting
        ? static_cast<std::size_t>(row()["heroNum"].integer())
        : members.size();
    const std::size_t places = std::min(team.size(), teamSize);
    for (std::size_t slot = 0; slot < places; ++slot) {
        dailyRoleIcon& icon = *team_[slot];
        const bool filled = team[slot].type != EmptySlot;
        showSlot(slot, team[slot].type, team[slot].uid);
        // A waiting team has no health record yet, so it gets 3, which showChest() does not count
        // as hurt.
        const std::int64_t health = state == ExpeditionWaiting ? 3 : members[slot]["hp"].integer();
        if (filled)
            icon.setOwnHp(health);
        icon.setIsDead(filled && health == 0);
        // This effect needs a living member and CurFullValue, and it is off after a failure or
        // once the reward is claimed.
        icon.setFineSpineVisible(filled && health > 0 && dailytask_data.CurFullValue && state != ExpeditionClaimed
            && run()["Star"].integer() != DailyTaskData::failedStars);
        icon.clickEnable(state == ExpeditionWaiting || state == ExpeditionRunning);
        // Before the start a tap opens the list for choosing a member. Afterwards the team is
        // fixed and a tap shows the member's card. The member is copied into the handler, so the
        // handler doesn't depend on the stored team.
        if (state == ExpeditionWaiting)
            icon.addClickCallFun([this, slot] { slotTapped(slot); });
        else
            icon.addClickCallFun([this, member = team[slot]] { openCard(member.type, member.uid); });
    }
    place(team_, selfIconPosXList, places, true);
}

// A friend's role and skill come from the loaded friend data, while the player's own hero is
// looked up by uid and takes the skill from the role table.
void dailyTaskUI::openCard(int kind, const Value& uid)
{
    if (kind == FriendSlot) {
        const Value info = dailytask_data.friendEntry(uid)["info"];
        return monster_role_info::open(info["RoleType"], DailyTaskData::friendSkill(info));
    }
    const Value role = sMercenaryData.getItemByKey(uid)["id"];
    monster_role_info::open(role, cfg("rolelist", role)["dailytask"]);
}

// Updates the chest, and shows the buttons that fit the state of the expedition.
void dailyTaskUI::showChest()
{
    const auto state = DailyTaskData::state(selected());
    const bool hasEnded = state == ExpeditionResolved || state == ExpeditionClaimed;
    const bool failed = run()["Star"].integer() == DailyTaskData::failedStars;
    // One tier's chest is on show at a time. Before the end that is tier 1, and afterwards the
    // tier equals the stars reached.
    const std::int64_t chest = hasEnded ? DailyTaskData::stars(run()) : 1;
    for (int tier = 1; tier <= tiers; ++tier) {
        infoPart(format("Box_%d_Lock", tier)).setVisible(tier == chest && state != ExpeditionClaimed);
        infoPart(format("Box_%d_Open", tier)).setVisible(tier == chest && state == ExpeditionClaimed);
    }
    for (const auto& [holder, animation] : {std::pair{"BoxFrontAnimation", "1_1"}, {"BoxBackAnimation", "1_2"}}) {
        // The old animations are removed first, because this method runs on every redraw and they
        // would pile up otherwise. New ones are added only while the reward is waiting to be
        // claimed.
        infoPart(holder).removeChildren();
        if (state == ExpeditionResolved)
            infoPart(holder).add(SP::create("ui_0011")).setAnimation(0, animation, true);
    }
    infoPart("VictoryIcon").setVisible(hasEnded && !failed);
    infoPart("FailureIcon").setVisible(hasEnded && failed);
    const bool empty = std::ranges::all_of(dailytask_data.assembly(selected()),
        [](const AssembleSlot& slot) { return slot.type == EmptySlot; });
    // These two buttons are never visible together: an empty team can be filled automatically, and
    // a team with at least one member can be started. start() checks whether it is complete.
    infoPart("ButtonAotoSet").setVisible(state == ExpeditionWaiting && empty);
    infoPart("ButtonBegin").setVisible(state == ExpeditionWaiting && !empty);
    bool hurt = false;
    // Only health 1 or 2 can be healed. Members with 0 are dead and don't make the button bright.
    for (const Value& member : run()["MercenaryList"].items())
        hurt = hurt || member["hp"].integer() == 1 || member["hp"].integer() == 2;
    // heal() reads this brightness to decide whether there is anything to heal, so it is more than
    // decoration.
    infoPart<Widget>("ButtonAddHp").setBright(hurt);
}

void dailyTaskUI::showForces()
{
    infoPart<Label>("TextForceMy").setText(Value(dailytask_data.CurZhanDouLi).toText());
    // The cast drops the fraction, so 79.6 appears as 79% and also gets the colour for values
    // below 80. Text and colour agree at both limits.
    const double chance = std::min(100.0, dailytask_data.CurChengGongLv);
    infoPart<Label>("TextChance").setText(format("%d%%", static_cast<int>(chance)));
    infoPart<Label>("TextChance").setColour(Colour::hex(chance >= 80 ? 0x8ff07a : chance >= 50 ? 0xffd25a : 0xff7a6a));
}

// Swaps the heal button for a countdown while healing is on cooldown. It runs every frame, and
// both stay hidden unless the selected expedition is running.
void dailyTaskUI::updateDaoJiShi(double now)
{
    const bool isRunning = DailyTaskData::state(selected()) == ExpeditionRunning && selected() != 0;
    // With the last healing at 1000, a cooldown of 60 and a time of 1010.5, 49 whole seconds are
    // left. The button returns as soon as less than one second remains.
    const double left = std::floor(run()["LastAddHpTime"].number() + ::rule("trialHealCD") - now);
    infoPart("ButtonAddHp").setVisible(isRunning && left <= 0);
    infoPart("Button_1").setVisible(isRunning && left > 0);
    if (isRunning && left > 0)
        child<Label>(infoPart("Button_1"), "daojishi_txt").setText(TimeUtil::durationText(left));
}

// --- the team ---

void dailyTaskUI::sendComputerFonce()
{
    // Requests the team's strength and chance of success. An empty team needs no request: the
    // figures are set to zero here and shown directly.
    const DailyTaskData::Members members = dailytask_data.members(selected());
    if (members.list.empty()) {
        dailytask_data.CurZhanDouLi = dailytask_data.CurChengGongLv = 0;
        dailytask_data.CurFullValue = false;
        return showForces();
    }
    const Value request = Value::record({{"cmd", CLI_COMPUTER_RICHANG}, {"id", selected()}, {"list", members.list}});
    // The places of the members are sent only while the team can still be changed.
    if (DailyTaskData::state(selected()) == ExpeditionWaiting)
        request.set("location", members.places);
    gNet.SendPack(request);
}

// Redraws the pane with the new figures. The selection is checked because the last task may have
// gone in the meantime, and updateTaskInfo() would then show its message about missing tasks.
void dailyTaskUI::backComputerFonce()
{
    if (selected() == 0)
        return;
    updateTaskInfo(true);
    if (DailyTaskData::state(selected()) == ExpeditionWaiting)
        SP::playOnce(infoPart("NodeEffect_AddRole"), "ui_0171", "1_4");
}

// Opens the list of heroes for one slot. Only one list can be open, and selectrolelist tells
// whether there is one. It and openList_ are set together here and cleared together in
// closeHeroList().
void dailyTaskUI::slotTapped(std::size_t slot)
{
    constexpr double listZ = 10;
    if (dailytask_data.selectrolelist)
        return;
    selectRoleList& list = createWidget<selectRoleList>(base(),
        selectRoleList::Host{
            [this, slot](int kind, const Value& info) { fillSlot(slot, kind, info); }, [this] { closeHeroList(); }});
    openList_ = &list.node();
    openList_->setZ(listZ);
    dailytask_data.selectrolelist = &list;
    list.setSelectRoleInfo(selected(), slot);
}

// Can be called when no list is open. Both pointers are cleared before the node is removed, so
// nothing can reach the list through them during the removal.
void dailyTaskUI::closeHeroList()
{
    dailytask_data.selectrolelist = nullptr;
    if (Node* const list = std::exchange(openList_, nullptr))
        list->remove();
}

// Puts the chosen member into the slot. For a friend, `info` is the friend's whole entry and the
// playerId in it is stored. For an own hero, `info` is already the uid.
void dailyTaskUI::fillSlot(std::size_t slot, int kind, const Value& info)
{
    AssembleSlot& place = dailytask_data.assembly(selected())[slot];
    place = {kind, kind == FriendSlot ? info["info"]["playerId"] : info};
    showSlot(slot, place.type, place.uid);
    const Size icon = team_[slot]->node().size();
    SP::playOnce(team_[slot]->node(), "ui_0011", "1_3", {icon.width / 2, icon.height / 2}, 10);
    // The strength shown so far belongs to the old team.
    sendComputerFonce();
}

// Fills the team with the strongest heroes who are not on an expedition.
void dailyTaskUI::AotoSetRole()
{
    BUTTON_SOUND();
    // Pairs of strength and uid, so that the heroes can be sorted by strength without computing it
    // again for each comparison.
    std::vector<std::pair<double, Value>> free;
    for (const auto& [uid, hero] : sMercenaryData.value().fields())
        if (!DailyTaskData::isOnExpedition(OwnHeroSlot, uid))
            free.emplace_back(gFun.attributes->force(uid.view(), gCon.role_attributeCalculate_grow), uid);
    // Strongest first, and heroes of equal strength keep their order. With strengths 500, 900 and
    // 700 and two slots, the team gets 900 and 700.
    std::ranges::stable_sort(free, std::greater(), &std::pair<double, Value>::first);
    Assembly& team = dailytask_data.assembly(selected());
    // Empties all slots first. With fewer free heroes than slots, old members would otherwise stay
    // in the remaining ones.
    team = {};
    for (std::size_t slot = 0; slot < std::min(free.size(), static_cast<std::size_t>(row()["heroNum"].integer())); ++slot)
        team[slot] = {OwnHeroSlot, free[slot].second};
    if (free.empty())
        sceneFun.toast("上阵角色不足！");
    sendComputerFonce();
}

// --- start, healing and reward ---

void dailyTaskUI::start()
{
    BUTTON_SOUND();
    const Value list = dailytask_data.members(selected()).list;
    // The team must have exactly the number of heroes that the task asks for. A smaller team gets
    // only a message, and nothing is sent.
    if (static_cast<std::int64_t>(list.size()) != row()["heroNum"].integer())
        return sceneFun.toast("上阵角色不足！");
    gNet.SendPack(Value::record({{"cmd", CLI_RICHANG_EXEC}, {"id", selected()}, {"list", list}}));
}

// The list comes first, since the task has moved to the group of running expeditions. Setting
// refresh_time to 0 makes the next update() fill in the remaining time, which updateTaskInfo()
// leaves out for a running expedition.
void dailyTaskUI::backStarTask()
{
    playEffect("ui_0175", nullptr, "1", {});
    updateTaskList();
    updateTaskInfo();
    refresh_time = 0;
}

// Healing costs nothing while free healings are left.
double dailyTaskUI::healCost() const { return dailytask_data.FreeAddHpCount > 0 ? 0 : ::rule("trialHealCost"); }

void dailyTaskUI::heal()
{
    BUTTON_SOUND();
    if (!infoPart<Widget>("ButtonAddHp").bright())
        return sceneFun.toast("没有需要治疗的英雄");
    // The price is kept until backAddHp() spends it. Working it out again there could give another
    // result if the number of free healings has changed by then.
    AddHPCostNum = healCost();
    if (AddHPCostNum > gPLAYER.getKeJin())
        return keZhuanNotEnough::open();
    gNet.SendPack(Value::record({{"cmd", CLI_RICHANG_ADD_HP}, {"id", selected()}, {"money", AddHPCostNum == 0 ? 0 : 1}}));
}

// Pays the price that heal() stored, then redraws. The animation comes last, so that it plays on
// icons that already show the new health. Dead members get none.
void dailyTaskUI::backAddHp()
{
    gPLAYER.spendKeJin(AddHPCostNum);
    money_->updateInfo();
    updateTaskList();
    updateTaskInfo();
    sceneFun.toast("治疗成功！");
    const Value members = run()["MercenaryList"];
    for (std::size_t slot = 0; slot < std::min(members.size(), team_.size()); ++slot)
        if (members[slot]["hp"].integer() > 0)
            team_[slot]->playAndHpSpine();
}

void dailyTaskUI::sendGetAward()
{
    // The boxes can be tapped in every state, so this check keeps requests back until the
    // expedition has ended and after the reward is claimed.
    if (DailyTaskData::state(selected()) != ExpeditionResolved)
        return;
    BUTTON_SOUND();
    gNet.SendPack(Value::record({{"cmd", CLI_RICHANG_LINGQU}, {"id", selected()}}));
}
