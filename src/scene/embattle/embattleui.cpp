/*
 * Runs the screen on which the player puts together the heroes for a fight. The constructor
 * derives the task and the line-up to edit from the purpose, then builds the map, the tabs and the
 * list. Taps change lineUp_ and lead to updateTeam(), which brings the figures, the force and the
 * list's icons in line with it. showList() is the heavier step, which selects and sorts the heroes
 * anew. In the end, the line-up is either saved or sent with a request to start, and the reply
 * arrives in receive().
 */
#include "scene/embattle/embattleui.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "map/map.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "rules/systems.h"
#include "scene/base/promptbox.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/gushen/oldgodicon.h"
#include "scene/gushen/oldgodselectpanel.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"
#include "engine/tapguard.h"

namespace {

// Entry 0 is the main role and entries 1 to 4 are the heroes of the line-up. With four icons in a
// row, the second row starts with entry 4, and the listed heroes follow from entry 5.
constexpr std::size_t rowSize = 4, lineUpSlots = 5; // the first five entries of the list are the slots of the line-up
constexpr double figureScale = 0.7, walkTime = 0.3;
constexpr const char* tabs[] = {"All", "T", "DPS", "SUP"};

// Slots count from 0, but the columns of the table count from 1: slot 0 reads x1 and y1. A row
// with x1 = 100 and y1 = 250 gives the place (140, 100).
Vec2 placeOf(std::size_t slot)
{
    const Value row = cfg("initpos", 1);
    const int number = static_cast<int>(slot) + 1;
    return {row[format("x%d", number)].number() * 0.8 + 60, row[format("y%d", number)].number() * 0.8 - 100};
}

} // namespace

// lineUp_ starts empty, because the real one depends on the task that the body looks up first. The
// map, the tabs and the list are built only after that.
embattleUI::embattleUI(EmbattleHost& host, EmbattlePurpose purpose)
    : baseUI("ui_Embattle/l_embattleui", &host.embattleNode()), host_(&host), purpose_(std::move(purpose)),
      lineUp_({}, {}), carry_(part("PanelEmbattle"))
{
    // A stage without a daily task may still belong to a task. Only then is task_ loaded, which
    // can restrict the heroes who may join. A daily task sets just the type and the id for the
    // request, and it is ignored for trials and dreams.
    if (purpose_.daliyTaskId.isNull() && purpose_.missionId.id()) {
        const TaskChains::TaskOfStage stageTask = gTask.getMissionTask(dungeon::progressIdOf(purpose_.missionId.id()));
        taskType_ = stageTask.clueType;
        taskId_ = stageTask.id;
        if (taskType_)
            task_ = gTask.getCurrentStaticTaskInfo(taskType_, taskId_);
    } else if (purpose_.daliyTaskId.id() && purpose_.shiLianId.isNull() && purpose_.huanjingId.isNull()) {
        taskType_ = gCon.TaskClueType_Daliy;
        taskId_ = purpose_.daliyTaskId;
    }
    const bool isGuildWar = purpose_.data["isunionBattle"].boolean();
    const bool isDragonTemple = purpose_.data["isDragonTemple"].boolean();
    // Each kind of fight has its own stored line-up. The guild war is tested first, then the
    // dragon temple, and everything else edits the campaign's line-up.
    lineUp_ = LineUp(isGuildWar ? sUnionBattle : isDragonTemple ? sDTEmbattle : sPVEEmbattle, task_);

    // These two purposes prepare for a later fight, so they show the button for saving in place of
    // the one for starting.
    const bool onlySaves = isDragonTemple || isGuildWar;
    part("Button_Go").setVisible(!onlySaves);
    part("Button_Save").setVisible(onlySaves);
    child<Widget>(base(), "Button_Go").onTap([this] { confirmStart(); });
    child<Widget>(base(), "Button_Save").onTap([this] { save(); });
    child<Widget>(base(), "Button_Close").onTap([this] { close(); });
    // The effect fits a button that is 300 wide. On a button of 240, it is scaled to 0.8.
    SP::loopInMiddle(part("Button_Go"), "ui_0381", "1_2", -1).setScale(part("Button_Go").width() / 300);
    god_ = &binding<OldGodHeadAndSkill>(part("god_icon"));
    god_->setNameIsVisible(false);
    god_->panel_main().onTap([this] { chooseOldGod(); });
    showMap();
    showTabs();
    showList();
    setUpdating(true);
    keepUpToDate(*this, [this] {
        // showList() stores the number of heroes it was built for, so this comparison tells
        // whether the number has changed since.
        if (knownHeroes_ != sMercenaryData.getItemsNum()) // without new heroes, the list keeps its order
            showList();
        updateTeam();
        showOldGod();
    });
}

Node& embattleUI::part(std::string_view path) const
{
    if (Node* found = base().findPath(path))
        return *found;
    return childNode(base(), path); // throws an error that names the missing node
}

void embattleUI::onEnter()
{
    baseUI::onEnter();
    // The flag is set on the first entry, so the task's script does not play again when the screen
    // is entered another time.
    if (!std::exchange(plotPlayed_, true) && task_["shiJianJiaoBen"].id())
        gFun.plotEvent->execPlotScriptByID(task_["shiJianJiaoBen"], [] {});
}

void embattleUI::setFramBgByType(int dungeonType)
{
    // Dungeons of any other type show neither of the two backgrounds.
    part("PanelEmbattle/Image_hero_bg").setVisible(dungeonType == DUNGEON_TYPE::HERO);
    part("PanelEmbattle/Image_diffcult_bg").setVisible(dungeonType == DUNGEON_TYPE::DIFFCULT);
}

// --- the field with the figures ---

void embattleUI::showMap()
{
    constexpr std::int64_t defaultMap = 20;
    Value map = defaultMap;
    if (purpose_.missionId.id())
        map = cfg(purpose_.data["unionBattle"].boolean() ? "guildmission" : "mission", purpose_.missionId)["mapId"];
    // Comes after the stage's map, so a dream's own map wins when both are given.
    if (!purpose_.huanjingId.isNull())
        map = cfg("dreamland", cfg("dreamland_level", purpose_.huanjingId)["dreamlandid"])["map"];
    Node& holder = part("PanelEmbattle/Panel_Cliep/Panel_Map");
    // A map id of 0 in the tables also leads to the default map.
    BattleMap& field = holder.add(BattleMap::create(map.id() ? map.id() : defaultMap, 0));
    field.setScale(0.7);
}

void embattleUI::update(double)
{
    // The list cannot scroll during the tutorial, so the portrait that the player should tap stays
    // in its place. Setting this in every frame makes the list scroll as soon as the tutorial
    // ends.
    child<ListView>(part("PanelRoleList"), "ListView")
        .setDirection(plotEventFunc.isNewBie() ? ScrollView::Direction::None : ScrollView::Direction::Vertical);
    // Figures further down are drawn in front: y = 50 gives -50, which is above the -200 of y =
    // 200. The figures walk, so this is renewed in every frame.
    for (const auto& [uid, figure] : figures_)
        figure->setZ(-figure->y());
}

// Compares the members with the figures on the field, which are stored by uid. Figures of heroes
// who left fade out, new ones fade in, and those whose slot changed walk to their new place. A
// figure that keeps its slot is left alone.
void embattleUI::showFigures()
{
    Node& field = part("PanelEmbattle/Panel_Cliep/Panel_Role");
    const std::vector<Value> members = lineUp_.membersInOrder();
    for (auto figure = figures_.begin(); figure != figures_.end();) {
        const bool remains = std::ranges::any_of(members,
            [&](const Value& uid) { return uid.toText() == figure->first; });
        // The figure leaves figures_ at once but stays on the field until it has faded. A hero who
        // rejoins meanwhile gets a new figure.
        if (!remains)
            figure->second->run(sequence({fadeOut(walkTime), [leaving = figure->second.get()] { leaving->remove(); }}));
        figure = remains ? std::next(figure) : figures_.erase(figure);
    }
    for (std::size_t slot = 0; slot < members.size(); ++slot) {
        Ref<roleBase>& figure = figures_[members[slot].toText()];
        const Vec2 place = placeOf(slot);
        if (!figure) {
            // A member who is not among the heroes is the main role, whose figure is built from
            // the role data.
            const Value hero = sMercenaryData.getItemByKey(members[slot]);
            figure = hero.isRecord() ? roleBase::create(hero["id"].id())
                                     : roleBase::create(gPLAYER.getRoleID(), gROLEDATA["RoleData"]);
            figure->notForBattle();
            figure->setScale(figure->scale() * figureScale);
            figure->setPosition(place);
            figure->setOpacity(0);
            field.add(figure).run(fadeIn(walkTime));
        } else if (slot >= shownMembers_.size() || shownMembers_[slot] != members[slot]) {
            // The figure may still be walking or fading in. Without the reset of the opacity, an
            // interrupted fade would leave it half transparent.
            figure->stopActions();
            figure->setOpacity(255);
            // The figure faces the way it walks, and turns back to the right when it arrives.
            figure->setDirection(place.x < figure->x() ? -1 : 1);
            figure->play(figure->paoName, true);
            figure->run(sequence({moveTo(walkTime, place), [walker = figure.get()] {
                walker->play(walker->daijiName, true);
                walker->setDirection(1);
            }}));
        }
    }
    // Must come after the loop, which compares the new members with the previous ones. The rings
    // below read this list when they are tapped.
    shownMembers_ = members;
    for (std::size_t slot = 0; slot < lineUpSlots; ++slot) {
        Node& ring = part(format("PanelEmbattle/Panel_Cliep/Panel_Role/ring_%d", static_cast<int>(slot) + 1));
        ring.setPosition(placeOf(slot));
        // Far below the depths that update() gives to the figures, so the rings lie under their
        // feet.
        ring.setZ(-1000);
        ring.setVisible(static_cast<int>(slot) < LineUp::unlockedPlaces());
        dynamic_cast<Widget&>(ring).onTap([this, slot] {
            // Only a ring without a figure reacts. With three members, these are slots 3 and 4.
            if (slot >= shownMembers_.size())
                addStrongestHero();
        });
    }
    Label& hint = child<Label>(base(), "hint");
    // count() includes the main role, but the number of owned heroes does not, hence the + 1. With
    // 5 places, 3 members and 10 heroes, min(2, 8) = 2 places are free. With only 2 heroes, both
    // are already in the team, and min(2, 0) = 0 hides the hint.
    const int free = std::min<int>(LineUp::unlockedPlaces() - lineUp_.count(),
        static_cast<int>(sMercenaryData.getItemsNum()) - lineUp_.count() + 1);
    hint.setVisible(free > 0);
    hint.setText(format("还可上阵%d名英雄", free));
}

void embattleUI::showForce()
{
    AtlasLabel& force = child<AtlasLabel>(part("PanelForce"), "AtlasLabelForceNum");
    const std::string text = Value(lineUp_.force()).toText();
    if (text == force.text()) // the light plays only when the number changes
        return;
    force.setText(text);
    SP::playOnce(part("PanelForce"), "ui_0277", "1_4", part("PanelForce/SpriteForceBg").position());
}

// --- the list ---

void embattleUI::showTabs()
{
    // Tabs count from 1, their names from 0. Only the picture of an unselected tab gets a handler,
    // and a tap on it redraws the tabs and selects the heroes anew.
    for (int tab = 1; tab <= 4; ++tab) {
        const char* name = tabs[tab - 1];
        part(format("PanelRoleList/Image_%s_s", name)).setVisible(tab == tab_);
        Widget& other = child<Widget>(part("PanelRoleList"), format("Image_%s_us", name));
        other.setVisible(tab != tab_);
        other.onTap([this, tab] {
            BUTTON_SOUND();
            tab_ = tab;
            showTabs();
            showList();
        });
    }
}

void embattleUI::showList()
{
    knownHeroes_ = sMercenaryData.getItemsNum();
    listedHeroes_.clear();
    // Tab 1 lists all classes, and the other tabs are one ahead of the class number: tab 3 lists
    // class 2.
    for (const Value& hero : sMercenaryData.value().items())
        if (lineUp_.isListed(hero) && (tab_ == 1 || heroClass(hero["id"]) == tab_ - 1))
            listedHeroes_.push_back(hero);
    // Hired heroes come first, then the members of the team, then the rest. Within a group, higher
    // levels come first, and the stable sort keeps heroes of equal level in their stored order.
    const auto rank = [this](const Value& hero) { return isHired(hero["uid"]) ? 0 : lineUp_.has(hero["uid"]) ? 1 : 2; };
    std::ranges::stable_sort(listedHeroes_, [&](const Value& a, const Value& b) {
        return rank(a) != rank(b) ? rank(a) < rank(b) : a["Lev"].number() > b["Lev"].number();
    });
    ListView& list = child<ListView>(part("PanelRoleList"), "ListView");
    const std::size_t entries = lineUpSlots + listedHeroes_.size();
    // Rounds up, so that a partly filled last row is shown: 5 slots and 8 heroes are 13 entries,
    // which need (13 + 3) / 4 = 4 rows.
    list.showEntries((entries + rowSize - 1) / rowSize,
        [this](Node& row, std::size_t number) { fillRow(row, number); });
}

void embattleUI::fillRow(Node& row, std::size_t number)
{
    for (std::size_t column = 0; column < rowSize; ++column) {
        Node& icon = childNode(row, format("Icon_%d", static_cast<int>(column) + 1));
        fillIcon(icon, number * rowSize + column);
        // Locked slots of the line-up show the level at which they unlock.
        const std::size_t entry = number * rowSize + column;
        Node& ground = childNode(row, format("img%d", static_cast<int>(column) + 1));
        // Only the four hero slots have a ground. Rows are refilled, so it is also hidden
        // explicitly for the other entries.
        ground.setVisible(entry > 0 && entry < lineUpSlots);
        if (!ground.visible())
            continue;
        // The entry's number selects the setting: entry 2 reads heroPos2.
        const double level = cfg("commondata", format("heroPos%d", static_cast<int>(entry)))["value"].number();
        const bool open = gROLEDATA["RoleData"]["Lev"].number() >= level;
        childNode(ground, "bg").setVisible(open);
        childNode(ground, "lock").setVisible(!open);
        dynamic_cast<Widget&>(ground).onTap([this, open, level] {
            if (!open)
                sceneFun.toast(Value(level).toText() + "级开放");
            else
                addStrongestHero();
        });
        // An occupied slot ignores taps, because the hero's icon in it reacts to them. Otherwise, the same tap would
        // remove this hero and add another one.
        dynamic_cast<Widget&>(ground).setTouchable(!open || entry > lineUp_.heroes().size());
        child<Label>(ground, "txt").setText(open ? "" : Value(level).toText() + "级开放");
    }
}

void embattleUI::fillIcon(Node& icon, std::size_t entry)
{
    const std::vector<Value>& heroes = lineUp_.heroes();
    // Stays null for a free slot and for the places after the last hero, which hides the icon.
    // Entry 7 is the third listed hero, at index 2.
    Value record;
    if (entry == 0)
        record = gROLEDATA["RoleData"];
    else if (entry < lineUpSlots)
        record = entry <= heroes.size() ? sMercenaryData.getItemByKey(heroes[entry - 1]) : Value();
    else if (entry - lineUpSlots < listedHeroes_.size())
        record = listedHeroes_[entry - lineUpSlots];
    icon.setVisible(record.isRecord());
    if (!record.isRecord())
        return;
    Node& holder = childNode(icon, "RoleHeadIcon");
    // Refilling a row meets the same nodes again, so a portrait that is already bound is reused.
    auto* const bound = holder.findAttachment<roleHeadIcon>();
    roleHeadIcon& head = bound ? *bound : binding<roleHeadIcon>(holder);
    const bool mainRole = entry == 0;
    if (mainRole)
        head.setInfo(record["RoleType"], record["Lev"], record["QualityLv"], record["Stage"], {},
            record["HuanHua"]["Select"], 0, record["Rarity"]);
    else
        head.showHero(record);
    head.addClickCallFun([this, entry](roleHeadIcon& tappedIcon, TouchPhase phase) {
        // A finger that moved 20 or more was scrolling, not tapping. During the tutorial the list
        // stands still, so the distance does not matter.
        const Touch touch = tappedIcon.base().lastTouch();
        if (phase != TouchPhase::Ended || (!plotEventFunc.isNewBie() && (touch.position - touch.start).length() >= 20))
            return;
        toggleMember(entry);
    });
    // Tutorials use this name to find the portrait that the player should tap.
    head.base().setName(entry < lineUpSlots ? "PanelBase" : "choose_" + record["id"].toText());
    // Only the portrait in the lower list is darkened and ticked. The same hero's portrait in a
    // slot keeps its normal colours.
    const bool isInTeam = entry >= lineUpSlots && lineUp_.has(record["uid"]);
    childNode(icon, "SpriteSelect").setVisible(isInTeam);
    holder.setTint(isInTeam ? Colour{100, 100, 100} : Colour{255, 255, 255});
    childNode(icon, "yb").setVisible(!mainRole && isHired(record["uid"]));
    childNode(icon, "SpriteMainRoleIcon").setVisible(mainRole);
}

void embattleUI::toggleMember(std::size_t entry)
{
    if (entry == 0)
        return sceneFun.toast("主角不能离开队伍!");
    // Finds the uid at the time of the tap, by the same numbering as fillIcon(). It is held
    // separately, because removing the hero changes the list from which it came.
    const Value uid = entry < lineUpSlots ? lineUp_.heroes()[entry - 1] : listedHeroes_[entry - lineUpSlots]["uid"];
    if (lineUp_.has(uid)) {
        lineUp_.remove(uid);
        if (entry < lineUpSlots)
            tapGuard().ignoreQuickTaps(); // otherwise, a double tap would also remove the next hero, who has moved up
    } else {
        // The rules are asked before anything changes, so a refused hero leaves the team and the
        // screen as they were.
        if (const std::string reason = lineUp_.whyCannotJoin(sMercenaryData.getItemByKey(uid)); !reason.empty())
            return refuse(reason);
        lineUp_.add(uid);
    }
    updateTeam();
}

void embattleUI::addStrongestHero()
{
    BUTTON_SOUND();
    // The candidates must pass the same test as a tapped hero, so this shortcut cannot get around
    // the limits of a task.
    const Value best = strongestHero([this](const Value& hero) {
        return lineUp_.isListed(hero) && !lineUp_.has(hero["uid"]) && lineUp_.whyCannotJoin(hero).empty();
    });
    if (best.isNull())
        return sceneFun.toast("没有别的英雄可以上阵了");
    lineUp_.add(best);
    updateTeam();
}

// Call this after each change of lineUp_. It refills the rows without sorting, so the heroes keep
// their places in the list while the player taps them.
void embattleUI::updateTeam()
{
    showFigures();
    showForce();
    child<ListView>(part("PanelRoleList"), "ListView").refillRows();
}

void embattleUI::refuse(std::string_view reason)
{
    // The reason is recognised by its exact text, so this string must match the one that
    // whyCannotJoin() returns. Other reasons appear as a brief message, but this one waits for the
    // player to confirm.
    if (reason != "不符合任务限定阵容")
        return sceneFun.toast(reason);
    const auto box = promptBoxS1(reason);
    // The box stores this callback, so the callback holds a plain pointer. An owning one would
    // make the box keep itself alive.
    box->setSureCallback([box = box.get()] { box->remove(); });
    host_->embattleNode().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

// --- the old god who helps in the fight ---

void embattleUI::showOldGod()
{
    const bool open = isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD);
    part("god_icon").setVisible(open);
    if (!open)
        return;
    const std::int64_t active = gROLEDATA["RoleData"]["activedGuShen"].id();
    // Before any old god is active, the first one is shown as locked.
    god_->setIconById(active ? active : 1, active ? GodActive : GodLocked);
    god_->setSkillPos();
}

void embattleUI::chooseOldGod()
{
    BUTTON_SOUND();
    if (gROLEDATA["RoleData"]["activedGuShen"].id() == 0)
        return sceneFun.toast("还没有唤醒的古神！");
    const Value campaign = sPVEEmbattle;
    sPVEEmbattle = lineUp_.heroesInOrder(); // the panel computes the old god's strength from this line-up
    // The choice may come after this screen has gone, so the weak reference is tested before
    // `this` is used.
    OldGodSelectPanel::open([this, lineUp = Weak<Node>(this)](std::int64_t god) {
        if (lineUp)
            activateOldGod(god);
    });
    if (purpose_.data["isunionBattle"].boolean() || purpose_.data["isDragonTemple"].boolean())
        // This line-up is for a guild war or the dragon temple. It must not replace the line-up of the campaign, which
        // is therefore restored.
        sPVEEmbattle = campaign;
}

// Lets this old god take part in battles. Does not rely on receive() for the reply, because the page of the guild war
// does not pass packets to its line-up.
void embattleUI::activateOldGod(std::int64_t god)
{
    gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_ACTIVE}, {"id", god}}), [this](const Value& reply) {
        // The active god is taken from the reply and only on success. The icon is redrawn in both
        // cases, and after a failure it shows the previous god again.
        if (isSuccess(reply))
            gROLEDATA.ensureRecord("RoleData").set("activedGuShen", reply["nID"]);
        showOldGod();
    });
}

void embattleUI::chooseCarriedItem(CarriedItems::Place place)
{
    BUTTON_SOUND();
    host_->showSimplePackUI(carry_.candidates(place), carry_.chosen(place),
        [this, place](const Value& id) { carry_.choose(place, id); });
}

// --- saving, closing and starting ---

void embattleUI::save()
{
    BUTTON_SOUND();
    const Value heroes = lineUp_.heroesInOrder();
    // The button for saving is visible for just two purposes, so the other branch is the dragon
    // temple. A guild war's line-up is handed to the host instead.
    if (purpose_.data["isunionBattle"].boolean()) {
        host_->saveWarLineUp(heroes);
    } else {
        gPLAYER.setDTEmbattle(heroes);
        gTime.registerEvent("lineupchange", host_->embattleNode().name());
    }
    remove();
}

void embattleUI::close()
{
    UI_CLOSE_SOUND();
    // A guild raid leaves its whole scene, a stage asks the host to hide the screen, and a screen
    // without a stage removes itself.
    if (purpose_.data["unionBattle"].boolean())
        sceneFun.popScene();
    else if (!purpose_.missionId.isNull())
        host_->hideEmbattleUI();
    else
        remove();
}

void embattleUI::confirmStart()
{
    GO_CLICK_SOUND();
    // One place belongs to the main role, so it is left out on both sides. With 4 places unlocked,
    // 3 are for heroes. A team with 2 heroes leads to the question if the player owns at least 3,
    // but with only 2 owned the fight starts directly.
    const int open = LineUp::unlockedPlaces() - 1;
    if (lineUp_.count() - 1 >= open || static_cast<int>(sMercenaryData.getItemsNum()) < open)
        return start();
    const auto box = promptBoxSC("您还有未上阵的英雄，现在就开始战斗吗？");
    box->setSureCallback([this, box = box.get()] {
        box->remove();
        start();
    });
    // The empty callback makes a tap beside the box do nothing, so that such a tap does not start
    // the fight.
    box->setBlankPressCallback([] {});
    host_->embattleNode().add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void embattleUI::start()
{
    // The first match decides, so an encounter's uid takes precedence over the flags. A purpose
    // with none of these marks is a stage, a trial or a dream, which share one request.
    if (!purpose_.eventUid.isNull())
        sendQiYuStart();
    else if (purpose_.data["worldBoss"].boolean())
        sendWorldBossStart();
    else if (purpose_.data["unionBattle"].boolean())
        sendUnionBattleStart();
    else
        sendMissionStart();
}
